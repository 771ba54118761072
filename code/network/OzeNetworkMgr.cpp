#include "code/network/OzeNetworkMgr.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/PlayerMessages.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFGEClientSet.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

enum Screen : std::uint16_t { kStartScreen = 22, kOnlineScreen, kLanScreen };

constexpr std::uint32_t kTextInChatLine = 0xFFFFFFFF; // replaces the id of a localised text

} // namespace

int OzeNetworkMgr::InitFinish()
{
    using N = OzeNetworkMgr;
    static constexpr BFHandlerRow<N> kRows[] = {
        {kMsgSlotJoinsTeam, &N::HandleSlotJoins},
        {kMsgSlotLeavesTeam, &N::HandleSlotLeaves, 50},
        {kMsgPasswordReply, &N::HandlePasswordReply},
        {kMsgKickMachine, &N::HandleKickPlayer},
        {kMsgChatLine, &N::HandleChatLine},
        {kMsgSendChatLine, &N::HandleReadyRoomLine},
        {kMsgGameStateChanged, &N::HandleGameStateChanged},
        {kMsgNetworkStarted, &N::HandleNetworkStarted},
        {kMsgStartLobbyClient, &N::HandleStartLobbyClient},
    };
    mVoiceFloor.RegisterHandlers();
    mVoiceChat.RegisterHandlers();
    return RegisterHandlers(*this, kRows);
}

const BFGameInfo* OzeNetworkMgr::GetGameInfo() const
{
    return &OzeStateMgr::Get()->GetGameInfo();
}

std::uint16_t OzeNetworkMgr::GetReturnScreen() const
{
    return !GetNetworkInfo() ? kStartScreen : mIsLanGame ? kLanScreen : kOnlineScreen;
}

void OzeNetworkMgr::StartNetwork(bool online, const BFString& localAddress, std::uint16_t port)
{
    mLobby.Close(); // the lobby client uses the old transport's port
    mIsLanGame = !online;
    BFNetworkMgr::StartNetwork(online, localAddress, port);
}

void OzeNetworkMgr::FollowAddress()
{
    const BFWinKTPNetworkInfo* const network = GetNetworkInfo();
    if (mIsLanGame && network && network->HasMoved()) {
        StartNetwork(false, {}, network->GetFirstPort());
    }
}

void OzeNetworkMgr::StopNetwork()
{
    mLobby.Close();
    mIsLanGame = true;
    BFNetworkMgr::StopNetwork();
}

void OzeNetworkMgr::Update()
{
    constexpr int kPumpTime = 1; // in ms, twice a frame
    mLobby.Update(kPumpTime);
    if (mServer) {
        mServer->Update();
    }
    BFNetworkMgr::Update();
}

void OzeNetworkMgr::BeginServer()
{
    mServer = std::make_unique<DedicatedServer>();
    mServer->Begin();
}

void OzeNetworkMgr::HandleGameStateChanged(const BFGameMessage& message)
{
    std::uint32_t state = 0, old = 0;
    if (!message.Read(state, old)) {
        return;
    }
    if (BFGameStateMgr::GetGameMode(state) != BFGameStateMgr::GetGameMode(old)) { // joined or left a game
        mVoiceFloor.Clear();
        mVoiceChat.Stop();
    }
    if (BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kHost)) { // makes the game visible to others
        BFGameInfoMgr::Get()->StartAdvertising(mIsLanGame);
    }
}

void OzeNetworkMgr::HandleNetworkStarted(const BFGameMessage& message)
{
    if (bool isStarted = false; message.Read(isStarted) && isStarted && !mIsLanGame) {
        PostToLocalSlot(kMsgStartLobbyClient, false, true, std::int32_t(0));
    }
}

void OzeNetworkMgr::HandleStartLobbyClient(const BFGameMessage& message)
{
    if (bool isWanted = false; message.Get(1, isWanted) && isWanted) {
        mLobby.Open();
    }
}

void OzeNetworkMgr::SubmitPlayerStats(std::uint8_t slot)
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SendPlayerDetails(slot);
    if (OzeLobbyClient* lobby = mLobby.GetClient(); lobby && lobby->IsHosting()) {
        lobby->SubmitPlayerStats(slot, state.GetGameInfo(), 0);
    }
}

bool OzeNetworkMgr::ShouldJournal(const BFGameMessage& message) const
{
    const std::uint16_t id = message.GetID();
    const bool isOfTable = id == kMsgGameInfo || (id >= kMsgDataFileBatch && id <= kMsgUnjournaled2468) ||
                           id == kMsgUnjournaled2470 ||
                           (id >= kMsgUnjournaled2472 && id <= kMsgModListEntry) || id == kMsgRequestLaunch ||
                           id == kMsgRequestPlaceItem;
    return !isOfTable && BFNetworkMgr::ShouldJournal(message);
}

BFNamedRecord OzeNetworkMgr::GetUser() const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    BFNamedRecord user;
    const OzeLobbyClient* const lobby = mLobby.GetClient();
    user.mName = lobby && lobby->IsSignedIn() ? BFString(lobby->GetUserName())
                                              : state.GetOptions()->mMultiplayer.mPlayerName;
    user.mHasSecondPlayer = state.TestFlags(BFGameStateMgr::kSplitScreen);
    return user;
}

