#include "common/code/onlineservice/client/JVProxyClient.h"

#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

namespace {

constexpr std::uint8_t kClassHigh = 8, kClassLow = 11;
constexpr int kKeepAlive = 30, kIdleTimeout = 105; // in seconds
constexpr int kTraceLevel = 5;

int GetError(const JVMessageTree& reply)
{
    std::int32_t error = 0;
    reply.GetNumber(error, 0);
    return error;
}

} // namespace

JVProxyClient::JVProxyClient(std::string host, std::uint16_t port, JVProxyListener& owner, int tag,
                             const JVTraceFilter* trace)
    : JVLink(kHasStream, kKeepAlive, kClassHigh, kClassLow, kIdleTimeout), mHost(std::move(host)),
      mPort(port), mOwner(owner), mTag(tag), mTrace(trace)
{
}

void JVProxyClient::Trace(const std::string& text) const
{
    if (mTrace) {
        JVTraceText(*mTrace, kTraceLevel, "", "PROXY", "", text);
    }
}

bool JVProxyClient::Send(std::uint8_t type, const JVMessageTree& body)
{
    mAskedAt = JVSeconds();
    return SendTree(type, kClassHigh, kClassLow, body);
}

bool JVProxyClient::Login(std::string_view name, std::string_view loginText)
{
    if (!Connect(mHost, mPort)) {
        Trace("Connection to proxy @ " + mHost + ':' + std::to_string(mPort) + " failed");
        return false;
    }
    mState = kLoggingIn;
    return Send(kJVLogin, JVList(name, loginText));
}

std::uint32_t JVProxyClient::QueueRequest(int code, const JVMessageTree& body)
{
    mPending.push_back(JVList(code, mNextRequest, body));
    return mNextRequest++;
}

bool JVProxyClient::Close()
{
    JVLink::Close();
    mState = kClosed;
    return true;
}

bool JVProxyClient::SendPending()
{
    while (mState == kLoggedIn && !mPending.empty()) {
        if (!Send(kJVServiceMessage, mPending.front())) {
            return false;
        }
        mPending.pop_front();
    }
    return true;
}

bool JVProxyClient::Pump(int milliseconds)
{
    if (mState == kClosed) {
        return false;
    }
    const bool isAlive = SendPending() && Update();
    JVRepeatFor(milliseconds, [this] {
        const std::unique_ptr<JVMessage> message = Receive();
        if (message && message->GetKind() != JVMessageKind::Raw) {
            if (mTrace) {
                JVTraceMessage(*mTrace, kTraceLevel, "", "PROXY", "RCV", *message);
            }
            HandleMessage(static_cast<const JVTreeMessage&>(*message));
        }
        return message != nullptr;
    });
    const bool isSilent = mState == kLoggingIn && JVSeconds() - mAskedAt > gJVLongestAnswer;
    // HandleMessage may have connected to the next server.
    if (isSilent || (!isAlive && !HasReceived() && !Update())) {
        Close();
    }
    return mState != kClosed;
}

void JVProxyClient::HandleMessage(const JVTreeMessage& message)
{
    const int type = message.GetTypeId();
    const JVMessageTree& tree = message.GetTree();
    const JVMessageTree* reply = nullptr;
    if (type == kJVServiceMessage) {
        std::int16_t code = 0;
        std::int32_t request = 0;
        if (tree.GetShort(code, 0) && tree.GetNumber(request, 1) && tree.GetList(reply, 2)) {
            mOwner.OnServiceMessage(mTag, code, request, *reply);
        }
        return;
    }
    std::byte request{};
    if ((type != kJVSuccess && type != kJVFail) || !tree.GetBinaryExact({&request, 1}, 0) ||
        !tree.GetList(reply, 1)) {
        return;
    }
    switch (std::uint8_t(request)) {
    case kJVLogin:
        return HandleLogin(type, *reply);
    case kJVJoinWaitModule:
        return HandleJoinWaitModule(type, *reply);
    case kJVLoginWaitModule:
        return HandleLoginWaitModule(type, *reply);
    }
}

void JVProxyClient::HandleLogin(int status, const JVMessageTree& reply)
{
    if (status == kJVFail) {
        Trace("JVFAIL when receiving LOGIN (" + std::to_string(GetError(reply)) + ')');
        Close();
    }
    mOwner.OnLoginResult(mTag, status, reply);
    if (status != kJVFail) {
        Send(kJVJoinWaitModule, {});
    }
}

void JVProxyClient::HandleJoinWaitModule(int status, const JVMessageTree& reply)
{
    constexpr std::size_t kTextCapacity = 16, kHostCapacity = 132;
    if (status == kJVFail) {
        Trace("JVFAIL when receiving JOINWAITMODULE (" + std::to_string(GetError(reply)) + ')');
    }
    Close(); // the proxy is no longer needed
    mOwner.OnJoinWaitModuleResult(mTag, status, reply);
    std::string loginText, host;
    std::int16_t port = 0;
    if (status == kJVFail || !reply.GetTextBounded(loginText, 0, kTextCapacity) ||
        !reply.GetTextBounded(host, 1, kHostCapacity) || !reply.GetShort(port, 2)) {
        return;
    }
    if (!Connect(host, std::uint16_t(port))) {
        Trace("Connection to proxy wait @ " + host + ':' + std::to_string(std::uint16_t(port)) + " failed");
        return;
    }
    mState = kLoggingIn;
    Trace("Connected to wait module... Logging in...");
    Send(kJVLoginWaitModule, JVList(loginText));
}

void JVProxyClient::HandleLoginWaitModule(int status, const JVMessageTree& reply)
{
    if (status == kJVFail) {
        Close();
    } else {
        mState = kLoggedIn;
    }
    mOwner.OnLoginWaitModuleResult(mTag, status, reply);
}
