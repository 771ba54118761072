#include "code/online/LobbyErrorTexts.h"
#include "code/online/OzeLobbyClient.h"
#include "code/online/OzeLobbyWorker.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFNetworkMgr.h"
#include "common/code/onlineservice/client/JVConfigFile.h"
#include "common/code/onlineservice/client/JVPacketChannel.h"
#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVPatience.h"
#include "common/code/onlineservice/link/JVTcpStream.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstdlib>

using Worker = OzeLobbyWorker;

namespace {

// Reads the page from a web server's answer, which may consist of chunks, each after its size in hexadecimal.
// Returns whether the page is complete, as the server may keep the connection open after it.
bool ReadPage(const std::string& answer, std::string& page)
{
    constexpr std::string_view kLength = "\r\ncontent-length:", kChunked = "\r\ntransfer-encoding:chunked";
    page = answer;
    const std::size_t end = answer.find("\r\n\r\n");
    if (end == std::string::npos) {
        return false;
    }
    std::string header = answer.substr(0, end); // in any letter case, with or without spaces
    std::erase(header, ' ');
    std::ranges::transform(header, header.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    std::size_t at = end + 4;
    if (header.find(kChunked) == std::string::npos) {
        const std::size_t length = header.find(kLength);
        return length != std::string::npos &&
               answer.size() - at >= std::strtoul(&header[length + kLength.size()], nullptr, 10);
    }
    page.clear();
    while (true) {
        const std::size_t line = answer.find("\r\n", at);
        const std::size_t size = std::min<std::size_t>(std::strtoul(&answer[at], nullptr, 16), answer.size());
        if (line == std::string::npos || size == 0) {
            return line != std::string::npos;
        }
        page += answer.substr(line + 2, size);
        at = std::min(line + 2 + size + 2, answer.size());
    }
}

} // namespace

bool OzeLobbyClient::StartSignIn(const char* name, const char* password, bool createsAccount,
                                 const char* confirmation)
{
    // Other parts of the service would truncate longer names and passwords.
    constexpr std::size_t kLongestName = 15, kLongestPassword = 32;
    constexpr int kNameRefused = 2;
    const std::string user = name, secret = password;
    OzeLobbyError error;
    if (mWorker) {
        error = {kClientError, kStillAsking};
    } else if (mIsSignedIn) {
        error = {kClientError, kAlreadySignedIn};
    } else if (createsAccount && confirmation && secret != confirmation) {
        error = {kClientError, kPasswordsDiffer};
    } else if (user.size() > kLongestName || secret.size() > kLongestPassword) {
        error = {kAccountError, kNameRefused};
    }
    if (error.code != 0) {
        PostFailure(createsAccount ? kLobbyAccountCreated : kLobbySignedIn, error);
        return false;
    }
    mUserName = mNickname = user; // until the service sends another nickname
    mError = {};
    const BFNetworkMgr* network = BFNetworkMgr::Get();
    mTransport =
        network && network->GetNetworkInfo() ? &network->GetNetworkInfo()->GetMultiplexer() : nullptr;
    mSeenAddress.reset();
    mWorker = std::make_unique<Worker>(*this, secret, createsAccount);
    return mWorker->Start();
}

void OzeLobbyClient::RequestStop()
{
    if (mWorker) {
        mWorker->Cancel();
    }
}

// The worker has finished, so the main thread owns the client again.
void OzeLobbyClient::EndSignIn()
{
    const std::unique_ptr<Worker> worker = std::move(mWorker);
    const bool isDone =
        worker->CreatesAccount() ? worker->IsAccountCreated() : worker->GetResult() == Worker::kSignedIn;
    const LobbyEvent event = worker->CreatesAccount() ? kLobbyAccountCreated : kLobbySignedIn;
    mIsSignedIn = isDone && !worker->CreatesAccount();
    mIsWarned = false;
    if (mIsSignedIn) {
        RequestPlayerInfo(mUserName);
        RequestFriendList();
    }
    if (isDone) {
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(event), true);
    } else if (!worker->IsCancelled()) {
        PostFailure(event, mError);
    }
}