bool OzeNetworkMgr::IsAddressAllowed(const BFAddress& address) const
{
    return mIsLanGame || mLobby.IsAddressAllowed(address);
}

bool OzeNetworkMgr::HasRoomFor(int players) const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.CountPlayers() + std::size_t(players) <= state.GetGameInfo().mMaxPlayers;
}

// On a LAN, the options' password also protects a game. Online, the service checks the game's password.
BFString OzeNetworkMgr::GetOptionPassword() const
{
    return mIsLanGame ? OzeStateMgr::Get()->GetOptions()->mMultiplayer.mServerPassword : BFString();
}

bool OzeNetworkMgr::IsPasswordNeeded() const
{
    return BFGameRulesMgr::Get()->IsPasswordNeeded() || !GetOptionPassword().IsEmpty();
}

bool OzeNetworkMgr::IsPassword(std::string_view text) const
{
    const BFGameRulesMgr& rules = *BFGameRulesMgr::Get();
    return rules.IsPasswordNeeded() ? rules.CheckTeamPassword(kWholeGameTeam, text)
                                    : text == GetOptionPassword().View();
}

void OzeNetworkMgr::OnPasswordWanted()
{
    if (const BFString password = std::exchange(mOwnPassword, {}); password.IsEmpty()) {
        BFNetworkMgr::OnPasswordWanted();
    } else {
        PostToLocalSlot(kMsgPasswordReply, std::int8_t(0), password);
    }
}

bool OzeNetworkMgr::IsSecondPlayerAllowed() const
{
    return true;
}

void OzeNetworkMgr::OnUserJoined(int number, const BFNamedRecord& user)
{
    BFNetworkMgr::OnUserJoined(number, user);
    const auto machine = std::uint8_t(number);
    const bool mustWait = OzeStateMgr::Get()->GetGameType() > BFGameStateMgr::kTypeFrontEnd;
    const auto group = machine == kHostMachine ? BFGameRulesMgr::kAuthority : BFGameRulesMgr::kOthers;
    for (std::uint8_t player = 0; player <= std::uint8_t(user.mHasSecondPlayer); ++player) {
        const std::uint8_t slot = GetSlotOfMachine(machine, player);
        SendMessageToTeamMask1(kWholeGameTeam, kMsgSlotJoinsTeam, slot,
                               mustWait ? kWaitingTeam : kPlayersTeam, group, user.mName, user.mID,
                               std::int32_t(-1), user.mText, false);
        SendMessageToTeamMask1(kWholeGameTeam, kMsgSetSlotValue, slot, std::int32_t(mustWait ? 2 : 1));
        OzeStateMgr::Get()->SendPlayerDetails(slot); // with the unique name from the player table
    }
    if (machine != kHostMachine) {
        PostToLocalSlot(kMsgRequestDataSynch, std::int8_t(machine));
        TellOfGame(machine);
    }
}

// Sends a newly joined machine what it has missed.
void OzeNetworkMgr::TellOfGame(std::uint8_t machine) const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsGameType9()) { // before the game info, which already counts this win
        PostToMachine(machine, kMsgRoundWon, std::int32_t(OzeRulesMgr::Get()->GetWinner()));
    }
    PostToMachine(machine, kMsgGameInfo, BFRef<BFStreamable>(Copy(state.GetGameInfo())));
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot)) {
            PostToMachine(machine, kMsgPlayerDetails, slot,
                          BFRef<BFStreamable>(Copy(state.GetPlayer(slot).mDetails)));
        }
    }
    const bool isRoundRunning = !state.IsGameType3();
    const std::int32_t event = state.IsGameType9() ? BFGameStateMgr::kRoundEnded
                               : isRoundRunning    ? BFGameStateMgr::kRoundWatched
                                                   : BFGameStateMgr::kRoundReset;
    PostToMachine(machine, kMsgRoundEvent, event);
    if (isRoundRunning || state.mIsRoundStarting) { // players who join just before it loads take part
        PostToMachine(machine, kMsgSetMissionName, state.GetGameInfo().mCurrentMap);
        PostToMachine(machine, kMsgLockMission, OzeDataMgr::Get()->GetActiveMission().GetKey());
        OzeRulesMgr::Get()->TellObjectives(machine);
        // Enemies must withstand the same damage on every machine, also on the mission's next map.
        PostToMachine(machine, kMsgSetSkillLevel, OzeRulesMgr::Get()->mDifficultyLevel);
    }
    BFClockMgr::Get()->SendTimersToMachine(machine);
}

