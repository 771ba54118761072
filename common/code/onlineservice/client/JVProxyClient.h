#pragma once

#include "common/code/onlineservice/link/JVLink.h"
#include "common/code/onlineservice/link/JVMessageTrace.h"

// Receives the events of a connection through a proxy. The tag is the one passed to the constructor.
class JVProxyListener {
public:
    virtual ~JVProxyListener() = default;
    virtual void OnLoginResult(int tag, int status, const JVMessageTree& reply) = 0;
    virtual void OnJoinWaitModuleResult(int tag, int status, const JVMessageTree& reply) = 0;
    virtual void OnLoginWaitModuleResult(int tag, int status, const JVMessageTree& reply) = 0;
    virtual void OnServiceMessage(int tag, int replyCode, int request, const JVMessageTree& reply) = 0;
};

// The link to a service's server. A proxy accepts the login and names the server; requests wait until the
// server has accepted it, too.
class JVProxyClient final : public JVLink {
public:
    enum State { kClosed, kLoggingIn, kLoggedIn };

    JVProxyClient(std::string host, std::uint16_t port, JVProxyListener& owner, int tag,
                  const JVTraceFilter* trace = nullptr);

    bool Login(std::string_view name, std::string_view loginText);
    std::uint32_t QueueRequest(int code, const JVMessageTree& body); // returns its number, from 1 on
    bool Pump(int milliseconds);                                     // false once the link is closed
    bool Close() override;
    State GetState() const { return mState; }

private:
    bool SendPending();
    void HandleMessage(const JVTreeMessage& message);
    void HandleLogin(int status, const JVMessageTree& reply);
    void HandleJoinWaitModule(int status, const JVMessageTree& reply);
    void HandleLoginWaitModule(int status, const JVMessageTree& reply);
    bool Send(std::uint8_t type, const JVMessageTree& body);
    void Trace(const std::string& text) const;

    std::string mHost;
    std::uint16_t mPort;
    JVProxyListener& mOwner;
    int mTag;
    const JVTraceFilter* mTrace;
    State mState = kClosed;
    double mAskedAt = 0;
    std::uint32_t mNextRequest = 1;
    std::list<JVMessageTree> mPending;
};
