#include "code/simulation/SimMapLoad.h"

#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/data/PathSteps.h"
#include "code/data/PlanSteps.h"
#include "code/data/SoundEntries.h"
#include "code/data/WorldEntries.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimMemoryLog.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimFluidContainer.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimHelicopter.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "code/simulation/objects/SimTarget.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/window/Window.h"

namespace {

struct ThingTag {
    const char* text;
    std::uint16_t classID;
};
constexpr const char *kOnlyDrawn = "<pid>", *kCloth = "<sb>", *kHinge = "hkHinge";
constexpr ThingTag kTags[] = {
    {"<dyn>", SimDynamic::kClassID},          {"<door>", SimDoor::kClassID},
    {"<adoor>", SimDoor::kClassID},           {"<glass>", SimGlass::kClassID},
    {"<fluid>", SimFluidContainer::kClassID}, {"<target>", SimTarget::kClassID},
    {"<havok>", SimDestructible::kClassID},   {"<helicopter>", SimHelicopter::kClassID}};

void LogStep(const char* event)
{
    LogMemory("HandleLoadMap", event);
}

// Returns to the menu in the next update, when the interrupted loading functions have returned.
void GiveUp(unsigned line, const char* fault, const BFString& map)
{
    BFErrorRecord("OzeSimulationMgr::HandleLoadMap", line) << fault << map << '\n';
    OzeSimulationMgr::Get()->Shutdown(); // also removes the objects created so far
    if (!BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kUnattended)) {
        win::ShowBox("Fatal error!",
                     ("SIMENGINE: LoadMap: " + std::string(fault) + map.GetText()).substr(0, 255));
    }
    DispatchMessageToLocal(kMsgReturnToShell);
}

// Moves the point slightly above the floor below it. False if there is no floor.
bool Stand(BFVector3& point)
{
    constexpr float kAboveFloor = 0.1f;
    const bool isFound = SimQueries::SnapToFloor(point);
    point.z += kAboveFloor;
    return isFound;
}

template <class... Text> void ReportFloor(unsigned line, const Text&... text)
{
    BFErrorRecord record("OzeSimulationMgr::AdjustHeightsOverFloors", line);
    (record << ... << text) << '\n';
}

void StandActor(SetupFileActorEntry& actor)
{
    bool hasPlace = false, hasFloor = false;
    for (SetupPosition& position : actor.mPositions) {
        if (!position.mPos.IsZero()) {
            hasPlace = true;
            hasFloor |= Stand(position.mPos);
        }
    }
    if (hasPlace && !hasFloor) {
        ReportFloor(6261, "failed for Actor ", actor.mName);
    }
}

void StandPlan(SetupFilePlanEntry& plan)
{
    for (PlanStepPtr& step : plan.mSteps.Items()) {
        if (auto* const path = dynamic_cast<PathStep*>(step.get())) {
            for (PathPoint& point : path->mPoints) {
                if (!Stand(point.mPos)) {
                    ReportFloor(6369, "failed for Path Step");
                }
            }
        } else if (auto* const orientation = dynamic_cast<OrientationStep*>(step.get())) {
            if (!Stand(orientation->mPos)) {
                ReportFloor(6347, "failed for Orientation Step");
            }
        }
    }
}

void GroundSound(SetupFileSoundEntry& sound)
{
    constexpr float kHigh = 10000, kAboveFloor = 1;
    for (SoundPoint& point : sound.mPoints) {
        if (!SimQueries::SnapToFloor(point.mPos)) {
            point.mPos.z = kHigh;
            if (!SimQueries::DropToFloor(point.mPos)) {
                point.mPos.z = 0;
            }
        }
        point.mPos.z += kAboveFloor;
    }
}

} // namespace

void SimMapLoad::RegisterMapHandlers()
{
    static constexpr BFHandlerRow<SimMapLoad> kRows[] = {{kMsgLoadMap, &SimMapLoad::HandleLoadMap}};
    RegisterHandlers(*this, kRows);
}