void OzeNetworkMgr::HandleSlotJoins(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0, group = 0;
    BFString name;
    if (!message.Get(0, slot) || !message.Get(1, team) || !message.Get(2, group) || !message.Get(3, name) ||
        team != kPlayerTableTeam || slot >= kPlayerSlotCount) {
        return; // the rules manager reports invalid messages
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    OzePlayerInfo& player = state.GetPlayer(slot);
    player.mIsOccupied = true;
    player.mDetails.mName = name;
    player.mDetails.mDisplayName = name;
    mVoiceChat.HandleNewPlayer(slot);
    if (IsAuthority(kPlayerTableTeam)) {
        state.AssignJoiningSlot(slot);
        state.BroadcastPlayerTable(); // tells the others the new player's team
    }
}

void OzeNetworkMgr::HandleSlotLeaves(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0;
    if (!message.Get(0, slot) || !message.Get(1, team) || team != kPlayerTableTeam ||
        slot >= kPlayerSlotCount) {
        return;
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsServer()) {
        state.GetGameInfo().RemoveSlotFromTeams(slot);
        state.BroadcastPlayerTable();
    }
    state.GetPlayer(slot).Reset();
}

void OzeNetworkMgr::HandlePasswordReply(const BFGameMessage& message)
{
    std::int8_t player = 0;
    BFString password;
    if (!message.Read(player, password)) {
        return;
    }
    if (BFGEClientSet* const client = GetClientSet()) {
        client->SendPassword(player, password);
    } else {
        BFErrorRecord("OzeNetworkMgr::HandlePasswordReply", 1402) << "mNetworkSet is not a client";
    }
}

void OzeNetworkMgr::HandleKickPlayer(const BFGameMessage& message)
{
    std::int8_t machine = 0;
    if (!message.IsFromAuthority(kPlayersTeam)) {
        BFErrorRecord("OzeNetworkMgr::HandleKickPlayer", 1433) << "Only server should send this";
        return;
    }
    if (!message.Read(machine) || machine <= kHostMachine || machine >= kMachineCount) {
        return;
    }
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::uint8_t first = GetSlotOfMachine(std::uint8_t(machine));
    for (const std::uint8_t slot : {first, GetPartnerSlot(first)}) {
        if (state.IsValidPlayerSlot(slot)) {
            constexpr std::uint32_t kWasRemoved = TextId(104, 16);
            SendServerText(state.GetPlayer(slot).mDetails.mName + " " +
                           BFStrMgr::Get()->GetString(kWasRemoved));
        }
    }
    if (OzeLobbyClient* const lobby = mLobby.GetClient()) {
        lobby->KickPlayer(first);
    }
    SendMessageToTeamMask0(kPlayersTeam, kMsgDropMachine, machine, std::int16_t(DisconnectReason::kKicked));
}

void OzeNetworkMgr::NotifyConnectFailed(DisconnectReason reason)
{
    PostToLocalSlot(kMsgConnectFailed, std::int16_t(reason));
}

void OzeNetworkMgr::NotifyConnectionLost(DisconnectReason reason)
{
    PostToLocalSlot(kMsgConnectionLost, std::int16_t(reason));
}

void OzeNetworkMgr::SendChatMessage(const BFString& text, std::uint8_t kind, std::uint8_t sender,
                                    std::uint8_t addressee)
{
    PostMessageToTeamMask2(kTalkTeam, kMsgChatLine, kTextInChatLine, text, sender, addressee, kind);
}

void OzeNetworkMgr::SendServerText(const BFString& text)
{
    if (IsAuthority(kTalkTeam)) {
        SendChatMessage(text, kUntagged);
    }
}

// Chat in the ready room always goes to everyone.
void OzeNetworkMgr::HandleReadyRoomLine(const BFGameMessage& message)
{
    BFString text;
    std::uint8_t sender = 0;
    if (IsAuthority(kTalkTeam) && message.Read(text, sender)) {
        SendMessageToTeamMask3(kTalkTeam, kMsgSendChatLine, text, sender);
    }
}

// The host forwards each line to its recipients. Other machines only show it.
void OzeNetworkMgr::HandleChatLine(const BFGameMessage& message)
{
    std::uint8_t sender = 0, addressee = 0, kind = 0;
    if (!OzeStateMgr::Get()->IsServer() || !message.Get(2, sender) || !message.Get(3, addressee) ||
        !message.Get(4, kind)) {
        return;
    }
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const int team = sender < kPlayerSlotCount ? game.GetTeamOfSlot(sender) : -1;
    std::uint64_t slots = BFGameRulesMgr::Get()->GetSlotMask(kTalkTeam, BFGameRulesMgr::kMembers);
    if (kind == kToPlayer) { // the sender sees the line, too
        std::uint64_t both = 0;
        for (const std::uint8_t slot : {sender, addressee}) {
            both |= slot < kPlayerSlotCount ? std::uint64_t(1) << slot : 0;
        }
        slots &= both;
    } else if (kind == kToTeam && team >= 0) {
        slots &= game.mTeams[std::size_t(team)].slots;
    }
    std::uint64_t machines = 0;
    for (std::uint8_t slot = 2; slot < kPlayerSlotCount; ++slot) {
        machines |= (slots >> slot & 1) << GetMachineOfSlot(slot);
    }
    const auto line = BFGameMessage::Create(kMsgChatLine);
    line->CopyPayloads(message);
    line->SetDestinationMask(machines);
    if (machines != 0) {
        OzeMessageMgr::Get()->Post(*line);
    }
}
