#include "common/code/network/BFNetworkMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFClassUtils.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFGEClientSet.h"
#include "common/code/network/BFGEServerSet.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/network/BFJournal.h"
#include "common/code/network/BFNetGameMessage.h"
#include "common/code/network/GamePort.h"
#include "common/code/network/game/CompactMessage.h"
#include "common/code/network/transport/BFAddressSet.h"
#include "platform/os/Files.h"

#include <chrono>
#include <thread>

namespace {

BFNetworkMgr* gNetworkMgr = nullptr;

constexpr float kFarewell = 1; // seconds for which a closed set keeps sending its last messages

std::string GetBanFile()
{
    return BFGameStateMgr::Get()->GetPaths()->mRoot.GetText() + std::string("data/ban.txt");
}

BFVersion ToVersion(std::uint32_t word) // its third byte is the letter, counted from A
{
    return {std::uint8_t(word >> 24), std::uint8_t(word >> 16), std::int8_t((word >> 8 & 0xFF) + 'A')};
}

} // namespace

BFNetworkMgr* BFNetworkMgr::Get()
{
    return gNetworkMgr;
}

BFNetworkMgr::BFNetworkMgr()
{
    gNetworkMgr = this;
    mMarks.fill(kUnknown);
}

BFNetworkMgr::~BFNetworkMgr()
{
    BFGameInfoMgr::Destroy();
    gNetworkMgr = nullptr;
}

int BFNetworkMgr::Initialize()
{
    mNetworkClasses.assign(OzeMessageMgr::kHighestMessageId + 1u, BFNetGameMessage::kClassID);
    if (const int status = BFRunnable::Initialize(); status != 0) {
        return status;
    }
    Reset();
    mMarks[kHostMachine] = kOwn;
    if (FileExists(GetBanFile())) {
        mBanned.Load(GetBanFile());
    }
    OzeMessageMgr::Get()->SetRemoteSender(
        [this](BFGameMessage& message, BFStreamable*) { Send(message, false); });
    return 0;
}

int BFNetworkMgr::InitChildren()
{
    BFGameInfoMgr* const hosts = BFGameInfoMgr::Create();
    AddChild(hosts);
    return hosts->Initialize();
}

int BFNetworkMgr::InitCreators()
{
    BFClassUtils::Get()->RegisterClass<BFNetGameMessage>();
    CompactMessage::RegisterClasses();
    BFClassUtils::Get()->RegisterClass<BFNetRelayMessage>();
    BFClassUtils::Get()->RegisterClass<BFNamedRecord>();
    return 0;
}

int BFNetworkMgr::InitHandlers()
{
    static constexpr BFHandlerRow<BFNetworkMgr> kRows[] = {
        {kMsgGameStateChanging, &BFNetworkMgr::HandleGameModeChange},
        {kMsgResetSession, &BFNetworkMgr::HandleResetSession},
        {kMsgStartNetwork, &BFNetworkMgr::HandleStartNetwork},
        {kMsgStopNetwork, &BFNetworkMgr::HandleStopNetwork},
        {kMsgRoundEvent, &BFNetworkMgr::HandleRoundEvent},
        {kMsgStartMasterSynch, &BFNetworkMgr::HandleStartSynch},
        {kMsgMasterSynchQuery, &BFNetworkMgr::HandleSynchQuery},
        {kMsgMasterSynchAnswer, &BFNetworkMgr::HandleSynchAnswer},
        {kMsgSendThroughHost, &BFNetworkMgr::HandleSendThroughHost},
        {kMsgForwardByHost, &BFNetworkMgr::HandleForwardByHost},
        {kMsgMachineConnected, &BFNetworkMgr::HandleMachineConnected},
        {kMsgMachineGone, &BFNetworkMgr::HandleMachineGone},
        {kMsgDropMachine, &BFNetworkMgr::HandleDropMachine},
        {kMsgReplayRecordingStarted, &BFNetworkMgr::HandleStartRecording},
        {kMsgStopReplayRecording, &BFNetworkMgr::HandleStopRecording},
        {kMsgReplayPlaybackStarted, &BFNetworkMgr::HandleStartPlaying},
        {kMsgReplayPlaybackEnded, &BFNetworkMgr::HandleStopPlaying},
        {kMsgStopReplayPlayback, &BFNetworkMgr::HandleStopPlaying},
    };
    return RegisterHandlers(*this, kRows);
}

void BFNetworkMgr::Reset()
{
    StopRecording();
    StopPlaying();
    mMarks.fill(kUnknown);
    mSynchs = {};
    mHostAddress.Clear();
}