// The page arrives in pieces, and not every server closes the connection after it.
std::string OzeLobbyClient::FetchAddressPage() const
{
    constexpr int kLongestSilence = 10000; // in ms
    constexpr double kLongest = 15;        // in seconds, for the whole page
    constexpr std::size_t kLargestPage = 100000;
    std::uint32_t address = 0;
    JVSocket socket;
    if (!JVResolveHost(mService.host, address) || !socket.OpenStream() ||
        !socket.Connect(address, mService.port)) {
        return {};
    }
    const std::string request =
        "GET /jvinit.php?dp=" + mProduct + "&user= HTTP/1.1\r\nHOST: " + mService.host + "\r\n\r\n";
    if (socket.Send(std::as_bytes(std::span(request))) != int(request.size())) {
        return {};
    }
    std::string answer, page;
    std::array<std::byte, 2048> bytes;
    for (const double end = JVSeconds() + kLongest; JVSeconds() < end && answer.size() < kLargestPage;) {
        if (!JVPatience::Wait(socket.GetSocket(), kLongestSilence)) {
            break;
        }
        const int received = socket.Receive(bytes);
        if (received < 0) {
            break;
        }
        answer.append(reinterpret_cast<const char*>(bytes.data()), std::size_t(received));
        if (ReadPage(answer, page)) {
            break;
        }
    }
    return page;
}

bool OzeLobbyClient::RequestServiceAddresses()
{
    constexpr int kMostServers = 4;
    LoadServerConfig(FetchAddressPage());
    for (int i = 0; i < kMostServers; ++i) {
        OzeLobbyServerEntry server;
        if (GetServerAddress(kJVRouters, i, server.host, server.port)) {
            mRouters.push_back(server);
        }
        if (GetServerAddress(kJVNatServers, i, server.host, server.port)) {
            mNatServers.push_back(server);
        }
    }
    UnloadServerConfig();
    return !mRouters.empty();
}

void OzeLobbyClient::ConnectRouter()
{
    for (const OzeLobbyServerEntry& router : mRouters) {
        if (JVClient::ConnectRouter(router.host, router.port)) {
            mWorker->SetState(mWorker->CreatesAccount() ? Worker::kCreateAccount : Worker::kLogIn);
            return;
        }
    }
    SetError(kClientError, kNoRouter);
    mWorker->SetState(Worker::kFailed);
}

void OzeLobbyClient::CreateAccount()
{
    if (!JVClient::CreateAccount(mGameTag, mUserName, mWorker->GetPassword())) {
        SetError(kAccountError, kNotSent);
        mWorker->SetState(Worker::kAccountRefused);
    }
}

bool OzeLobbyClient::SendLogin()
{
    return Login(mUserName, mWorker->GetPassword(), mGameTag, true);
}

void OzeLobbyClient::ConnectWaitModule()
{
    DisconnectRouter();
    if (JVClient::ConnectRouter(mWaitModule.host, mWaitModule.port)) {
        mWorker->SetState(Worker::kLoginWaitModule);
    } else {
        SetError(kClientError, kNoWaitModule);
        mWorker->SetState(Worker::kFailed);
    }
}

bool OzeLobbyClient::SendWaitModuleLogin()
{
    return LoginWaitModule(mUserName);
}

// Asks the first NAT server that can be reached how it sees the game's port. Without one, the player can
// still join games.
void OzeLobbyClient::ProbeNatServer(int step, int firstServer)
{
    constexpr int kKeepAlive = 60; // in seconds
    for (std::size_t i = std::size_t(firstServer); i < mNatServers.size(); ++i) {
        const OzeLobbyServerEntry& server = mNatServers[i];
        JVPacketChannelClose();
        if (!JVChannelFailed(JVPacketChannelCreate(server.host, server.port, server.port, mUserName, mProduct,
                                                   "1.0", kKeepAlive))) {
            mWorker->SetState(step == Worker::kProbeSecondNat ? Worker::kLoginSecondNat : Worker::kLoginNat);
            return;
        }
    }
    SetError(kClientError, kNoNatServer);
    mWorker->SetState(Worker::kNatUnknown);
}

void OzeLobbyClient::LoginPacketChannel(int step)
{
    std::uint8_t request = 0;
    const auto send = [this](std::span<const std::byte> bytes, const JVSocketAddress& to) {
        SendFromGamePort(bytes, to);
    };
    const auto receive = [this, step](std::uint32_t result, const JVSocketAddress* seen) {
        if (seen) {
            mSeenAddress = *seen;
        }
        if (mWorker) {
            mWorker->OnNatProbeResult(Worker::State(step), !JVChannelFailed(result), seen ? seen->port : 0);
        }
    };
    mWorker->SetState(Worker::kWaitingForNat);
    JVPacketChannelLogin(request, send, receive);
}

