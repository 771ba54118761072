#pragma once

#include "common/code/onlineservice/client/JVClanClient.h"
#include "common/code/onlineservice/client/JVFriendsClient.h"
#include "common/code/onlineservice/client/JVLobbyServerClient.h"
#include "common/code/onlineservice/client/JVMatchStats.h"
#include "common/code/onlineservice/client/JVRouterClient.h"
#include "common/code/onlineservice/client/JVServerSearchClient.h"
#include "common/code/onlineservice/client/JVServicesClient.h"

// The implementation of JVClient: the link to the router, a client for each part of the service, and their
// message queues. All parts depend on the router's link and end with it.
class JVClientCore : private JVProxyListener {
public:
    JVClientCore();
    ~JVClientCore() override;

    bool ConnectRouter(const std::string& host, std::uint16_t port);
    bool DisconnectRouter();
    bool ConnectFriends(int status, int mode);
    bool LobbyLogin(std::string_view product, bool flag, std::int16_t value);
    bool StartServices();
    void StopUnusedServices();
    bool StartServerSearch(std::string_view game, std::string_view player);
    bool IsRouterConnected() const { return mIsRouterConnected; }
    bool IsLobbyConnected() const { return mIsLobbyConnected; }

    // The stages of a pump. Each processes messages for the given milliseconds, but at least one.
    enum Source { kFromRouter, kFromLobby, kFromServices };
    void CheckConnections(); // reports each lost connection once
    void ReceivePending(Source source, int milliseconds);
    template <class Client> void TellEvents(JVEventQueue& queue, Client& client, int milliseconds);
    bool TellLobbyEvents(int milliseconds); // false once the lobby has ended
    bool PumpServices(int receiving, int telling);

    JVRouterClient router;
    JVFriendsClient friends;
    JVLobbyServerClient lobby;
    JVServicesClient services;
    JVClanClient clans{services};
    JVServerSearchClient search;
    std::optional<JVMatchStats> results;
    JVEventQueue routerQueue, friendsQueue, searchQueue;
    std::string userName, product; // set at login
    std::string localAddress, localNetmask;

private:
    void RouteMessage(JVQueuedMessage message);
    std::optional<JVQueuedMessage> TakeMessage(Source source);

    // JVProxyListener: queues the proxies' replies like all other messages.
    void OnLoginResult(int tag, int status, const JVMessageTree& reply) override;
    void OnJoinWaitModuleResult(int tag, int status, const JVMessageTree& reply) override;
    void OnLoginWaitModuleResult(int tag, int status, const JVMessageTree& reply) override;
    void OnServiceMessage(int tag, int replyCode, int request, const JVMessageTree& reply) override;
    void PushStep(int tag, int status, int step, const JVMessageTree& reply);

    JVServerLink mRouterLink; // the parts refer to it even while disconnected
    JVEventQueue mLobbyQueue, mServicesQueue;
    bool mIsRouterConnected = false, mIsLobbyConnected = false;
};

template <class Client> void JVClientCore::TellEvents(JVEventQueue& queue, Client& client, int milliseconds)
{
    if (!client.HasConnection()) {
        queue.Clear(); // no longer wanted
    }
    JVRepeatFor(milliseconds, [&] {
        const std::uint16_t event = queue.PeekEventId();
        if (event != 0) {
            client.TellEvent(event); // takes the message off the queue, even an unknown one
        }
        return event != 0;
    });
}