void BFNetworkMgr::HandleResetSession(const BFGameMessage&)
{
    Reset();
}

void BFNetworkMgr::Notify(std::int32_t)
{
    mSynchs = {};
    StopRecording(); // a replay covers a single mission
    StopPlaying();
}

// Alternates between receiving and sending.
void BFNetworkMgr::Update()
{
    ServeClosedSets();
    if (mIsStopWanted && !mSet && mClosedSets.empty()) {
        mIsStopWanted = false; // first: listeners may start the network again at once
        StopNetwork();
    }
    if (mReceives) {
        const std::shared_ptr<BFJournalPlayer> player = mPlayer; // a played message may end the replay
        if (player && !player->Play(BFClockMgr::Get()->GetTime())) {
            PostToLocalSlot(kMsgReplayPlaybackEnded);
        }
        if (mSet) {
            mSet->Receive();
        } else if (mRelay) {
            mRelay->UpdateReceive();
        }
        CheckSynchs(); // the world updates afterwards, so what starts here begins with a whole frame
    } else {
        if (mSet) {
            mSet->TransmitNetworkIO();
        } else if (mRelay) {
            mRelay->UpdateSend();
        }
    }
    BFGameInfoMgr::Get()->Transfer(mReceives);
    mReceives = !mReceives;
    BFRunnable::Update();
}

void BFNetworkMgr::Release()
{
    if (IsReleased()) {
        return;
    }
    Reset();
    CloseSet();
    while (!mClosedSets.empty()) {
        ServeClosedSets();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    CloseRelay();
    if (mInfo) {
        StopNetwork();
    }
    OzeMessageMgr::Get()->SetRemoteSender({});
    BFRunnable::Release();
}

void BFNetworkMgr::HandleStartNetwork(const BFGameMessage& message)
{
    bool online = false;
    std::optional<std::uint16_t> port;
    std::optional<BFString> address;
    if (!message.Read(online, port, address)) {
        return;
    }
    mIsStopWanted = false; // StartNetwork replaces the old network anyway
    StartNetwork(online, address.value_or(BFString()), port.value_or(kGamePort));
}

void BFNetworkMgr::StartNetwork(bool, const BFString& localAddress, std::uint16_t port)
{
    static const BFGameKTPSettings kSettings;
    CloseSet(); // sets must not outlive the network that they use
    StopHostList();
    mClosedSets.clear();
    CloseRelay();
    mInfo.reset(); // first: the new one may need the same port
    BFArray<BFString> own;
    ListLocalAddresses(&own);
    const char* const name = localAddress.IsEmpty() ? nullptr : localAddress.GetText();
    // Copies of the game use consecutive ports. Another machine's address would fail at any port.
    const int mostCopies = !name || own.Find(localAddress) >= 0 ? 20 : 1;
    for (int copy = 0; copy < mostCopies && !(mInfo && mInfo->IsValid()); ++copy) {
        mInfo = std::make_unique<BFWinKTPNetworkInfo>(name, port, kSettings, copy);
    }
    const bool isStarted = mInfo->IsValid();
    if (isStarted) {
        mInfo->StartThread();
    } else {
        mInfo.reset();
    }
    PostToLocalSlot(kMsgNetworkStarted, isStarted);
}

void BFNetworkMgr::HandleStopNetwork(const BFGameMessage&)
{
    mIsStopWanted = mInfo != nullptr;
}

void BFNetworkMgr::StopHostList()
{
    if (BFGameInfoMgr* const hosts = BFGameInfoMgr::Get()) {
        hosts->StopBrowsing();
        hosts->StopAdvertising();
    }
}

void BFNetworkMgr::StopNetwork()
{
    StopHostList();
    CloseRelay();
    mInfo.reset();
    PostToLocalSlot(kMsgNetworkStopped);
}

std::uint32_t BFNetworkMgr::ListLocalAddresses(BFArray<BFString>* addresses) const
{
    return BFWinKTPNetworkInfo::ListLocalAddresses(addresses);
}

void BFNetworkMgr::HandleGameModeChange(const BFGameMessage& message)
{
    std::uint32_t state = 0, old = 0;
    if (!message.Read(state, old) || BFGameStateMgr::GetGameMode(state) == BFGameStateMgr::GetGameMode(old)) {
        return;
    }
    CloseSet();
    if (!mInfo) {
        return;
    }
    const bool isHost = BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kHost);
    const bool isClient = BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kClient);
    if (isHost || isClient) { // voice then goes through the host, using the same port
        mRelay.reset();
        mRelayMembers.clear();
    }
    ConnectRules& rules = *this;
    if (isHost) {
        auto set = std::make_unique<BFGEServerSet>(*mInfo, rules);
        set->Start();
        mSet = std::move(set);
        if (!mIsDedicated) {
            OnUserJoined(kHostMachine, GetUser());
        }
    } else if (isClient) {
        mSet = std::make_unique<BFGEClientSet>(*mInfo, rules);
    }
}

