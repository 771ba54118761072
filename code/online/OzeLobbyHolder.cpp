#include "code/online/OzeLobbyHolder.h"

#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/core/BFAddressObject.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/onlineservice/client/JVConfigFile.h"
#include "common/code/onlineservice/link/JVTcpStream.h"

#include <fstream>
#include <iterator>

namespace {

// Reads the service's address. Without the file, signing in fails with an error message.
std::pair<std::string, std::uint16_t> ReadServicePlace()
{
    std::ifstream file(BFGameStateMgr::Get()->GetPaths()->mRoot.GetText() +
                       std::string("data/onlineservice.ini"));
    const JVConfigFile config(std::string(std::istreambuf_iterator<char>(file), {}));
    std::string host;
    constexpr std::size_t kLongestHost = 130;
    constexpr int kWebPort = 80;
    config.GetString("Service", "Host", "", host, kLongestHost);
    return {host, std::uint16_t(config.GetInt("Service", "Port", kWebPort))};
}

} // namespace

OzeLobbyHolder::OzeLobbyHolder() = default;

OzeLobbyHolder::~OzeLobbyHolder()
{
    Close();
}

void OzeLobbyHolder::Open()
{
    if (mClient) {
        return;
    }
    Listen(true);
    const auto [host, port] = ReadServicePlace();
    mClient = std::make_unique<OzeLobbyClient>(host, port, OzeStateMgr::Get()->mIsDemo);
}

void OzeLobbyHolder::Close()
{
    if (!mClient) {
        return;
    }
    Listen(false);
    mClient.reset();
    mAllowed.clear();
}

void OzeLobbyHolder::Listen(bool on)
{
    constexpr int kFirst = 1000; // before the player table changes
    static constexpr BFHandlerRow<OzeLobbyHolder> kRows[] = {
        {kMsgGameStateChanged, &OzeLobbyHolder::HandleGameState},
        {kMsgSlotLeavesTeam, &OzeLobbyHolder::HandlePlayerLeaves, kFirst},
        {kMsgLobbyEvent, &OzeLobbyHolder::HandleLobbyEvent},
    };
    if (on) {
        RegisterHandlers(*this, kRows);
    } else {
        UnregisterHandlers(*this, kRows);
    }
}

void OzeLobbyHolder::Update(int milliseconds)
{
    constexpr double kAllowedFor = 30; // in seconds; an admitted player connects by then or never
    constexpr double kPublishPeriod = 1;
    if (!mClient) {
        return;
    }
    const double now = JVSeconds();
    std::erase_if(mAllowed, [now](const auto& entry) { return now - entry.second > kAllowedFor; });
    // Polled, as players, teams, settings and missions change in many places, some without a message.
    if (now - mLastPublished > kPublishPeriod && OzeStateMgr::Get()->IsServer()) {
        mLastPublished = now;
        mClient->PublishServerInfo();
    }
    mClient->Update(milliseconds); // last, as its events may close the client
}

void OzeLobbyHolder::StayConnected()
{
    if (mClient) {
        mClient->StayConnected();
    }
}

bool OzeLobbyHolder::IsAddressAllowed(const BFAddress& address) const
{
    return std::ranges::any_of(mAllowed,
                               [&address](const auto& entry) { return entry.first.SameHost(address); });
}

void OzeLobbyHolder::SubmitResults()
{
    if (mClient) {
        mClient->SubmitAllPlayerStats(OzeStateMgr::Get()->GetGameInfo());
        mClient->SetSessionFlag(true);
        mClient->MarkMatchStarted();
        mClient->StayConnected(); // sends the results at once, as the host may be quitting
    }
}

void OzeLobbyHolder::RefreshResults()
{
    if (mClient) {
        mClient->SetSessionFlag(false);
    }
}

// Leaves the service's room when the player stops hosting or playing.
void OzeLobbyHolder::HandleGameState(const BFGameMessage& message)
{
    std::uint32_t state = 0, old = 0;
    if (!message.Read(state, old)) {
        return;
    }
    const auto ends = [state, old](BFGameStateMgr::GameMode mode) {
        return BFGameStateMgr::HasGameMode(old, mode) && !BFGameStateMgr::HasGameMode(state, mode);
    };
    if (ends(BFGameStateMgr::kHost) ||
        (ends(BFGameStateMgr::kClient) && !BFGameStateMgr::HasGameMode(state, BFGameStateMgr::kHost))) {
        mClient->LeaveRoom();
    }
}

void OzeLobbyHolder::HandlePlayerLeaves(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0;
    if (mClient->IsHosting() && message.Read(slot, team) && team == kPlayerTableTeam) {
        mClient->OnPlayerLeaves(slot);
    }
}

void OzeLobbyHolder::HandleLobbyEvent(const BFGameMessage& message)
{
    std::uint32_t event = 0;
    if (!message.Get(0, event)) {
        return;
    }
    BFNetworkMgr& network = *BFNetworkMgr::Get();
    BFString name;
    switch (event) {
    case kLobbyAddressAllowed:
        if (BFRef<BFAddressObject> address; message.Get(1, address)) {
            mAllowed[*address->GetAddress()] = JVSeconds();
        }
        break;
    case kLobbyMemberState: {
        std::uint16_t state = 0, unfinished = 0;
        if (message.Get(2, state) && message.Get(4, unfinished) && unfinished == 0 &&
            (state & kLobbyMatchDone) && OzeStateMgr::Get()->GetGameInfo().mIsRanked) {
            mClient->MarkMatchStarted();
        }
        break;
    }
    case kLobbyVoiceWithout:
        if (message.Get(1, name) && name.View() != mClient->GetNickname()) {
            network.RemoveRelayMember(name);
        }
        break;
    case kLobbyVoiceOpened:
        network.OpenRelay();
        break;
    case kLobbyVoiceClosed:
        network.CloseRelay();
        break;
    }
}
