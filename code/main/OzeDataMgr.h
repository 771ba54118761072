#pragma once

#include "code/main/DataDigests.h"
#include "common/code/core/BFMap.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

#include <array>
#include <memory>
#include <unordered_set>

class ActorData;
class AttachmentTableFile;
class BFEnvironmentFile;
class BFGameMessage;
class CampaignFile;
class CollisionSoundDBFile;
class CombatModelFile;
class MissionFile;
class OzePlayerLook;
class OzeSaveGameHeader;
class UserProfile;
template <class Content> class SharedFile;
struct ExplosionData;
struct UIMissionData;

// All game data: a catalogue of the files that come in numbers, and those of which there is one. A file in
// the catalogue is known by its class id and its name: the folder and the case don't count.
class OzeDataMgr : public BFRunnable, public BFSingleton<OzeDataMgr> {
public:
    struct MissingMod { // of the host
        BFString mTitle, mAuthor, mSupport, mVersion;
    };

    ~OzeDataMgr() override;
    int Initialize() override; // 0 or -1
    std::uint16_t GetClassID() const override { return 26; }

    // Null and an error record when there is none. Only a BFRef keeps a file when the catalogue is reloaded.
    template <class T> T* FindDataFile(const BFString& name) const
    {
        return static_cast<T*>(GetDataFile(T::kClassID, name));
    }
    BFDataFile* GetDataFile(std::uint16_t classID, const BFString& name) const;
    BFDataFile* GetDataFile(const BFString& name) const; // of the lowest class id that has one
    BFRef<BFDataFile> GetDataFilePtr(std::uint16_t classID, const BFString& name) const;
    std::vector<BFString> GetKeys(std::uint16_t classID) const; // of all files of a kind

    static BFRef<BFDataFile> CreateDataFile(std::uint16_t classID, const BFDataFile* source = nullptr);
    bool LoadDataFile(std::uint16_t classID, const BFString& path); // false leaves none of that key
    void AddDataFile(const BFRef<BFDataFile>& file);                // in place of another one
    void UnloadKind(std::uint16_t classID);
    void ClearCatalog();
    void Reload(bool modSettings, bool equipment); // what was unloaded, and the single files

    // The files of which there is one, in OzeDataMgrFiles.cpp.
    bool LoadCampaignFile(const BFString& name);
    bool LoadCombatModel(const BFString& name);
    bool LoadCollisionSoundDBFile(const BFString& name);
    bool LoadAttachmentTableFile(const BFString& name);
    bool LoadEnvironmentFile(const BFString& name);
    bool LoadUserProfile(); // false leaves the defaults
    bool SaveUserProfile() const;

    const CampaignFile& GetCampaign() const { return *mCampaign; }
    const CombatModelFile& GetCombatModel() const { return *mCombatModel; }
    const CollisionSoundDBFile& GetCollisionSounds() const { return *mCollisionSounds; }
    const BFEnvironmentFile& GetEnvironmentFile(const BFString& name); // loads another one when it has to
    bool FindAttachment(const BFString& name, BFString& modelFile) const;
    MissionFile& GetActiveMission() { return *mActiveMission; }
    UserProfile& GetUserProfile() { return *mUserProfile; }

    // Missions as the menus list them, in OzeDataMgrMissions.cpp.
    bool LoadUIMissionData();
    const std::vector<UIMissionData>& GetUIMissions() const { return mUIMissions; }
    const UIMissionData* GetUIMissionData(std::size_t index) const;         // null beyond the end
    const UIMissionData* FindUIMissionData(const BFString& fileName) const; // null when there is none
    BFString NextTerroristHuntMission(const BFString& current) const;
    void GetMissionsForGameType(std::int32_t gameType, std::vector<const UIMissionData*>& missions,
                                bool normalHunts); // or the reversed ones; appends

    // Saved games from the oldest to the newest, in OzeDataMgrSaves.cpp.
    bool LoadSaveHeaders();
    const std::vector<OzeSaveGameHeader>& GetSaveHeaders() const { return mSaves; }
    void AddSaveHeader(const OzeSaveGameHeader& header);    // in place of one of the same file
    void RemoveSaveHeader(const OzeSaveGameHeader& header); // itself, not one like it
    BFString NextSaveGameName() const;                      // that no file has

    // People, in OzeDataMgrActors.cpp; null and an error record when a file is missing.
    BFRef<ActorData> GenerateActorData(const BFString& modelSet, const BFString& gameSet) const;
    BFRef<ActorData> GenerateMPActorData(OzePlayerLook& look) const; // corrects the outfit

    // What the host shares with the others, in OzeDataMgrSynch.cpp.
    void ShareDataFile(const BFString& name); // once, before its first use
    const std::vector<MissingMod>& GetMissingMods() const { return mMissingMods; }

    static bool IsDataModified();                          // or can't be compared with the shipped one
    static const std::array<ExplosionData, 4> kExplosions; // those that belong to no item

protected:
    int InitClasses() override;
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeDataMgr>;
    using Files = BFMap<BFString, BFRef<BFDataFile>>;

    OzeDataMgr();
    Files& GetKind(std::uint16_t classID);
    BFRef<BFDataFile> Find(std::uint16_t classID, const BFString& name) const;
    BFRef<BFDataFile> FindOrTell(std::uint16_t classID, const BFString& name, const char* method,
                                 unsigned line) const;
    void LoadDataFolder(std::uint16_t classID);
    void ReloadFiles(bool modSettings, bool equipment); // but not the active mission
    void UseNewMods();                                  // if they are others than last time
    bool TakeSharedFile(const BFStreamable* object);

    void HandleResetMission(const BFGameMessage& message);
    void HandleStateChange(const BFGameMessage& message);
    void HandleSynchData(const BFGameMessage& message);
    void HandleModListBegin(const BFGameMessage& message);
    void HandleModListEntry(const BFGameMessage& message);
    void HandleModListEnd(const BFGameMessage& message);
    void HandleSharedFile(const BFGameMessage& message);
    void HandleFileBatch(const BFGameMessage& message);
    void HandleMissionLocked(const BFGameMessage& message);

    BFMap<std::uint16_t, Files> mCatalog;
    bool mNeedsReload = true;
    std::vector<BFString> mUsedMods;
    std::unordered_set<BFString> mSharedKeys; // of files that the other machines have already
    DataDigests mDigests;
    bool mIsGenuine; // no file has differed so far

    std::unique_ptr<CampaignFile> mCampaign;
    std::unique_ptr<CombatModelFile> mCombatModel;
    std::unique_ptr<CollisionSoundDBFile> mCollisionSounds;
    std::unique_ptr<AttachmentTableFile> mAttachmentTable;
    std::unique_ptr<BFEnvironmentFile> mEnvironment;
    std::unique_ptr<MissionFile> mActiveMission;
    std::unique_ptr<UserProfile> mUserProfile;
    std::unique_ptr<SharedFile<UserProfile>> mProfileFile;
    std::vector<UIMissionData> mUIMissions;
    std::vector<OzeSaveGameHeader> mSaves;

    bool mIsSynching = false; // the host is telling its mods
    std::vector<MissingMod> mMissingMods;
};
