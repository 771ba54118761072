/*
 * Loads an environment step by step: map, weather, fog, sky, sound banks, then the cover points
 * and corner zones of the mission. HandleLoadEnvironment mostly posts messages to the local slot,
 * and some of them come back to the other handlers here. Its order matters, as each step builds on
 * the ones before: the scene has to exist once kMsgLoadMap is posted, and the active mission must
 * be set beforehand.
 */
#include "code/simulation/SimEnvironmentLoad.h"

#include "code/data/MissionFile.h"
#include "code/data/PointEntries.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/SimMemoryLog.h"
#include "code/sound/MissionBanks.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kNewestVersion = 1;

void LogStep(const char* event)
{
    LogMemory("HandleLoadEnvironment", event);
    SetLoadProgress(-1);
}

struct FogValues {
    bool isOn = false;
    std::array<std::uint32_t, 3> colour{};
    float near = 0, far = 0, density = 0, spot = 0;
};

// The mission's fog replaces that of the environment as a whole, including the spotting distance,
// but only if it is on. A mission with its fog off doesn't clear the environment's fog. The
// spotting distance is filled in even when the fog is off.
FogValues GetFog(const BFEnvironmentFile& environment, const MissionFile& mission)
{
    if (mission.IsLoaded() && mission.mFog.mIsOn) {
        const FogOverride& fog = mission.mFog;
        return {true,     {fog.mColor[0], fog.mColor[1], fog.mColor[2]}, fog.mNear, fog.mFar, fog.mPS2Density,
                fog.mSpot};
    }
    const BFEnvironmentFile::Fog& fog = environment.mFog;
    return {fog.mEnabled, {std::uint32_t(fog.mRed), std::uint32_t(fog.mGreen), std::uint32_t(fog.mBlue)},
            fog.mNear,    fog.mFar,
            fog.mDensity, environment.mSpottingDistance};
}

void SendWeather(const MissionFile& mission)
{
    enum : std::int32_t { kDry, kRain, kSnow };
    const auto& [red, green, blue] = mission.mWeatherColor;
    // Rain wins if both rain and snow are set. Dry weather is sent too, so that it replaces the
    // weather of an earlier mission.
    PostToLocalSlot(kMsgSetWeather,
                    std::int32_t(mission.mRain   ? kRain
                                 : mission.mSnow ? kSnow
                                                 : kDry),
                    mission.mWeather, mission.mWind, BFVector3{float(red), float(green), float(blue)});
}

BFString GetSky() // the file of the current sky, or empty
{
    const BFMapScene* const scene = BFMapScene::Get();
    return scene && scene->mSky ? scene->mSky->GetName() : BFString();
}

void SetBoatMotion(const BoatMotion& boat)
{
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get()) {
        display->SetBoatMotion({boat.mIsOn, boat.mAmp, boat.mAngle, boat.mPeriod, boat.mZAmp});
    }
}

} // namespace

void SimEnvironmentLoad::RegisterEnvironmentHandlers()
{
    using L = SimEnvironmentLoad;
    static constexpr BFHandlerRow<L> kRows[] = {
        {kMsgLoadEnvironment, &L::HandleLoadEnvironment},
        {kMsgSetSpottingDistance, &L::HandleSpottingDistance},
        {kMsgSetNight, &L::HandleNight},
        {kMsgSetSky, &L::HandleSky},
        {kMsgSetFog, &L::HandleFog},
    };
    RegisterHandlers(*this, kRows);
}

void SimEnvironmentLoad::HandleLoadEnvironment(const BFGameMessage& message)
{
    BFString name;
    if (!message.Read(name)) {
        return;
    }
    LogStep("About to load environment");
    const BFEnvironmentFile& environment = OzeDataMgr::Get()->GetEnvironmentFile(name);
    LogStep("Environment file loaded");
    // Refused before the map message is posted, so the current map isn't touched by a file that
    // can't be used.
    if (environment.mVersion > kNewestVersion) {
        BFErrorRecord("OzeSimulationMgr::HandleLoadEnvironment", 3598)
            << "You need a more recent version of the game for this environment(env) file: " << name << '\n';
        PostToLocalSlot(kMsgMissionLoadFailed, 0u);
        return;
    }
    // The file name counts only while there is a scene, as otherwise no map is there to be kept.
    const bool isSameMap = environment.mMapFile == BFGameStateMgr::Get()->GetMapFile() && BFSimScene::Get();
    PostToLocalSlot(kMsgLoadMap, environment.mMapFile, isSameMap);
    if (!BFSimScene::Get()) {
        return; // the map could not be loaded
    }
    LogStep("Map loaded");
    PostToLocalSlot(kMsgSetFarPlane, environment.mFarPlane);
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    const FogValues fog = GetFog(environment, mission);
    const auto& [red, green, blue] = fog.colour;
    // Without a mission, no weather or boat motion is sent.
    if (mission.IsLoaded()) {
        SendWeather(mission);
        SetBoatMotion(mission.mBoat);
    }
    // Taken from the chosen fog, so a mission that sets its own fog also sets how far people can
    // be spotted.
    PostToLocalSlot(kMsgSetSpottingDistance, fog.spot);
    PostToLocalSlot(kMsgSetNight, environment.mNight);
    LogStep("Weather and spotting distance set");
    const BFString sky = environment.HasSkyBox() ? environment.mSkyBoxFile : BFString();
    // Both names are empty when there is no sky, so nothing is sent then. The comparison works
    // because HandleSky names the sky after the file it was given.
    if (sky != GetSky()) { // the sky may differ even on the same map
        const BFEnvironmentFile::Fog& layer = environment.mFog;
        // The colour is that of the fog chosen above, while the layer's range and height come from
        // the environment.
        PostToLocalSlot(kMsgSetSky, sky, fog.isOn, red, green, blue, layer.mLayerRange, layer.mLayerHeight);
    }
    LogStep("Skybox loaded");
    PostToLocalSlot(kMsgSetFog, fog.isOn, red, green, blue, fog.near, fog.far, fog.density);
    const BFEnvironmentFile::HeatHaze& haze = environment.mHeatHaze;
    PostToLocalSlot(kMsgSetHeatHaze, haze.mEnabled, haze.mLayerHeight, haze.mLayerRange, haze.mStrength);
    PostToLocalSlot(kMsgSetColourRemap, environment.mColorRemap, environment.mDefaultColorRemap);
    LoadMissionBanks();
    SetLoadProgress(-1);
    // Must come before the two Register calls below, which add to these same lists.
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        room->ClearCoverPoints(); // the same map may be used by another mission
        room->mIds.clear();
    }
    RegisterCoverPoints();
    SetLoadProgress(-1);
    RegisterCornerZones();
    SetLoadProgress(-1);
}