void BFNetworkMgr::CloseSet()
{
    if (mSet) {
        mSet->Close();
        mClosedSets.push_back({std::move(mSet), GetTime() + kFarewell});
        mUsers.clear();
    }
}

void BFNetworkMgr::ServeClosedSets()
{
    for (const ClosedSet& closed : mClosedSets) {
        closed.set->GetEndpoint().UpdateSend();
    }
    std::erase_if(mClosedSets, [this](const ClosedSet& closed) {
        return GetTime() > closed.deadline || !closed.set->GetEndpoint().IsRunning();
    });
}

// Connects a client to the selected host as its round begins. The game handles other events.
void BFNetworkMgr::HandleRoundEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    if (!message.Read(event) || event != BFGameStateMgr::kRoundJoined || !BFGameStateMgr::Get()->IsClient() ||
        GetConnectionState(kServerSlot) != kUserConnectState_Unconnected) {
        return;
    }
    BFGEClientSet* const client = GetClientSet(); // null if the network did not start
    if (!client || !client->Connect(mHostAddress)) {
        NotifyConnectFailed(mInfo ? DisconnectReason::kTimeOut : DisconnectReason::kNoNetwork);
    }
}

BFGEClientSet* BFNetworkMgr::GetClientSet() const
{
    return dynamic_cast<BFGEClientSet*>(mSet.get());
}

bool BFNetworkMgr::IsConnected(int machine) const
{
    return mSet && mSet->IsConnected(machine);
}

bool BFNetworkMgr::IsConnecting(int machine) const
{
    return mSet && mSet->IsConnecting(machine);
}

bool BFNetworkMgr::IsDisconnecting(int machine) const
{
    return mSet && mSet->IsDisconnecting(machine);
}

UserConnectState BFNetworkMgr::GetConnectionState(int machine) const
{
    return mSet ? mSet->GetConnectionState(machine) : kUserConnectState_Unconnected;
}

float BFNetworkMgr::GetConnectionStateTime(int machine) const
{
    return mSet ? mSet->GetConnectionStateTime(machine) : 0;
}

void BFNetworkMgr::Disconnect(int machine, DisconnectReason reason)
{
    if (mSet) {
        mSet->Disconnect(machine, reason);
    }
}

bool BFNetworkMgr::GetConnectionAddress(int machine, BFAddress& address) const
{
    const auto* const host = dynamic_cast<const BFGEServerSet*>(mSet.get());
    return host && host->GetAddress(machine, address);
}

void BFNetworkMgr::SetAcceptingEntries(bool accepts)
{
    if (auto* const host = dynamic_cast<BFGEServerSet*>(mSet.get())) {
        host->SetAcceptingEntries(accepts);
    }
}

void BFNetworkMgr::BanConnection(int machine)
{
    if (BFAddress address; GetConnectionAddress(machine, address) && address.GetIPv4Text()) {
        const FolderLock lock(GetBanFile());
        if (FileExists(GetBanFile())) { // another server may have added bans
            mBanned.Load(GetBanFile());
        }
        mBanned.Add(address.GetIPv4Text());
        mBanned.Save(GetBanFile());
    }
}

bool BFNetworkMgr::IsConnectionBanned(int machine) const
{
    BFAddress address;
    return GetConnectionAddress(machine, address) && IsAddressBanned(address);
}

// Real time: the frame clock counts a long load as a moment.
float BFNetworkMgr::GetTime() const
{
    using namespace std::chrono;
    static const steady_clock::time_point kStart = steady_clock::now();
    return duration<float>(steady_clock::now() - kStart).count();
}

std::uint32_t BFNetworkMgr::GetGameID() const
{
    return BFGameRulesMgr::Get()->GetGameID();
}

BFVersion BFNetworkMgr::GetVersion() const
{
    return ToVersion(BFGameRulesMgr::Get()->GetVersion());
}

BFVersion BFNetworkMgr::GetRequiredVersion() const
{
    return ToVersion(BFGameRulesMgr::Get()->GetOldestVersion());
}

bool BFNetworkMgr::IsAddressBanned(const BFAddress& address) const
{
    const char* const text = address.GetIPv4Text();
    return text && mBanned.Contains(text);
}

void BFNetworkMgr::OnPasswordWanted()
{
    PostToLocalSlot(kMsgAskPassword, std::int8_t(0));
}
