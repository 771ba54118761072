// The table of players, and the messages that keep it and the game info the same on every machine.
#include "code/main/OzeStateMgr.h"

#include "code/main/OzeDataMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

constexpr std::uint8_t kPlayerTable = 2;

enum class Speaker { kAnyone, kOwner, kHost };

bool IsFromAuthority(const BFGameMessage& message, std::uint8_t team)
{
    return message.GetSource() == BFGameRulesMgr::Get()->GetAuthority(team);
}

// The host speaks for everybody, other machines only for their own players.
bool MaySpeak(const BFGameMessage& message, std::uint8_t slot, Speaker speaker)
{
    return speaker == Speaker::kAnyone || IsFromAuthority(message, kPlayerTable) ||
           (speaker == Speaker::kOwner && message.GetSource() == slot / 2);
}

void Refuse(const BFGameMessage& message)
{
    BFErrorRecord("OzeStateMgr::ProcessMessage")
        << "Refused message " << message.GetID() << " from machine " << int(message.GetSource()) << '\n';
}

bool ReadSlot(const BFGameMessage& message, Speaker speaker, std::uint8_t& slot)
{
    if (message.GetUChar(0, slot) && slot < OzePlayerInfo::kSlots && MaySpeak(message, slot, speaker)) {
        return true;
    }
    Refuse(message);
    return false;
}

// A slot and an object that belongs to its player.
template <class T> const T* ReadObject(const BFGameMessage& message, Speaker speaker, std::uint8_t& slot)
{
    if (!ReadSlot(message, speaker, slot)) {
        return nullptr;
    }
    const auto* object = dynamic_cast<const T*>(message.GetObject(1));
    if (!object) {
        Refuse(message);
    }
    return object;
}

template <class T> BFRef<T> Copy(const T& object) // what is sent must not change on its way
{
    const auto copy = BFRef<T>::Take(new T);
    *copy = object;
    return copy;
}

void SendToOthers(std::uint8_t team, BFGameMessage& message)
{
    message.SetDestinationTeamMask3(team);
    OzeMessageMgr::Get()->PostIfAuthority(team, message);
}

template <class T> void SendObject(std::uint16_t id, std::uint8_t slot, const T& object)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    message->AddUChar(slot);
    message->AddObject(Copy(object));
    SendToOthers(kPlayerTable, *message);
}

BFRef<BFGameMessage> MakeReadyMessage(std::uint8_t slot, bool ready)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgSetPlayerReady);
    message->AddUChar(slot);
    message->AddBool(ready);
    return message;
}

} // namespace

int OzeStateMgr::InitFinish()
{
    using S = OzeStateMgr;
    static constexpr BFHandlerRow<S> kRows[] = {
        {kMsgPlayerTakesObject, &S::HandleTakeObject},
        {kMsgSetSlotValue, &S::HandleSlotValue},
        {kMsgResetMission, &S::HandleResetMission},
        {kMsgRoundStarted, &S::HandleRoundStarted},
        {kMsgAlwaysRun, &S::HandleAlwaysRun},
        {kMsgSetStateVector, &S::HandleStateVector},
        {kMsgGameStateChanged, &S::HandleStateChange},
        {kMsgSetPlayerStatistic, &S::HandlePlayerStatistic},
        {kMsgSetPlayerName, &S::HandlePlayerNameUpdate},
        {kMsgPlayerDetails, &S::HandlePlayerDetails},
        {kMsgSubmitPlayerDetails, &S::HandleSubmitDetails},
        {kMsgPlayerLook, &S::HandlePlayerLook},
        {kMsgSubmitPlayerLook, &S::HandleSubmitLook},
        {kMsgPlayerLoadout, &S::HandlePlayerLoadout},
        {kMsgSubmitLoadout, &S::HandleSubmitLoadout},
        {kMsgSetPlayerReady, &S::HandlePlayerReady},
        {kMsgPlayerHumanOut, &S::HandlePlayerOut},
        {kMsgGameInfo, &S::HandleGameInfo},
        {kMsgSetRound, &S::HandleSetRound},
        {kMsgLockTeams, &S::HandleLockTeams},
        {kMsgAssignTeam, &S::HandleAssignTeam},
        {kMsgRequestTeam, &S::HandleRequestTeam},
    };
    return RegisterHandlers(*this, kRows);
}

void OzeStateMgr::ClearPlayerTable()
{
    std::ranges::for_each(mPlayers, &OzePlayerInfo::Reset);
}

bool OzeStateMgr::IsValidPlayerSlot(std::uint8_t slot) const
{
    return slot < mPlayers.size() && mPlayers[slot].mIsOccupied;
}

