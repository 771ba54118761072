#include "code/simulation/SimWorldEvents.h"

#include "code/data/MissionFile.h"
#include "code/data/PointEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

bool WillOpen(const SimDoor& door)
{
    return door.HasFlag(SimDoor::kAjar)
               ? door.IsBelowMaxOpenAngle()
               : !door.HasFlag(SimDoor::kOpen) && !door.HasFlag(SimDynamic::kAnimating);
}

void UseDoor(const SimHuman& human, SimDoor& door)
{
    if (door.HasFlag(SimDynamic::kHangsFree) && human.IsNotPlayerControlled()) {
        door.BreachByHuman(human);
        return;
    }
    enum Mode : std::uint8_t { kOpens = 1, kIsInSameRoom = 2 };
    const int mode = (WillOpen(door) ? kOpens : 0) | (human.GetRoom() == door.GetRoom() ? kIsInSameRoom : 0);
    SendMessageToTeamMask1(kPlayersTeam, kMsgOperateDoor, door.GetObjectID(), human.GetObjectID(),
                           std::uint8_t(mode));
}

// People can't be picked up, but in a match they may be the objective.
bool IsWantedHostage(const OzeSimController& object, const SimHuman& user)
{
    return BFGameStateMgr::Get()->IsMultiplayer() && dynamic_cast<const SimHuman*>(&object) &&
           OzeRulesMgr::Get()->CheckObjectivesForActor(user.GetControllerSlot(), object, false);
}

} // namespace

void SimWorldEvents::RegisterWorldEventHandlers()
{
    static constexpr BFHandlerRow<SimWorldEvents> kRows[] = {
        {kMsgUseObject, &SimWorldEvents::HandleUseObject},
        {kMsgSmoothOperateDoor, &SimWorldEvents::HandleSmoothOperateDoor},
        {kMsgGiveWeaponSet, &SimWorldEvents::HandleGiveWeaponSet},
        {kMsgEndStunRequest, &SimWorldEvents::HandleEndStun},
        {kMsgFreezeWorld, &SimWorldEvents::HandleFreezeWorld},
        {kMsgSetCinematicObject, &SimWorldEvents::HandleSetCinematicObject},
        {kMsgPlayCameraEntry, &SimWorldEvents::HandlePlayCameraEntry},
        {kMsgStartSynchTimer, &SimWorldEvents::HandleSynchTimer},
        {kMsgRoundTimeWarning, &SimWorldEvents::HandleSynchTimer},
        {kMsgCancelSynchTimer, &SimWorldEvents::HandleSynchTimer},
        {kMsgSetDesignatedTarget, &SimWorldEvents::HandleDesignatedTarget},
    };
    RegisterHandlers(*this, kRows);
}

void SimWorldEvents::HandleUseObject(const BFGameMessage& message)
{
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    std::int32_t humanID = -1, objectID = -1;
    std::uint8_t phase = 0;
    if (!simulation.IsWorldReady() || !message.Read(humanID, objectID, phase)) {
        return;
    }
    const auto* const human = dynamic_cast<SimHuman*>(simulation.GetSimObjectFromID(humanID));
    OzeSimController* const object = simulation.GetSimObjectFromID(objectID);
    if (!human || !object) {
        BFErrorRecord("OzeSimulationMgr::HandleManipulateController", human ? 10276 : 10270)
            << (human ? "controller is 0\n" : "human is 0\n");
        return;
    }
    auto* const door = dynamic_cast<SimDoor*>(object);
    const bool isTooLate = // the dead can only let go
        human->IsDead() && (phase == kUseStarted || (door && phase == kUseCompleted));
    if (isTooLate || object->IsDead() || human->HasFlag(OzeSimController::kOutOfWorld) ||
        object->HasFlag(OzeSimController::kOutOfWorld)) {
        return;
    }
    if (door && !door->HasFlag(SimDoor::kBlocked)) {
        // The door only moves once its use is completed: letting go too early must not shut it again.
        if (phase == kUseCompleted && door->IsUsable()) {
            UseDoor(*human, *door);
        }
    } else if (door || object->IsManipulatable() || IsWantedHostage(*object, *human)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgManipulateObject, objectID, humanID, phase);
    } else if (phase == kUseCompleted) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgPickUpObject, objectID, humanID);
    }
}