void SimMapLoad::HandleLoadMap(const BFGameMessage& message)
{
    BFString map;
    bool isSameMap = false;
    if (!message.Read(map, isSameMap)) {
        return;
    }
    LogStep("Starting map load");
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (isSameMap) {
        simulation.QuickStartup();
        LogStep("Scene quickbuilt");
    } else {
        simulation.Startup();
        if (!LoadMapFile(map)) {
            return;
        }
    }
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    CreateSoftBodies(lists);
    InitializeMapControllers(isSameMap);
    LogStep("Map controllers initialized");
    simulation.SetWorldReady();
    AdjustHeightsOverFloors(lists);
    LogStep("Floor heights adjusted");
    ApplyRoomSettings(lists);
    OzeEffectsMgr::Get()->SetUpMapEffects();
    if (!isSameMap) {
        CreateHingeConstraints();
    }
    simulation.GetSoundPropagation().Build();
    LogStep("Done with map load");
}

bool SimMapLoad::LoadMapFile(const BFString& name)
{
    BFString path;
    if (!BFFileSystem::Get().FindFile(MakeFilePath(name), path)) {
        GiveUp(3851, "Could not find map file ", name);
        return false;
    }
    BFSimMAPLoader loader;
    loader.mLoader.mCallbacks.objectCreated = [this](Actor& actor) { CreateMapObjectController(actor); };
    if (!loader.LoadMap(path)) {
        GiveUp(3895, "Could not load map file ", path);
        return false;
    }
    LogStep("Map loaded");
    if (!BFSimScene::Get()->Build(loader, path)) {
        GiveUp(3895, "Could not load map file ", path);
        return false;
    }
    BFMapScene::Get()->RecomputeActorMaterialFlags();
    LogStep("Scene built");
    return true;
}

void SimMapLoad::CreateMapObjectController(Actor& actor)
{
    const auto* const group = actor.mNode ? actor.mNode->AsGroup() : nullptr;
    const auto has = [&](const char* tag) {
        return actor.mName.Contains(tag) || (group && group->GetPropertyText().Contains(tag));
    };
    const auto tag = std::ranges::find_if(kTags, [&has](const ThingTag& each) { return has(each.text); });
    if (has(kOnlyDrawn)) {
        return;
    }
    if (tag == std::end(kTags)) {
        if (!has(kCloth) && !has(kHinge)) {       // these only mark a place
            actor.mFlags |= Actor::kNotSimulated; // furniture that does nothing
        }
        return;
    }
    if (!BFClassUtils::Get()->HasCreator(tag->classID)) {
        return;
    }
    const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
    const BFRef<BFGameMessage> setup = BFGameMessage::Create(kMsgMapObjectSetup, &actor, actor.mNode.Get(),
                                                             static_cast<void*>(nullptr), true);
    PostMessageToTeamMask0(kPlayersTeam, kMsgCreateGameObject, tag->classID, id, std::int8_t(0),
                           BFGameObject::kNoSlot, setup);
    if (OzeSimController* const object = OzeSimulationMgr::Get()->GetSimObjectFromID(id)) {
        OzeSimulationMgr::Get()->AddSimObject(*object);
    }
}

