// Handles orders that arrive as messages, most of them from the player to the squad.
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

namespace {

OzeSimController* FindAimedObject(const SimHuman& human)
{
    constexpr float kRange = 100;
    BFRayCastResult hit;
    BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit, kRange, &human,
                               kAimRay);
    return dynamic_cast<OzeSimController*>(hit.mOwner);
}

bool IsPoint(const BFVector3& point)
{
    return std::isfinite(point.x) && std::isfinite(point.y) && std::isfinite(point.z);
}

// The player whose position and view an order refers to: named in the message, else the team's first one.
const SimHuman& GetSpeaker(const FireTeamAI& team, const BFGameMessage& message, std::size_t index)
{
    std::int32_t id = -1;
    const SimHuman* const speaker = message.Get(index, id) ? BFGameObjectMgr::Find<SimHuman>(id) : nullptr;
    return speaker ? *speaker : *team.GetFirstPlayerMember()->mSimHuman;
}

void Answer(VoiceCue cue)
{
    PostToLocalSlot(kMsgTeamVoiceCue, BFGameStateMgr::Get()->GetLocalPlayerObjectID(), cue);
}

} // namespace

int OzeAIMgr::InitHandlers()
{
    using M = OzeAIMgr;
    static constexpr BFHandlerRow<OzeAIMgr> kRows[] = {
        {kMsgSetPrimaryOrderMode, &M::HandleOrderMode},
        {kMsgSetSecondaryOrderMode, &M::HandleOrderMode},
        {kMsgOrderHoldDirection, &M::HandleHoldDirection},
        {kMsgGoCode, &M::HandleGoCode},
        {kMsgOrderClearRoom, &M::HandleDoorOrder},
        {kMsgOrderClearRoomSearch, &M::HandleDoorOrder},
        {kMsgOrderClearRoomFlash, &M::HandleDoorOrder},
        {kMsgOrderClearRoomFrag, &M::HandleDoorOrder},
        {kMsgOrderMoveTo, &M::HandlePointOrder},
        {kMsgOrderSuppress, &M::HandlePointOrder},
        {kMsgOrderGrenade, &M::HandleGrenadeOrder},
        {kMsgOrderEntryPoint, &M::HandleMemberOrder},
        {kMsgOrderMemberOpenDoor, &M::HandleMemberOrder},
        {kMsgOrderMemberUseDoor, &M::HandleMemberOrder},
        {kMsgOrderUseObject, &M::HandleMemberOrder},
        {kMsgOrderTakeCover, &M::HandleTakeCover},
        {kMsgFireRequest, &M::HandleItemUse},
        {kMsgRequestHostageHold, &M::HandleHostageHold},
    };
    return RegisterHandlers(*this, kRows);
}