void SimWorldEvents::HandleSmoothOperateDoor(const BFGameMessage& message)
{
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    std::int32_t userID = -1, doorID = -1;
    std::uint8_t mode = 0;
    if (!simulation.IsWorldReady() || !message.Read(userID, doorID, mode)) {
        return;
    }
    const OzeSimController* const user = simulation.GetSimObjectFromID(userID);
    auto* const door = dynamic_cast<SimDoor*>(simulation.GetSimObjectFromID(doorID));
    if (!user || !door) {
        BFErrorRecord("OzeSimulationMgr::HandleRequestSmoothOperateDoor", user ? 10413 : 10407)
            << (user ? "controller is 0\n" : "manipulator is 0\n");
        return;
    }
    const auto angleMode = SimDoor::AngleMode(mode);
    if (!door->IsDead() && (!user->IsDead() || angleMode == SimDoor::AngleMode::Resting)) {
        door->SendAngle(angleMode, userID);
    }
}

void SimWorldEvents::HandleGiveWeaponSet(const BFGameMessage& message)
{
    std::int32_t human = -1;
    BFString weaponSet;
    if (message.Read(human, weaponSet)) {
        OzeSimulationMgr::Get()->CreateInventoryForHuman(human, weaponSet);
    }
}

void SimWorldEvents::HandleEndStun(const BFGameMessage& message)
{
    std::int32_t human = -1;
    if (message.Read(human) && SimQueries::GetSimHumanFromID(human)) {
        PostToLocalSlot(kMsgSetStunned, human, false);
    }
}

// A cut-scene begins or ends. People stand still until a script moves them.
void SimWorldEvents::HandleFreezeWorld(const BFGameMessage& message)
{
    bool isFrozen = false;
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!message.Read(isFrozen) || isFrozen == simulation.IsFrozen()) {
        return; // players who join during a cut-scene only hear of its end
    }
    simulation.SetFrozen(isFrozen);
    if (isFrozen) {
        PostToLocalSlot(kMsgStopControlledObjects, std::int32_t(-1));
    }
    simulation.VisitRing([isFrozen](OzeSimController& object) {
        object.SetCinematicScripted(isFrozen);
        if (object.GetClassID() == SimHuman::kClassID) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgStopHumanInput, object.GetObjectID());
        }
    });
    PostToLocalSlot(kMsgToggleScriptedCamera);
}

void SimWorldEvents::HandleSetCinematicObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    bool isScripted = false;
    OzeSimController* const object =
        message.Read(id, isScripted) ? OzeSimulationMgr::Get()->GetSimObjectFromID(id) : nullptr;
    if (object) {
        object->SetCinematicScripted(isScripted);
    }
}

// Shows the view of a camera that the mission's designer has placed.
void SimWorldEvents::HandlePlayCameraEntry(const BFGameMessage& message)
{
    std::int32_t id = -1;
    SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    if (!camera || !message.Read(id)) {
        return;
    }
    for (const SetupFileCameraEntry& entry :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileCameraEntry>()) {
        if (entry.mScriptId == id) {
            camera->SetViewMode(SimCamera::kScriptedView);
            camera->SetView({entry.mPos, entry.mOrientation});
            camera->SetFieldOfView(entry.mFOV);
        }
    }
}

void SimWorldEvents::HandleSynchTimer(const BFGameMessage& message)
{
    float seconds = 5;
    if (message.GetID() == kMsgCancelSynchTimer) {
        OzeSimulationMgr::Get()->CancelSynchTimer();
    } else if (message.GetID() == kMsgStartSynchTimer || message.Read(seconds)) {
        OzeSimulationMgr::Get()->StartSynchTimer(seconds);
    }
}

void SimWorldEvents::HandleDesignatedTarget(const BFGameMessage& message)
{
    message.Get(0, mDesignatedTarget);
}
