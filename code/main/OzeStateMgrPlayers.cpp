// The table of players, and the messages that keep it and the game info the same on every machine.
#include "code/main/OzeStateMgr.h"

#include "code/data/CharacterGameSetFile.h"
#include "code/data/CharacterModelSetFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/PlayerMessages.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/PlayerName.h"

#include <algorithm>

namespace {

// Replaces a look that doesn't exist. Its player would have no body, and their side could not be beaten.
void CheckLook(OzePlayerLook& look, int team)
{
    const OzeDataMgr* const data = OzeDataMgr::Get();
    if (!data) {
        return;
    }
    const bool isKnown = look.mIsCustom
                             ? look.mModelSet == "r_custom" || look.mModelSet == "e_custom"
                             : data->FindDataFile<CharacterModelSetFile>(look.mModelSet) != nullptr;
    if (!isKnown || !data->FindDataFile<CharacterGameSetFile>(look.mGameSet)) {
        look.Reset(); // players without a side get Corvale's look
        look.mModelSet = OzePlayerLook::GetStockModel(team != OzeGameInfo::kMercenaries, 0);
    }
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
        {kMsgSetMissionName, &S::HandleSetRound},
        {kMsgLockTeams, &S::HandleLockTeams},
        {kMsgAssignTeam, &S::HandleAssignTeam},
        {kMsgRequestTeam, &S::HandleRequestTeam},
    };
    RegisterSaves();
    RegisterAwards();
    return RegisterHandlers(*this, kRows);
}

void OzeStateMgr::ClearPlayerTable()
{
    std::ranges::for_each(mPlayers, &OzePlayerInfo::Reset);
    ResetAwards();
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
    return GetSlotObjectId(GetOwnSlot(player));
}

void OzeStateMgr::SendPlayerDetails(std::uint8_t slot)
{
    if (IsServer() && slot < mPlayers.size()) {
        SendMessageToTeamMask3(kPlayerTableTeam, kMsgPlayerDetails, slot, Copy(mPlayers[slot].mDetails));
    }
}

void OzeStateMgr::SetReadyFlag(std::uint8_t slot, bool ready)
{
    if (slot < mPlayers.size()) {
        mPlayers[slot].mDetails.mIsReady = ready;
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgSetPlayerReady, slot, ready);
    }
}

void OzeStateMgr::BroadcastPlayerTable()
{
    if (!IsServer()) {
        return;
    }
    mGameInfo.mFlags[OzeGameInfo::kDataModified] = OzeDataMgr::IsDataModified();
    SendMessageToTeamMask3(kWholeGameTeam, kMsgGameInfo, Copy(mGameInfo));
}

void OzeStateMgr::HandleTakeObject(const BFGameMessage& message)
{
    std::int32_t objectID = -1;
    std::uint8_t slot = 0;
    if (!message.Read(objectID, slot)) {
        return;
    }
    if (slot < mPlayers.size()) {
        mPlayers[slot].mObjectID = objectID;
    } else {
        message.Refuse();
    }
}

void OzeStateMgr::HandleSlotValue(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::int32_t value = 0;
    if (ReadForSlot(message, Speaker::kAnyone, slot, value)) {
        mPlayers[slot].mLastValue = value;
    }
}

void OzeStateMgr::HandleResetMission(const BFGameMessage&)
{
    mGameInfo.mGameTime = mSinceGameTime = 0; // otherwise a new round would end at once
    mGameInfo.ClearTeamScores();
    for (OzePlayerInfo& player : mPlayers) {
        if (!mIsTransition) { // statistics cover all maps of a mission, even for the dead
            player.mDetails.mStatistics.Reset();
        }
        player.mDetails.mIsOut = false;
        player.mObjectID = -1;
    }
    mLocalSlot = kNoPlayerSlot;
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
    if (message.Get(1, pressed) && !pressed) {
        mIsRunToggled = !mIsRunToggled;
    }
}

void OzeStateMgr::HandleStateVector(const BFGameMessage& message)
{
    if (message.Read(mStateVector)) {
        mHasStateVector = true;
    }
}

void OzeStateMgr::HandleStateChange(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    if (!message.Read(state)) {
        return;
    }
    if (HasGameType(state, kTypeFrontEnd)) {
        mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] = false;
    } else if (HasGameType(state, kTypeLoading) && GetGameMode(state) == kAlone) {
        mGameInfo.Reset(); // forgets the rules of the last match
    } else if (HasGameType(state, kTypeSynchronizing)) {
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
    if (!ReadForSlot(message, Speaker::kHost, slot, counter, value)) {
        return;
    }
    auto& counters = mPlayers[slot].mDetails.mStatistics.mCounters;
    if (counter < counters.size()) {
        counters[counter] = std::int32_t(value);
    } else {
        message.Refuse();
    }
}

void OzeStateMgr::HandlePlayerNameUpdate(const BFGameMessage& message)
{
    if (!message.IsFromAuthority(kPlayersTeam)) {
        BFErrorRecord("OzeStateMgr::HandlePlayerNameUpdate", 1212) << "Only server should send this\n";
        return;
    }
    std::int8_t machine = 0;
    BFString name;
    std::uint32_t slot = 0;
    if (!message.Read(machine, name, slot)) {
        return;
    }
    if (slot >= mPlayers.size()) {
        message.Refuse();
        return;
    }
    if (machine == GetLocalMachine()) {
        mPlayers[slot].mDetails.mDisplayName = name;
        mPlayers[slot].mDetails.mName = name;
    }
    PostToLocalSlot(kMsgPlayerNameChanged);
}