FireTeamAI* OzeAIMgr::GetLocalFireTeam() const
{
    const HumanAI* const agent = FindAgent(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
    return agent ? agent->mFireTeam : nullptr;
}

FireTeamAI* OzeAIMgr::GetOrderedTeam() const
{
    FireTeamAI* const team = GetLocalFireTeam();
    const bool isThere = team && team->CountActiveMembers() > 1 && team->GetFirstPlayerMember();
    return isThere && !RefusesOrders(*team) ? team : nullptr;
}

void OzeAIMgr::CancelLocalTeamOrders()
{
    if (FireTeamAI* const team = GetLocalFireTeam()) {
        team->CancelOrders();
    }
}

void OzeAIMgr::HandleOrderMode(const BFGameMessage& message)
{
    std::uint32_t company = 0, platoon = 0, index = 0;
    std::int32_t mode = 0;
    FireTeamAI* const team =
        message.Read(company, platoon, index, mode) ? GetFireTeamAI(company, platoon, index) : nullptr;
    if (!team || mode < FireTeamAI::kHold || mode > FireTeamAI::kCarryOn) {
        return;
    }
    if (message.GetID() == kMsgSetPrimaryOrderMode) {
        team->SetPrimaryOrderMode(mode, 0.2f, true);
    } else {
        team->SetSecondaryOrderMode(mode, 1);
    }
}

void OzeAIMgr::HandleHoldDirection(const BFGameMessage& message)
{
    constexpr float kHalfAngle = kBFPi / 6;
    std::uint32_t company = 0, platoon = 0, index = 0;
    float angle = 0;
    FireTeamAI* const team =
        message.Read(company, platoon, index, angle) ? GetFireTeamAI(company, platoon, index) : nullptr;
    if (team && std::isfinite(angle)) {
        team->OrderHoldDirection(DirectionFromAngles(angle), kHalfAngle);
    }
}

// The order is given when the key is released.
void OzeAIMgr::HandleGoCode(const BFGameMessage& message)
{
    bool isPressed = true;
    FireTeamAI* const team = GetLocalFireTeam();
    if (!mOrderFlag || !message.Get(1, isPressed) || isPressed || !team) {
        return;
    }
    if (team->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        const auto* const order = static_cast<const ClearRoomBehavior*>(team->mBehaviors.GetCurrent());
        if (order->GetGrenadeKind() != ClearRoomBehavior::kSearch) {
            Answer(kCueGo);
        }
    }
    team->mProceedSignal = true;
}

void OzeAIMgr::HandleDoorOrder(const BFGameMessage& message)
{
    FireTeamAI* const team = GetOrderedTeam();
    std::int32_t method = 0;
    if (!team || !message.Read(method) || method < 0 || method > 3) {
        return;
    }
    const Behavior* const current = team->mBehaviors.GetCurrent();
    if (current && current->GetType() == ClearRoomBehavior::kType &&
        static_cast<const ClearRoomBehavior*>(current)->GetPhase() == ClearRoomBehavior::kOpening) {
        return;
    }
    mOrderFlag = false;
    CancelLocalTeamOrders();
    const std::int32_t grenade = message.GetID() == kMsgOrderClearRoom         ? ClearRoomBehavior::kNoGrenade
                                 : message.GetID() == kMsgOrderClearRoomSearch ? ClearRoomBehavior::kSearch
                                 : message.GetID() == kMsgOrderClearRoomFlash  ? ClearRoomBehavior::kFlash
                                                                               : ClearRoomBehavior::kFrag;
    team->OrderDoor(GetSpeaker(*team, message, 1), method, grenade);
    mCurrentOrder = kDoorOrder;
    mDoorOrderIssued = true;
}

void OzeAIMgr::HandlePointOrder(const BFGameMessage& message)
{
    FireTeamAI* const team = GetOrderedTeam();
    BFVector3 point;
    if (!message.Read(point) || !IsPoint(point) || !team) {
        return;
    }
    mOrderFlag = false;
    if (message.GetID() == kMsgOrderMoveTo) {
        Answer(kCueMoving);
        team->OrderMoveTo(point);
    } else {
        Answer(kCueAcknowledged);
        team->OrderSuppressAt(point);
    }
}

void OzeAIMgr::HandleGrenadeOrder(const BFGameMessage& message)
{
    FireTeamAI* const team = GetOrderedTeam();
    BFVector3 point;
    std::uint8_t kind = 0;
    if (message.Read(point, kind) && IsPoint(point) && team) {
        mOrderFlag = false;
        team->OrderGrenadeAt(GetSpeaker(*team, message, 2), point, kind);
    }
}

void OzeAIMgr::HandleMemberOrder(const BFGameMessage& message)
{
    using Order = SquadMemberOrderBehavior;
    FireTeamAI* const team = GetOrderedTeam();
    if (!team) {
        return;
    }
    std::uint32_t zone = 0, index = 0;
    std::int32_t object = -1;
    if (message.GetID() == kMsgOrderEntryPoint) {
        if (message.Read(zone, index)) {
            Answer(kCueMoving);
            team->OrderSquadMember(Order::kEntryPoint, zone, index);
        }
    } else if (message.GetID() == kMsgOrderUseObject) {
        if (message.Read(object)) {
            team->PushTargetBehavior(object);
        }
    } else if (const OzeSimController* const aimed = FindAimedObject(GetSpeaker(*team, message, 0))) {
        team->OrderSquadMember(message.GetID() == kMsgOrderMemberOpenDoor ? Order::kOpenDoor
                                                                          : Order::kUseDoor,
                               std::uint32_t(aimed->GetObjectID()));
    }
}

void OzeAIMgr::HandleTakeCover(const BFGameMessage& message)
{
    FireTeamAI* const team = GetOrderedTeam();
    void* ladder = nullptr;
    if (message.Read(ladder) && ladder && team) { // null from another machine
        Answer(team->OrderTakeCover(*static_cast<const BFSimLadder*>(ladder)) ? kCueLadder : kCueNegative);
    }
}

// A team notices when one of its members fires.
void OzeAIMgr::HandleItemUse(const BFGameMessage& message)
{
    std::int32_t shooter = -1;
    HumanAI* const agent = message.Get(0, shooter) ? FindAgent(shooter) : nullptr;
    if (agent && agent->mFireTeam) {
        agent->mFireTeam->OnMemberUsedItem(*agent);
    }
}

// Squad members and hostages

// Only Brevan disarms bombs.
HumanAI* OzeAIMgr::FindLocalSquadMember(std::int32_t kind) const
{
    const FireTeamAI* const team = GetLocalFireTeam();
    for (const BFRef<HumanAI>& member : team ? team->GetMembers() : std::vector<BFRef<HumanAI>>()) {
        if (member->IsAlive() && !member->IsPlayer() &&
            (kind != SimManipulatableObject::kObjectiveBomb ||
             member->mSimHuman->GetDisplayName() == "BREVAN")) {
            return member.Get();
        }
    }
    return nullptr;
}

bool OzeAIMgr::HasLocalSquadMember(std::int32_t kind) const
{
    return !BFGameStateMgr::Get()->IsMultiplayerOrMode5() && FindLocalSquadMember(kind);
}

// Hostages who follow this player's squad stop and wait, or come along again.
void OzeAIMgr::HandleHostageHold(const BFGameMessage& message)
{
    std::uint8_t slot = kNoPlayerSlot;
    if (!CanLeadHostages() || !message.Read(slot) || slot >= kPlayerSlotCount) {
        return;
    }
    const HumanAI* const player = FindAgent(OzeStateMgr::Get()->GetSlotObjectId(slot));
    const FireTeamAI* const first =
        player && player->mFireTeam ? player->mFireTeam->GetAttachedFireTeam() : nullptr;
    if (!first) {
        return;
    }
    const bool waits = !IsHolding(*first);
    for (const HumanAI* const hostage : player->mFireTeam->GetAttachedAgents()) {
        if (hostage->mFireTeam && IsHolding(*hostage->mFireTeam) != waits) {
            SetHolding(*hostage->mFireTeam, waits);
        }
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgHostageHoldState, slot, !waits);
}
