#pragma once

#include "code/data/ItemData.h"
#include "code/data/MissionObjectives.h"
#include "code/data/MissionTypes.h"
#include "code/data/SetupObjectLists.h"
#include "code/simulation/SpawnPoolSet.h"
#include "common/code/core/records/BFDataFile.h"

const char* GetMultiPlayerMissionTypeName(std::uint32_t type);

struct FogOverride : DataRecord<FogOverride> { // replaces the environment's fog
    static const Form<FogOverride> kForm;
    void ParseXML(const BFXMLTag& tag);

    bool mIsOn = false;
    float mNear = 80, mFar = 100;
    float mPS2Density = 1;
    std::array<std::uint8_t, 3> mColor = {170, 170, 170}; // red, green, blue
    float mSpot = 90;                                     // how far people can see
};

struct BoatMotion : DataRecord<BoatMotion> {
    static const Form<BoatMotion> kForm;
    void ParseXML(const BFXMLTag& tag);

    bool mIsOn = false;
    float mAmp = 0.0075f, mZAmp = 0.015f, mPeriod = 6, mAngle = 0;
};

struct CorvaleTeamSlot : DataRecord<CorvaleTeamSlot> {
    static const Form<CorvaleTeamSlot> kForm;

    BFString mModelFile, mGameFile, mWeaponFile;
};

// A mission: its description for the menus, its weather, and everything placed in its map.
class MissionFile final : public BFDataFile, public BFPooledObject<MissionFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "MissionFile", 1, 4};
    static constexpr std::uint16_t kClassID = 154;

    // Each level also reads everything that the previous one does.
    enum class LoadLevel : std::int32_t { None = 0, Lobby = 2, Engine, Editor };

    MissionFile() : BFDataFile(2.5f) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override;

    bool LoadLobby(const BFString& path)
    {
        return LoadSections(path, LoadLevel::Lobby, "MissionFile::LoadLobby");
    }
    bool LoadEngine(const BFString& path)
    {
        return LoadSections(path, LoadLevel::Engine, "MissionFile::LoadEngine");
    }
    bool LoadEditor(const BFString& path)
    {
        return LoadSections(path, LoadLevel::Editor, "MissionFile::LoadEditor");
    }
    bool Load(const BFString& path) override { return LoadEditor(path); }
    bool LoadEnvironmentalSounds(const BFString& path); // adds to the sounds already loaded

    bool IsLoaded() const { return mLoadLevel != LoadLevel::None; }
    bool IsReversedTerroristHunt() const;
    bool HasWeather() const { return mRain || mSnow; }
    bool HasFog() const { return mFog.mIsOn; }
    bool HasBoatMotion() const { return mBoat.mIsOn; }
    auto GetInsertionZones(std::int32_t side) const { return mLists.GetInsertionZones(side); }

    LoadLevel mLoadLevel = LoadLevel::None;
    SetupObjectLists mLists;
    MissionObjectives mObjectives;

    SinglePlayerMissionType mSinglePlayerMissionType = SinglePlayerMissionType::Campaign;
    MultiPlayerMissionType mMultiPlayerMissionType = kCoOpMission;
    BFString mEnvironment;
    BFString mMapName = "Custom Map", mName = "Custom Mission", mLocation, mDate;
    std::int32_t mMapNameId = -1, mNameId = -1, mLocationId = -1, mDateId = -1; // -1: use the text above
    BFString mMissionTransition = "not set";                                    // file of the next mission
    BFString mPreActionMovie, mPostActionMovie;
    BFString mEnvironmentalSoundFile;
    bool mGameTypes = false, mTrainingMode = false, mHasIntroCinematic = false, mRequiresUnlocking = false;
    bool mBinaryFlag = false; // stored in binary streams only
    std::array<CorvaleTeamSlot, 4> mCorvaleTeam;

    bool mThunder = false, mRain = false, mSnow = false;
    float mWeather = 0.5f, mWind = 0.5f;
    std::array<std::uint8_t, 3> mWeatherColor = {128, 128, 128}; // red, green, blue
    FogOverride mFog;
    BoatMotion mBoat;
    BFShortArray<BFString> mLoadBanks, mUnloadBanks; // sound banks
    SpawnPoolSet mSpawnPools;
    VirusBombData mVirusBomb;

protected:
    const char* GetClassName() const override { return "MissionFile"; }
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;

private:
    bool LoadSections(const BFString& path, LoadLevel level, const char* method);
    void ParseEngine(const BFXMLTag& tag);
};
