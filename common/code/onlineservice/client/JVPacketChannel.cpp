#include "common/code/onlineservice/client/JVPacketChannel.h"

#include "common/code/onlineservice/link/JVMessageNames.h"
#include "common/code/onlineservice/link/JVPeerLink.h"

#include <algorithm>

namespace {

constexpr std::uint8_t kClassHigh = 8, kClassLow = 2;

struct Request {
    enum State { kNew, kSent, kHasToken, kConfirmed, kFailed };

    void Fail(std::uint32_t result)
    {
        mState = kFailed;
        mReceiver(result, nullptr);
    }

    JVDatagramSender mSender;
    JVStatusReceiver mReceiver;
    State mState = kNew;
    std::array<std::byte, 4> mToken{};  // to be sent from the game's port
    std::uint16_t mPort = 0;            // the server's port for the token
    double mNextSend = 0, mPause = 0.5; // in seconds
};

class Channel {
public:
    Channel(std::string host, std::uint16_t port, std::uint16_t localPort, std::string user,
            std::string product, std::string version, int keepAliveSeconds)
        : mLink(keepAliveSeconds, kClassHigh, kClassLow, keepAliveSeconds), mHost(std::move(host)),
          mPort(port), mLocalPort(localPort), mUser(std::move(user)), mProduct(std::move(product)),
          mVersion(std::move(version))
    {
    }
    bool Connect() { return JVResolveHost(mHost, mAddress) && mLink.Connect(mHost, mPort, mLocalPort); }
    std::uint8_t Add(Request request)
    {
        mRequests.insert_or_assign(++mLastRequest, std::move(request));
        return mLastRequest;
    }
    void Poll();

private:
    void HandleMessage(const JVMessageTree& tree);
    void SendLogin(std::uint8_t number, Request& request);
    void KeepOpen(Request& request) const;

    JVPeerLink mLink;
    const std::string mHost;
    const std::uint16_t mPort, mLocalPort;
    const std::string mUser, mProduct, mVersion;
    std::uint32_t mAddress = 0;
    std::map<std::uint8_t, Request> mRequests;
    std::uint8_t mLastRequest = 0;
};

std::unique_ptr<Channel> sChannel;

void Channel::Poll()
{
    if (!mLink.Update()) {
        for (auto& [number, request] : mRequests) {
            if (request.mState == Request::kSent || request.mState == Request::kHasToken) {
                request.Fail(kJVChannelLost);
            }
        }
    } else if (const auto message = mLink.Receive();
               message && message->GetKind() == JVMessageKind::Tree && message->GetTypeId() == kJVChannel) {
        HandleMessage(static_cast<const JVTreeMessage&>(*message).GetTree());
    }
    for (auto& [number, request] : mRequests) {
        if (request.mState == Request::kNew) {
            SendLogin(number, request);
        } else if (request.mState == Request::kHasToken || request.mState == Request::kConfirmed) {
            KeepOpen(request);
        }
    }
}

void Channel::HandleMessage(const JVMessageTree& tree)
{
    enum Kind { kToken = 2, kPublicAddress = 3 };
    const JVMessageTree* body = nullptr;
    std::int32_t kind = 0, number = 0, value = 0, port = 0;
    if (!tree.GetNumber(kind, 0) || !tree.GetList(body, 1) || !body->GetNumber(number, 0) ||
        !body->GetNumber(value, 1) || !body->GetNumber(port, 2)) {
        return;
    }
    const auto found = mRequests.find(std::uint8_t(number));
    if (found == mRequests.end()) {
        return;
    }
    Request& request = found->second;
    const std::uint32_t swapped = __builtin_bswap32(std::uint32_t(value));
    if (kind == kToken) {
        std::ranges::copy(std::as_bytes(std::span(&swapped, 1)), request.mToken.begin());
        request.mPort = std::uint16_t(port);
        request.mState = Request::kHasToken;
    } else if (kind == kPublicAddress) {
        request.mState = Request::kConfirmed;
        const JVSocketAddress seen{swapped, std::uint16_t(port)};
        request.mReceiver(kJVChannelDone, &seen);
    }
}

void Channel::SendLogin(std::uint8_t number, Request& request)
{
    constexpr int kLogin = 1;
    if ((mLink.IsConnected() || Connect()) &&
        mLink.SendTree(kJVChannel, kClassHigh, kClassLow,
                       JVList(kLogin, JVList(number, mUser, mProduct, mVersion)))) {
        request.mState = Request::kSent;
    } else {
        request.Fail(kJVChannelRefused);
    }
}

// Keeps the NAT mapping open: routers drop it after a while without outgoing datagrams. Until the server
// confirms one, it is repeated sooner, as it may have got lost.
void Channel::KeepOpen(Request& request) const
{
    constexpr double kInterval = 25; // in seconds
    if (const double now = JVSeconds(); now >= request.mNextSend) {
        request.mNextSend = now + (request.mState == Request::kConfirmed ? kInterval : request.mPause);
        request.mPause = std::min(request.mPause * 2, kInterval);
        request.mSender(request.mToken, {mAddress, request.mPort});
    }
}

} // namespace

std::uint32_t JVPacketChannelCreate(const std::string& host, std::uint16_t port, std::uint16_t localPort,
                                    std::string user, std::string product, std::string version,
                                    int keepAliveSeconds)
{
    if (sChannel) {
        return kJVChannelExists;
    }
    auto channel = std::make_unique<Channel>(host, port, localPort, std::move(user), std::move(product),
                                             std::move(version), keepAliveSeconds);
    if (!channel->Connect()) {
        return kJVChannelRefused;
    }
    sChannel = std::move(channel);
    return kJVChannelDone;
}

std::uint32_t JVPacketChannelLogin(std::uint8_t& request, JVDatagramSender sender, JVStatusReceiver receiver)
{
    if (!sChannel) {
        return kJVChannelMissing;
    }
    Request added;
    added.mSender = std::move(sender);
    added.mReceiver = std::move(receiver);
    request = sChannel->Add(std::move(added));
    return kJVChannelDone;
}

std::uint32_t JVPacketChannelPoll()
{
    if (!sChannel) {
        return kJVChannelMissing;
    }
    sChannel->Poll();
    return kJVChannelDone;
}

std::uint32_t JVPacketChannelClose()
{
    if (!sChannel) {
        return kJVChannelMissing;
    }
    sChannel.reset();
    return kJVChannelDone;
}
