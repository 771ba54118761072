#include "code/simulation/SimWorldEvents.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameRulesMgr.h"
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

} // namespace

void SimWorldEvents::RegisterWorldEventHandlers()
{
    static constexpr BFHandlerRow<SimWorldEvents> kRows[] = {
        {kMsgUseObject, &SimWorldEvents::HandleUseObject},
        {kMsgSmoothOperateDoor, &SimWorldEvents::HandleSmoothOperateDoor},
    };
    RegisterHandlers(*this, kRows);
}

void SimWorldEvents::HandleUseObject(const BFGameMessage& message)
{
    constexpr std::uint8_t kCompleted = 1;
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    std::int32_t humanID = -1, objectID = -1;
    std::uint8_t phase = 0;
    if (!simulation.IsWorldReady() || !message.Read(humanID, objectID, phase)) {
        return;
    }
    const auto* const human = dynamic_cast<SimHuman*>(simulation.GetSimObjectFromID(humanID));
    OzeSimController* const object = simulation.GetSimObjectFromID(objectID);
    if (!human || !object) {
        BFErrorRecord("OzeSimulationMgr::HandleManipulateController")
            << (human ? "controller is 0\n" : "human is 0\n");
        return;
    }
    if (human->HasFlag(OzeSimController::kOutOfWorld) || object->HasFlag(OzeSimController::kOutOfWorld)) {
        return;
    }
    auto* const door = dynamic_cast<SimDoor*>(object);
    if (door && !door->HasFlag(SimDoor::kBlocked)) {
        // Only what is done moves it: a hand that lets go too early must not shut it again.
        if (phase == kCompleted && door->IsUsable()) {
            UseDoor(*human, *door);
        }
    } else if (door || object->IsManipulatable()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgManipulateObject, objectID, humanID, phase);
    } else {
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
        BFErrorRecord("OzeSimulationMgr::HandleRequestSmoothOperateDoor")
            << (user ? "controller is 0\n" : "manipulator is 0\n");
        return;
    }
    const auto angleMode = SimDoor::AngleMode(mode);
    if (!door->IsDead() && (!user->IsDead() || angleMode == SimDoor::AngleMode::Resting)) {
        door->SendAngle(angleMode);
    }
}