// Flags, curtains and plants: the map defines where they hang, the mission how the wind moves them.
void SimMapLoad::CreateSoftBodies(const SetupObjectLists& lists)
{
    std::vector<const Actor*> places; // collected first, as cloth adds actors
    for (const std::unique_ptr<Actor>& actor : BFMapScene::Get()->GetActors()) {
        if (actor->mName.Contains(kCloth) && actor->GetRoom()) {
            places.push_back(actor.get());
        }
    }
    for (const Actor* const actor : places) {
        SetupFileSoftBodyObjectEntry wind;
        for (const SetupFileSoftBodyObjectEntry& entry : lists.Objects<SetupFileSoftBodyObjectEntry>()) {
            if (entry.mName == actor->mName) {
                wind = entry;
            }
        }
        const BFTransform& place = actor->mNode->GetWorld();
        const BFRef<BFGameMessage> setup = BFGameMessage::Create(
            kMsgSoftBodySetup, "clothhi.chr", actor->mName, place.position,
            BFQuaternion::FromMatrix(place.rotation), wind.mUsingWind, wind.mUsingEnvWind, wind.mMinForce,
            wind.mMaxForce, wind.mMinDir, wind.mMaxDir, wind.mForcePeriod, wind.mDirPeriod, true);
        PostMessageToTeamMask0(kPlayersTeam, kMsgCreateGameObject, SimSoftBody::kClassID,
                               BFGameObjectMgr::Instance()->AllocateObjectIndex(), std::int8_t(0),
                               BFGameObject::kNoSlot, setup);
    }
}

void SimMapLoad::InitializeMapControllers(bool isSameMap)
{
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        auto* const thing = dynamic_cast<SimDynamic*>(object.Get());
        if (!thing || !thing->mIsOfMap) {
            continue;
        }
        if (!isSameMap) {
            thing->CreatePhysics();
        }
        thing->ResolveDebris();
        if (thing->FillsOpenings()) {
            FillOpenings(*thing);
        }
    }
}

void SimMapLoad::FillOpenings(SimDynamic& thing)
{
    constexpr float kReach = 0.25f;
    const BFVector3 place = thing.GetPosition();
    const bool isSeeThrough = HasBlendedSubmesh(*thing.mNode);
    const BFSimRoom* const room = thing.GetFirstRoom(); // hidden objects are in no room
    if (!room) {
        return;
    }
    for (BFSimPortal* const opening : room->mPortals) {
        if (BFVector3::Distance(opening->mPortal.NearestPoint(place), place) <= kReach) {
            thing.FillOpening(*opening);
            opening->mIsOpen |= isSeeThrough;
            opening->mPortal.mIsOpen |= isSeeThrough; // also if the pane is part of a door
        }
    }
    thing.UpdatePortals();
}

void SimMapLoad::AdjustHeightsOverFloors(const SetupObjectLists& lists)
{
    for (SetupFileActorEntry& actor : lists.Objects<SetupFileActorEntry>()) {
        StandActor(actor);
    }
    for (SetupFileObjectEntry& object : lists.Objects<SetupFileObjectEntry>()) {
        if (!Stand(object.mPos)) {
            ReportFloor(6276, "failed for Object ", object.mName);
        }
    }
    for (SetupFileSoundEntry& sound : lists.Objects<SetupFileSoundEntry>()) {
        if (sound.mGrounded) {
            GroundSound(sound);
        }
    }
    for (SetupFileWaypointEntry& waypoint : lists.Objects<SetupFileWaypointEntry>()) {
        if (!Stand(waypoint.mPos)) {
            ReportFloor(6320, "failed for Waypoint VeskId=", waypoint.mVeskId);
        }
    }
    for (SetupFilePlanEntry& plan : lists.Objects<SetupFilePlanEntry>()) {
        StandPlan(plan);
    }
}

void SimMapLoad::ApplyRoomSettings(const SetupObjectLists& lists)
{
    for (const std::unique_ptr<BFSimRoom>& room : BFSimScene::Get()->GetRooms()) {
        room->mIsCold = room->mIsHot = false;
    }
    for (const SetupFileRoomEntry& entry : lists.Objects<SetupFileRoomEntry>()) {
        BFSimRoom* const room = BFSimScene::Get()->FindRoomByName(entry.mRoom);
        if (!room) {
            BFErrorRecord("OzeSimulationMgr::HandleLoadMap", 4064)
                << "could not find room entry room [" << entry.mRoom << "]\n";
            continue;
        }
        room->mRoofHeight = entry.mRoofHeight;
        room->mRainModel = entry.mAvatarRain;
        room->mIsCold = entry.mCold;
        room->mIsHot = entry.mHot;
    }
}