// Puts each cover point of the mission into the room below it. Points without a room are skipped.
void SimEnvironmentLoad::RegisterCoverPoints()
{
    for (const SetupFileCoverPointEntry& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileCoverPointEntry>()) {
        BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(entry.mPos);
        if (!room) {
            continue;
        }
        const bool isLow = entry.mCoverType == 0;
        BFSimCoverPoint point;
        point.mPosition = entry.mPos;
        point.mIsHigh = !isLow;
        // A zero vector means that a boundary isn't set. If either is missing, the edges are
        // worked out from facing and half arc, and the stored peek direction isn't used. If both
        // are set, they are taken as they are, along with that direction.
        if (entry.mLeftBoundry == BFVector2() || entry.mRightBoundry == BFVector2()) {
            point.mEdges = ArcFromAngle(entry.mFacing, entry.mHalfArc);
            // An override of 0 means none, and ClassifyCover then finds the value from the
            // position and edges. An override of 2 would be stored as 2.
            point.mValue = entry.mPeekDirOverride != 0 ? std::uint32_t(entry.mPeekDirOverride)
                                                       : ClassifyCover(entry.mPos, point.mEdges, isLow);
        } else {
            point.mEdges = {entry.mLeftBoundry, entry.mRightBoundry};
            point.mValue = std::uint32_t(entry.mPeekDir);
        }
        room->AddCoverPoint(point);
    }
}

// Marks the rooms that a zone's corners stand in with the zone's ID. A room gets it once: with
// three corners in one room and a fourth in another, each of the two rooms lists it a single time.
void SimEnvironmentLoad::RegisterCornerZones()
{
    for (const SetupFileCornerZoneEntry& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileCornerZoneEntry>()) {
        for (const SetupCorner& corner : entry.mCorners) {
            BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(corner.mPos);
            if (room && !room->HasId(entry.mVeskId)) {
                room->mIds.push_back(entry.mVeskId);
            }
        }
    }
}

void SimEnvironmentLoad::HandleSpottingDistance(const BFGameMessage& message)
{
    message.Read(mSpottingDistance);
}

void SimEnvironmentLoad::HandleNight(const BFGameMessage& message)
{
    message.Read(mIsNight);
}

void SimEnvironmentLoad::HandleSky(const BFGameMessage& message)
{
    BFString model; // the other values are for the effects
    BFMapScene* const scene = BFMapScene::Get();
    // Reads just the first value. Without a scene there is nothing to hang the sky on.
    if (!message.Get(0, model) || !scene) {
        return;
    }
    // An empty name removes the sky.
    if (model.IsEmpty()) {
        scene->mSky = {};
    } else if (scene->CreateSky(MakeFilePath(model))) {
        // Stores the name as it was sent, not the full path, since GetSky's result is compared
        // with the name in the environment file. If the sky can't be created, no name is set.
        scene->mSky->SetName(model);
    }
}

void SimEnvironmentLoad::HandleFog(const BFGameMessage& message)
{
    bool isOn = false;
    std::uint32_t red = 0, green = 0, blue = 0;
    float near = 0, far = 0, density = 0;
    // All seven values must be readable, or the fog stays as it was.
    if (OzeDisplayMgr::Get() && message.Read(isOn, red, green, blue, near, far, density)) {
        // Both views get the same fog.
        for (const int view : {0, 1}) {
            OzeDisplayMgr::Get()->SetFog(view, isOn, int(red), int(green), int(blue), near, far, density);
        }
    }
}
