#include "code/main/VoiceOrders.h"

#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <iterator>

namespace {

constexpr float kWorstScore = -1; // lower scores count as not understood

// The numbers of phrases in the vocabulary. Lower ones are orders to clear a room, in kDoorOrders.
enum Order {
    kUseDoor = 15,
    kCoverLadder,
    kUseDevice,
    kUseExplosive,
    kUseComputer,
    kFreeHostage = 22,
    kUseSwitch,
    kStackUp,
    kHold,
    kFollow,
    kAssault,
    kRecon,
    kGo,
    kMoveThere,
    kSuppress,
    kThrowFlash,
    kThrowFrag,
    kThrowSmoke,
    kThrowPhosphorus,
};

struct Need {
    std::uint32_t option = 0;             // a constant of SquadLeader
    VoiceCue refusal = kCueNotUnderstood; // the squad's answer if it can't
};
constexpr Need kOpeningNeeds[] = {
    {}, // the door is opened by hand
    {SquadLeader::kBreachingCharge, kCueNoBreachingCharge},
    {SquadLeader::kShotgun, kCueNoShotgun},
    {SquadLeader::kRam, kCueNoRam},
};

struct Clearing {
    std::uint16_t message;
    Need need;
};
constexpr Clearing kFrag = {kMsgOrderClearRoomFrag, {SquadLeader::kFrag, kCueNoFrag}};
constexpr Clearing kFlash = {kMsgOrderClearRoomFlash, {SquadLeader::kFlash, kCueNoFlash}};
constexpr Clearing kClear = {kMsgOrderClearRoom, {}};
constexpr Clearing kSearch = {kMsgOrderClearRoomSearch, {}};

struct DoorOrder { // the first one is order 1
    const Clearing& clearing;
    int opening; // index in kOpeningNeeds
};
constexpr DoorOrder kDoorOrders[] = {
    {kFrag, 0},  {kFlash, 0}, {kClear, 0},  {kSearch, 0}, {kClear, 1}, {kSearch, 1}, {kFrag, 2},
    {kFlash, 2}, {kClear, 2}, {kSearch, 2}, {kFrag, 3},   {kFlash, 3}, {kClear, 3},  {kSearch, 3},
};
static_assert(std::size(kDoorOrders) + 1 == kUseDoor);

constexpr std::uint8_t kGrenadeKinds[] = {3, 2, 8, 5}; // kinds for kThrowFlash and the orders after it

bool IsForTarget(int order, SquadLeader::TargetKind target)
{
    constexpr Order kOnlyOrders[] = {kCoverLadder, kUseDevice, kUseExplosive, // for kLadder and later targets
                                     kUseComputer, kUseSwitch, kFreeHostage};
    if (target < SquadLeader::kDoor) {
        return order >= kStackUp;
    }
    if (target == SquadLeader::kDoor) {
        return order <= kUseDoor || order == kGo;
    }
    return order == kOnlyOrders[target - SquadLeader::kLadder];
}

bool MakesSense(int order, const SquadLeader& speaker, const SquadLeader::Situation& situation)
{
    if (!situation.obeys || !IsForTarget(order, situation.targetKind) ||
        order == (situation.awaitsGoCode ? kUseDoor : kGo)) {
        return false;
    }
    if (order <= kUseDoor) {
        return (situation.doorOptions & SquadLeader::kNoEntry) == 0;
    }
    if (order >= kThrowFlash) {
        return order <= kThrowPhosphorus && !situation.seesFriend &&
               speaker.CanThrow(kGrenadeKinds[order - kThrowFlash]);
    }
    return true;
}

void Answer(std::int32_t speakerID, VoiceCue cue)
{
    PostToLocalSlot(kMsgTeamVoiceCue, speakerID, cue);
}

void ClearRoom(const DoorOrder& order, std::uint32_t options, std::int32_t speakerID)
{
    for (const Need& need : {kOpeningNeeds[order.opening], order.clearing.need}) {
        if ((options & need.option) != need.option) {
            Answer(speakerID, need.refusal);
            return;
        }
    }
    PostMessageToTeamMask0(kPlayersTeam, order.clearing.message, order.opening);
}

BFRef<BFGameMessage> MakeOrder(int order, const SquadLeader& speaker, const SquadLeader::Situation& situation)
{
    switch (order) {
    case kUseDoor:
        return BFGameMessage::Create(kMsgOrderMemberUseDoor);
    case kCoverLadder:
        return BFGameMessage::Create(kMsgOrderTakeCover, situation.target);
    case kStackUp: {
        std::uint32_t zoneID = 0, pointIndex = 0;
        if (!speaker.FindEntryPoint(zoneID, pointIndex)) {
            return {};
        }
        return BFGameMessage::Create(kMsgOrderEntryPoint, zoneID, pointIndex);
    }
    case kMoveThere:
        return BFGameMessage::Create(kMsgOrderMoveTo, situation.position);
    case kSuppress:
        return BFGameMessage::Create(kMsgOrderSuppress, situation.position);
    case kThrowFlash:
    case kThrowFrag:
    case kThrowSmoke:
    case kThrowPhosphorus:
        return BFGameMessage::Create(kMsgOrderGrenade, situation.position,
                                     kGrenadeKinds[order - kThrowFlash]);
    default:
        return BFGameMessage::Create(kMsgOrderUseObject, situation.targetID);
    }
}

} // namespace

void GiveSpokenOrder(SquadLeader& speaker, std::int32_t speakerID, const SpeechRecognizer::Result& spoken)
{
    const SquadLeader::Situation situation = speaker.GetSituation();
    const int order = spoken.phrase;
    if (spoken.score < kWorstScore || order <= 0 || !MakesSense(order, speaker, situation)) {
        Answer(speakerID, kCueNotUnderstood);
    } else if (order < kUseDoor) {
        ClearRoom(kDoorOrders[order - 1], situation.doorOptions, speakerID);
    } else if (order == kHold || order == kFollow) {
        speaker.SetPrimaryOrderMode(order == kFollow);
    } else if (order == kAssault || order == kRecon) {
        speaker.SetSecondaryOrderMode(order == kAssault);
    } else if (order == kGo) {
        PostToLocalSlot(kMsgGoCode, speakerID, false); // as when its key is released
    } else if (const BFRef<BFGameMessage> message = MakeOrder(order, speaker, situation)) {
        PostMessageToTeamMask0(kPlayersTeam, *message);
    }
}