std::uint8_t OzeStateMgr::GetNextValidPlayerSlot(std::uint8_t start, bool forward, std::uint8_t skipped) const
{
    const std::uint64_t spectators = mGameInfo.mTeams[OzeGameInfo::kSpectators].slots;
    for (unsigned step = 1; step <= mPlayers.size(); ++step) {
        const auto slot = std::uint8_t((start + (forward ? step : mPlayers.size() - step)) % mPlayers.size());
        if (slot != skipped && mPlayers[slot].mIsOccupied && !mPlayers[slot].mDetails.mIsOut &&
            (spectators >> slot & 1) == 0) {
            return slot;
        }
    }
    return start;
}

std::int32_t OzeStateMgr::GetSlotObjectId(std::uint8_t slot) const
{
    return slot < mPlayers.size() ? mPlayers[slot].mObjectID : -1;
}

std::int32_t OzeStateMgr::GetLocalPlayerObjectID(std::uint8_t player) const
{
    return GetSlotObjectId(std::uint8_t(2 * GetLocalMachine() + player));
}

void OzeStateMgr::SendPlayerDetails(std::uint8_t slot)
{
    if (IsServer() && slot < mPlayers.size()) {
        SendObject(kMsgPlayerDetails, slot, mPlayers[slot].mDetails);
    }
}

void OzeStateMgr::SetReadyFlag(std::uint8_t slot, bool ready)
{
    if (slot < mPlayers.size()) {
        mPlayers[slot].mDetails.mIsReady = ready;
        PostMessageToTeamMask2(kPlayerTable, *MakeReadyMessage(slot, ready));
    }
}

void OzeStateMgr::BroadcastPlayerTable()
{
    if (!IsServer()) {
        return;
    }
    mGameInfo.mFlags[OzeGameInfo::kDataModified] = OzeDataMgr::IsDataModified();
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgGameInfo);
    message->AddObject(Copy(mGameInfo));
    SendToOthers(kWholeGameTeam, *message);
}

void OzeStateMgr::HandleTakeObject(const BFGameMessage& message)
{
    std::int32_t objectID = -1;
    std::uint8_t slot = 0;
    if (!message.GetInt(0, objectID) || !message.GetUChar(1, slot) || slot >= mPlayers.size()) {
        Refuse(message);
        return;
    }
    mPlayers[slot].mObjectID = objectID;
}

void OzeStateMgr::HandleSlotValue(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (ReadSlot(message, Speaker::kAnyone, slot) && !message.GetInt(1, mPlayers[slot].mLastValue)) {
        Refuse(message);
    }
}

void OzeStateMgr::HandleResetMission(const BFGameMessage&)
{
    for (OzePlayerInfo& player : mPlayers) {
        player.mDetails.mStatistics.Reset();
        player.mDetails.mIsOut = false;
        player.mObjectID = -1;
    }
    mLocalSlot = OzePlayerInfo::kNoSlot;
    mHasStateVector = false;
    if (!mKeep) {
        mMissionKind = 0;
        mIsRunToggled = false;
    }
}

void OzeStateMgr::HandleRoundStarted(const BFGameMessage&)
{
    mIsRoundStarting = false;
}

void OzeStateMgr::HandleAlwaysRun(const BFGameMessage& message)
{
    bool pressed = true;
    if (message.GetBool(1, pressed) && !pressed) {
        mIsRunToggled = !mIsRunToggled;
    }
}

void OzeStateMgr::HandleStateVector(const BFGameMessage& message)
{
    if (message.GetFloat3(0, mStateVector)) {
        mHasStateVector = true;
    } else {
        Refuse(message);
    }
}

void OzeStateMgr::HandleStateChange(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    message.GetUInt(0, state);
    if (HasGameType(state, 3)) {
        mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] = false;
    } else if (HasGameType(state, 4)) {
        for (OzePlayerInfo& player : mPlayers) {
            if (player.mIsOccupied) {
                player.mDetails.mIsReady = false;
            }
        }
    }
}

void OzeStateMgr::HandlePlayerStatistic(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::uint32_t counter = 0, value = 0;
    if (!ReadSlot(message, Speaker::kHost, slot)) {
        return;
    }
    auto& counters = mPlayers[slot].mDetails.mStatistics.mCounters;
    if (message.GetUInt(1, counter) && message.GetUInt(2, value) && counter < counters.size()) {
        counters[counter] = std::int32_t(value);
    } else {
        Refuse(message);
    }
}

