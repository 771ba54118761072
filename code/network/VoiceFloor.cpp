#include "code/network/VoiceFloor.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/SlotMasks.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

constexpr std::size_t kForAll = OzeGameInfo::kFourthTeam; // a team that has no players

bool MaySpeak(std::uint8_t slot) // the dead must wait until the round ends
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsValidPlayerSlot(slot) && !(state.IsGameType7() && state.GetPlayer(slot).mDetails.mIsOut);
}

} // namespace

void VoiceFloor::RegisterHandlers()
{
    using V = VoiceFloor;
    static constexpr BFHandlerRow<V> kRows[] = {
        {kMsgRequestVoiceFloor, &V::HandleRequest},
        {kMsgVoiceData, &V::HandleSpeech, 1},          // before VoiceChat plays it
        {kMsgPlayerHumanOut, &V::HandlePlayerOut, -1}, // by then, MaySpeak refuses the player
        {kMsgSlotLeavesTeam, &V::HandlePlayerLeaves, 60},
        {kMsgGameStateChanged, &V::HandleStateChange},
    };
    ::RegisterHandlers(*this, kRows);
}

void VoiceFloor::Clear()
{
    mSpeakers.fill(kNoPlayerSlot);
}

std::size_t VoiceFloor::GetFloor(std::uint8_t slot) const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    const int team = game.GetTeamOfSlot(slot);
    const bool areTeamsApart = state.IsGameType7() && game.mGameType <= OzeGameInfo::kRetrieval;
    return areTeamsApart && team >= 0 ? std::size_t(team) : kForAll;
}

std::uint64_t VoiceFloor::GetAudience(std::size_t floor) const
{
    return floor == kForAll ? BFGameRulesMgr::Get()->GetMachineMask(kTalkTeam, BFGameRulesMgr::kMembers)
                            : GetSideMachineMask(floor);
}

void VoiceFloor::SetSpeaker(std::size_t floor, std::uint8_t slot)
{
    mSpeakers[floor] = slot;
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgSetSpeaker, slot);
    message->SetDestinationMask(GetAudience(floor));
    OzeMessageMgr::Get()->Post(*message);
}

void VoiceFloor::Free(std::uint8_t slot)
{
    for (std::size_t floor = 0; floor < mSpeakers.size(); ++floor) {
        if (slot != kNoPlayerSlot && mSpeakers[floor] == slot) {
            SetSpeaker(floor, kNoPlayerSlot);
        }
    }
}

void VoiceFloor::HandleRequest(const BFGameMessage& message)
{
    std::uint8_t slot = kNoPlayerSlot;
    bool isWanted = false;
    if (!IsAuthority(kTalkTeam) || !message.Read(slot, isWanted) || slot >= kPlayerSlotCount) {
        return;
    }
    const std::size_t floor = GetFloor(slot);
    if (!isWanted) {
        Free(slot);
    } else if (mSpeakers[floor] == kNoPlayerSlot && MaySpeak(slot)) {
        SetSpeaker(floor, slot);
    }
}

// Forwards speech to the audience, except for the speaker's machine and this one, which already have it.
void VoiceFloor::HandleSpeech(const BFGameMessage& message)
{
    std::uint8_t slot = kNoPlayerSlot;
    if (!IsAuthority(kTalkTeam) || !message.Get(0, slot) || slot >= kPlayerSlotCount) {
        return;
    }
    const std::size_t floor = GetFloor(slot);
    std::uint64_t others = GetAudience(floor);
    for (const std::uint8_t machine : {GetMachineOfSlot(slot), GetLocalMachine()}) {
        others &= ~(std::uint64_t(1) << machine);
    }
    if (mSpeakers[floor] != slot || others == 0) {
        return;
    }
    const BFRef<BFGameMessage> copy = BFGameMessage::Create(kMsgVoiceData);
    copy->CopyPayloads(message);
    copy->SetDeliveryKind(BFGameMessage::kVoice);
    copy->SetDestinationMask(others);
    OzeMessageMgr::Get()->Post(*copy);
}

void VoiceFloor::HandlePlayerOut(const BFGameMessage& message)
{
    if (std::int32_t human = -1; IsAuthority(kTalkTeam) && message.Read(human)) {
        Free(OzeStateMgr::Get()->FindPlayerSlot(human));
    }
}

void VoiceFloor::HandlePlayerLeaves(const BFGameMessage& message)
{
    if (std::uint8_t slot = kNoPlayerSlot; IsAuthority(kTalkTeam) && message.Get(0, slot)) {
        Free(slot);
    }
}

void VoiceFloor::HandleStateChange(const BFGameMessage&) // each state has its own audiences
{
    if (IsAuthority(kTalkTeam)) {
        Clear();
        SetSpeaker(kForAll, kNoPlayerSlot); // players who still hold the key ask again
    }
}