void OzeStateMgr::HandlePlayerDetails(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (BFRef<OzePlayerDetails> details; ReadForSlot(message, Speaker::kHost, slot, details)) {
        mPlayers[slot].mDetails = *details;
    }
}

void OzeStateMgr::HandleSubmitDetails(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    BFRef<OzePlayerDetails> submitted;
    if (!IsServer() || !ReadForSlot(message, Speaker::kOwner, slot, submitted)) {
        return;
    }
    if (!LimitPlayerName(submitted->mName) || !LimitPlayerName(submitted->mDisplayName)) {
        message.Refuse();
        return;
    }
    OzePlayerDetails& details = mPlayers[slot].mDetails;
    submitted->mTeamOrdinal = details.mTeamOrdinal; // only the host sets these three
    submitted->mStatistics.Assign(details.mStatistics);
    submitted->mIsOut = details.mIsOut;
    submitted->mIsReady = details.mIsReady; // may be outdated; changes have a message of their own
    details = *submitted;
    CheckLoadout(slot, details.mLoadout);
    CheckLook(details.mLook, mGameInfo.GetTeamOfSlot(slot));
    MakeNameUnique(slot);
    SendPlayerDetails(slot);
}

// Lists show one of the player's names, chat the other. Neither may look like another player's.
void OzeStateMgr::MakeNameUnique(std::uint8_t slot)
{
    OzePlayerDetails& details = mPlayers[slot].mDetails;
    if (LooksLikeName(details.mDisplayName, "")) {
        details.mDisplayName =
            LooksLikeName(details.mName, "") ? BFMultiplayerOptions().mPlayerName : details.mName;
    }
    if (LooksLikeName(details.mName, "")) {
        details.mName = details.mDisplayName;
    }
    const auto isTaken = [&](const OzePlayerInfo& other) {
        const auto isHis = [&other](const BFString& name) {
            return LooksLikeName(name, other.mDetails.mDisplayName) ||
                   LooksLikeName(name, other.mDetails.mName);
        };
        return other.mIsOccupied && &other.mDetails != &details &&
               (isHis(details.mDisplayName) || isHis(details.mName));
    };
    while (std::ranges::any_of(mPlayers, isTaken)) {
        details.mDisplayName += std::to_string(slot);
        details.mName = details.mDisplayName;
    }
}

void OzeStateMgr::HandlePlayerLook(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (BFRef<OzePlayerLook> look; ReadForSlot(message, Speaker::kHost, slot, look)) {
        mPlayers[slot].mDetails.mLook = *look;
    }
}

void OzeStateMgr::HandleSubmitLook(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (BFRef<OzePlayerLook> look; ReadForSlot(message, Speaker::kOwner, slot, look)) {
        CheckLook(*look, mGameInfo.GetTeamOfSlot(slot));
        mPlayers[slot].mDetails.mLook = *look;
        SendMessageToTeamMask3(kPlayerTableTeam, kMsgPlayerLook, slot, Copy(*look));
    }
}

void OzeStateMgr::HandlePlayerLoadout(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (BFRef<Loadout> loadout; ReadForSlot(message, Speaker::kHost, slot, loadout)) {
        mPlayers[slot].mDetails.mLoadout = *loadout;
    }
}

void OzeStateMgr::HandleSubmitLoadout(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    if (BFRef<Loadout> loadout; ReadForSlot(message, Speaker::kOwner, slot, loadout)) {
        Loadout& accepted = mPlayers[slot].mDetails.mLoadout;
        accepted = *loadout;
        CheckLoadout(slot, accepted);
        SendMessageToTeamMask3(kPlayerTableTeam, kMsgPlayerLoadout, slot, Copy(accepted));
    }
}

void OzeStateMgr::HandlePlayerReady(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    bool ready = false;
    if (!ReadForSlot(message, Speaker::kAnyone, slot, ready) || !MaySpeak(message, slot, Speaker::kOwner)) {
        return; // every machine sends this after a change of team; the owner's message is enough
    }
    if (!IsGameType3()) {
        return; // too late for this round, and must not count for the next one
    }
    mPlayers[slot].mDetails.mIsReady = ready;
    SendMessageToTeamMask3(kPlayerTableTeam, kMsgSetPlayerReady, slot, ready);
}

void OzeStateMgr::HandlePlayerOut(const BFGameMessage& message)
{
    std::int32_t objectID = -1;
    if (!message.Read(objectID) || objectID < 0) {
        return;
    }
    if (const std::uint8_t slot = FindPlayerSlot(objectID); slot < mPlayers.size()) {
        mPlayers[slot].mDetails.mIsOut = true;
    }
}

void OzeStateMgr::HandleGameInfo(const BFGameMessage& message)
{
    BFRef<OzeGameInfo> info;
    if (IsServer() || !message.Read(info)) {
        return;
    }
    if (message.IsFromAuthority(kWholeGameTeam)) {
        info->mCurrentMap = mGameInfo.mCurrentMap; // sent separately
        mGameInfo = *info;
    } else {
        message.Refuse();
    }
}

// Sets the next round, or its mission if the host has chosen one.
void OzeStateMgr::HandleSetRound(const BFGameMessage& message)
{
    const bool isMission = message.GetID() == kMsgSetMissionName;
    std::uint8_t round = 0;
    BFString mission;
    if (!(isMission ? message.Read(mission) : message.Read(round))) {
        return;
    }
    if (!message.IsFromAuthority(kPlayersTeam)) {
        message.Refuse();
    } else if (isMission) {
        mGameInfo.mCurrentMap = mission;
    } else {
        mGameInfo.SetCurrentRound(round);
    }
}

void OzeStateMgr::HandleLockTeams(const BFGameMessage&)
{
    mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] = true;
}
