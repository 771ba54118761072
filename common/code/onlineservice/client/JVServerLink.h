#pragma once

#include "common/code/onlineservice/client/JVEventQueue.h"
#include "common/code/onlineservice/link/JVLink.h"

// The link to a single server: the router or a lobby server.
class JVServerLink {
public:
    enum Class : std::uint8_t { kRouter = 1, kLobbyServer = 2 }; // part of each message
    static constexpr int kKeepAlive = 30;                        // in seconds

    bool ConnectLink(const std::string& address, std::uint16_t port, int id, int keepAliveSeconds,
                     std::uint8_t classLow);
    void DisconnectLink() { mLink.reset(); }
    bool IsLinkConnected() const; // also while a lost link has unread messages
    bool Secure() { return mLink && mLink->Secure(); }

    // These return false without a link. Messages are queued until it is connected.
    bool SendOnLink(std::uint8_t type, std::uint8_t classLow, const JVMessageTree& tree);
    bool SendSecure(std::uint8_t type, std::uint8_t classLow, const JVMessageTree& tree); // needs Secure
    std::optional<JVQueuedMessage> ReceiveFromLink();
    int GetId() const { return mId; }

private:
    std::optional<JVQueuedMessage> TakeReceived();

    std::unique_ptr<JVLink> mLink;
    int mId = 0;
    bool mIsAlive = false;
};
