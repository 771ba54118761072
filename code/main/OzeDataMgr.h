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

// All game data: a catalogue for the kinds that have many files, and the single files. The catalogue
// identifies a file by its class id and name, ignoring folder and case.
class OzeDataMgr : public BFRunnable, public BFSingleton<OzeDataMgr> {
public:
    struct MissingMod { // a mod of the host that this machine lacks
        BFString mTitle, mAuthor, mSupport, mVersion;
    };

    ~OzeDataMgr() override;
    int Initialize() override; // 0, or -1 on failure
    std::uint16_t GetClassID() const override { return 26; }

    // Null if the file is missing, with an error record. Only a BFRef keeps it alive when files are reloaded.
    template <class T> T* FindDataFile(const BFString& name) const
    {
        return static_cast<T*>(GetDataFile(T::kClassID, name));
    }
    BFDataFile* GetDataFile(std::uint16_t classID, const BFString& name) const;
    BFDataFile* GetDataFile(const BFString& name) const; // the lowest class id wins
    BFRef<BFDataFile> GetDataFilePtr(std::uint16_t classID, const BFString& name) const;
    std::vector<BFString> GetKeys(std::uint16_t classID) const;

    static BFRef<BFDataFile> CreateDataFile(std::uint16_t classID, const BFDataFile* source = nullptr);
    bool LoadDataFile(std::uint16_t classID, const BFString& path); // on failure, none with that name is left
    void AddDataFile(const BFRef<BFDataFile>& file);                // replaces one of the same class and name
    void UnloadKind(std::uint16_t classID);
    void ClearCatalog();
    void Reload(bool modSettings, bool equipment); // reloads the catalogue only if necessary

    // The single files, in OzeDataMgrFiles.cpp.
    bool LoadCampaignFile(const BFString& name);
    bool LoadCombatModel(const BFString& name);
    bool LoadCollisionSoundDBFile(const BFString& name);
    bool LoadAttachmentTableFile(const BFString& name);
    bool LoadEnvironmentFile(const BFString& name);
    bool LoadUserProfile(); // on failure, the defaults remain
    bool SaveUserProfile() const;

    const CampaignFile& GetCampaign() const { return *mCampaign; }
    const CombatModelFile& GetCombatModel() const { return *mCombatModel; }
    const CollisionSoundDBFile& GetCollisionSounds() const { return *mCollisionSounds; }
    const BFEnvironmentFile& GetEnvironmentFile(const BFString& name); // loads it if necessary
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
                                bool normalHunts); // false: reversed hunts; appends to missions

    // Saved games from the oldest to the newest, in OzeDataMgrSaves.cpp.
    bool LoadSaveHeaders();
    const std::vector<OzeSaveGameHeader>& GetSaveHeaders() const { return mSaves; }
    void AddSaveHeader(const OzeSaveGameHeader& header);    // replaces the one of the same file
    void RemoveSaveHeader(const OzeSaveGameHeader& header); // must be an element of GetSaveHeaders()
    BFString NextSaveGameName() const;                      // not used by any file yet

    // Character data, in OzeDataMgrActors.cpp. Returns null and writes an error record if a file is missing.
    BFRef<ActorData> GenerateActorData(const BFString& modelSet, const BFString& gameSet) const;
    BFRef<ActorData> GenerateMPActorData(OzePlayerLook& look) const; // corrects an invalid outfit

    // Data that the host shares with the other machines, in OzeDataMgrSynch.cpp.
    void ShareDataFile(const BFString& name); // call before the file's first use; sends it only once
    const std::vector<MissingMod>& GetMissingMods() const { return mMissingMods; }

    static bool IsDataModified();                          // also true without digests to compare with
    static const std::array<ExplosionData, 4> kExplosions; // explosions that belong to no item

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
    void ReloadFiles(bool modSettings, bool equipment); // keeps the active mission
    void UseNewMods();                                  // does nothing if the mods haven't changed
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
    std::array<BFString, 2> mInterface;       // files of the screens and fonts, which are read at startup
    std::unordered_set<BFString> mSharedKeys; // files that the other machines already have
    DataDigests mDigests;
    bool mIsGenuine; // every equipment file so far matches its digest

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

    bool mIsSynching = false; // receiving the host's list of mods
    std::vector<MissingMod> mMissingMods;
};