void OzeStateMgr::HandlePlayerNameUpdate(const BFGameMessage& message)
{
    if (!IsFromAuthority(message, kPlayersTeam)) {
        BFErrorRecord("OzeStateMgr::HandlePlayerNameUpdate", 1212) << "Only server should send this\n";
        return;
    }
    std::int8_t machine = 0;
    BFString name;
    std::uint32_t slot = 0;
    if (!message.GetChar(0, machine) || !message.GetBFString(1, name) || !message.GetUInt(2, slot) ||
        slot >= mPlayers.size()) {
        Refuse(message);
        return;
    }
    if (machine == GetLocalMachine()) {
        mPlayers[slot].mDetails.mDisplayName = name;
        mPlayers[slot].mDetails.mName = name;
    }
    PostToLocalSlot(*BFGameMessage::Create(kMsgPlayerNameChanged));
}

void OzeStateMgr::HandlePlayerDetails(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (const auto* details = ReadObject<OzePlayerDetails>(message, Speaker::kHost, slot)) {
        mPlayers[slot].mDetails = *details;
    }
}

void OzeStateMgr::HandleSubmitDetails(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (!IsServer()) {
        return;
    }
    if (const auto* submitted = ReadObject<OzePlayerDetails>(message, Speaker::kOwner, slot)) {
        OzePlayerDetails& details = mPlayers[slot].mDetails;
        const std::int32_t teamOrdinal = details.mTeamOrdinal;
        details = *submitted;
        details.mTeamOrdinal = teamOrdinal;
        CheckLoadout(slot, details.mLoadout);
        MakeNameUnique(slot);
        SendPlayerDetails(slot);
    }
}

void OzeStateMgr::MakeNameUnique(std::uint8_t slot)
{
    OzePlayerDetails& details = mPlayers[slot].mDetails;
    const auto hasSameName = [&](const OzePlayerInfo& other) {
        return other.mIsOccupied && &other.mDetails != &details &&
               EqualsAnyCase(other.mDetails.mDisplayName, details.mDisplayName);
    };
    while (std::ranges::any_of(mPlayers, hasSameName)) {
        details.mDisplayName += std::to_string(slot);
        details.mName = details.mDisplayName;
    }
}

void OzeStateMgr::HandlePlayerLook(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (const auto* look = ReadObject<OzePlayerLook>(message, Speaker::kHost, slot)) {
        mPlayers[slot].mDetails.mLook = *look;
    }
}

void OzeStateMgr::HandleSubmitLook(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (const auto* look = ReadObject<OzePlayerLook>(message, Speaker::kOwner, slot)) {
        mPlayers[slot].mDetails.mLook = *look;
        SendObject(kMsgPlayerLook, slot, *look);
    }
}

void OzeStateMgr::HandlePlayerLoadout(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (const auto* loadout = ReadObject<Loadout>(message, Speaker::kHost, slot)) {
        mPlayers[slot].mDetails.mLoadout = *loadout;
    }
}

void OzeStateMgr::HandleSubmitLoadout(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (const auto* loadout = ReadObject<Loadout>(message, Speaker::kOwner, slot)) {
        Loadout& accepted = mPlayers[slot].mDetails.mLoadout;
        accepted = *loadout;
        CheckLoadout(slot, accepted);
        SendObject(kMsgPlayerLoadout, slot, accepted);
    }
}

void OzeStateMgr::HandlePlayerReady(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    bool ready = false;
    if (!ReadSlot(message, Speaker::kAnyone, slot)) {
        return;
    }
    if (!message.GetBool(1, ready)) {
        Refuse(message);
        return;
    }
    if (!MaySpeak(message, slot, Speaker::kOwner)) {
        return; // after a change of team every machine says so; the owner's word is enough
    }
    mPlayers[slot].mDetails.mIsReady = ready;
    SendToOthers(kPlayerTable, *MakeReadyMessage(slot, ready));
}

void OzeStateMgr::HandlePlayerOut(const BFGameMessage& message)
{
    std::int32_t objectID = -1;
    message.GetInt(0, objectID);
    const std::uint8_t slot = objectID < 0 ? OzePlayerInfo::kNoSlot : FindPlayerSlot(objectID);
    if (slot < mPlayers.size()) {
        mPlayers[slot].mDetails.mIsOut = true;
    }
}

void OzeStateMgr::HandleGameInfo(const BFGameMessage& message)
{
    if (IsServer()) {
        return;
    }
    const auto* info = dynamic_cast<const OzeGameInfo*>(message.GetObject(0));
    if (info && IsFromAuthority(message, kWholeGameTeam)) {
        mGameInfo = *info;
    } else {
        Refuse(message);
    }
}

void OzeStateMgr::HandleSetRound(const BFGameMessage& message)
{
    std::uint8_t round = 0;
    if (message.GetUChar(0, round) && IsFromAuthority(message, kPlayersTeam)) {
        mGameInfo.SetCurrentRound(round);
    } else {
        Refuse(message);
    }
}

void OzeStateMgr::HandleLockTeams(const BFGameMessage&)
{
    mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] = true;
}
