// Seats in a helicopter, which carries its passengers along.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimRoom.h"

void SimHuman::EnterSeat(std::int32_t helicopter, const BFVector3& point, float heading)
{
    const OzeSimController* const carrier = BFGameObjectMgr::Find<OzeSimController>(helicopter);
    if (!carrier) {
        return;
    }
    mSeat.mHelicopter = helicopter;
    mSeat.mIsPlayerSeated = IsLocalPlayerControlled();
    SetRoom(carrier->GetRoom());
    Tell(kMsgSetStance, std::uint32_t(kCrouched));
    StopInput();
    FollowSeat(point, heading);
}

void SimHuman::FollowSeat(const BFVector3& point, float heading)
{
    mSeat.mPoint = point;
    if (GetRoom()) {
        Tell(kMsgSetPosition, point, GetRoom()->GetID(), true);
    }
    SetBodyYaw(heading);
    MoveNodeTo(point);
}

void SimHuman::LeaveSeat(const BFVector3& position, bool turns, float heading)
{
    mSeat = {};
    Tell(kMsgSetStance, std::uint32_t(kStanding));
    RequestTeleport(position, turns, heading);
}