void OzeLobbyClient::SendFromGamePort(std::span<const std::byte> bytes, const JVSocketAddress& to) const
{
    const std::scoped_lock lock(mTransport->GetLock());
    mTransport->SendTo(BFAddress::FromSockaddr(to.address, to.port),
                       {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
}

// Parts that don't answer are unavailable later on; the others work without them.
void OzeLobbyClient::LoginServices()
{
    constexpr int kOnline = 31;
    ConnectFriends(kOnline, 0);
    LobbyLogin(mProduct, 1, 0);
    StartClan(mProduct, mProduct);
    std::string address = "127.0.0.1", netmask;
    JVChooseLocalAddress(address, netmask, kJVAnyAddress, 0);
    mIsSearchReady = StartServerSearch(mProduct, address); // the service sorts games by this address
    SetLanguage("en");
    StartRemoteAlgorithm(mProduct);
}

void OzeLobbyClient::OnPlayerInfo(JVReplyKind kind, std::string_view name, std::string_view, std::string_view,
                                  std::string_view, std::string_view, std::string_view nickname,
                                  std::string_view, int)
{
    if (kind == kJVSuccess && EqualsAnyCase(name, mUserName)) {
        mNickname = nickname;
    }
}

void OzeLobbyClient::OnJoinWaitModule(JVReplyKind kind, std::string_view host, int port, int error)
{
    if (!mWorker) {
        return;
    }
    if (kind == kJVSuccess) {
        mWaitModule = {std::string(host), std::uint16_t(port)};
        mWorker->SetState(Worker::kConnectWaitModule);
    } else {
        SetError(kLoginError, error);
        mWorker->SetState(Worker::kFailed);
    }
}

void OzeLobbyClient::OnLogin(JVReplyKind kind, int error)
{
    if (!mWorker) {
        return;
    }
    if (kind != kJVSuccess) {
        SetError(kLoginError, error);
    }
    mWorker->SetState(kind == kJVSuccess ? Worker::kJoinWaitModule : Worker::kFailed);
}

void OzeLobbyClient::OnLoginWaitModule(JVReplyKind kind, int error)
{
    if (!mWorker) {
        return;
    }
    if (kind != kJVSuccess) {
        SetError(kLoginError, error);
    }
    const Worker::State next = mTransport ? Worker::kProbeNat : Worker::kLoginServices;
    mWorker->SetState(kind == kJVSuccess ? next : Worker::kFailed);
}

void OzeLobbyClient::OnRouterDisconnected()
{
    if (mWorker) {
        mWorker->OnRouterLost();
    } else {
        WarnPlayer();
        TellLoss([] { PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyRouterLost)); });
        mIsSignedIn = false;
    }
}

void OzeLobbyClient::OnNewUser(JVReplyKind kind, int error)
{
    if (!mWorker) {
        return;
    }
    if (kind == kJVSuccess) {
        mWorker->SetAccountCreated();
    } else {
        SetError(kAccountError, error);
    }
    mWorker->SetState(kind == kJVSuccess ? Worker::kAccountCreated : Worker::kAccountRefused);
}

void OzeLobbyClient::OnModifyUser(JVReplyKind kind, int error)
{
    if (kind != kJVSuccess) {
        SetError(kAccountError, error);
    } else if (mWorker) {
        mWorker->SetState(Worker::kUserModified);
    }
}

void OzeLobbyClient::OnLoginFriends(JVReplyKind kind, int error)
{
    if (kind != kJVSuccess) {
        SetError(kFriendsError, error);
    }
    if (mWorker) {
        mWorker->Confirm(Worker::kFriends);
    }
}

void OzeLobbyClient::OnLobbyLogin(JVReplyKind kind, int error)
{
    if (kind != kJVSuccess) {
        SetError(kLobbyError, error);
    }
    if (mWorker) {
        mWorker->Confirm(Worker::kLobby);
    }
}

void OzeLobbyClient::OnClanLogin(JVReplyKind kind, int error, const JVClanRecord1896& clan)
{
    mClan = clan;
    if (kind != kJVSuccess) {
        SetError(kLobbyError, error);
    }
    if (mWorker) {
        mWorker->Confirm(Worker::kServices);
    }
}
