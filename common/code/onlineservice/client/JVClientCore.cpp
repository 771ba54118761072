#include "common/code/onlineservice/client/JVClientCore.h"

#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVAddresses.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

JVClientCore::JVClientCore()
{
    if (!JVChooseLocalAddress(localAddress, localNetmask, kJVReservedAddress, 0) &&
        !JVChooseLocalAddress(localAddress, localNetmask, kJVAnyAddress, 0)) {
        localAddress = "127.0.0.1";
    }
    services.SetClanClient(clans);
}

JVClientCore::~JVClientCore() = default;

bool JVClientCore::ConnectRouter(const std::string& host, std::uint16_t port)
{
    if (mIsRouterConnected) {
        return router.Connect(host, port);
    }
    router.SetConnection(mRouterLink, routerQueue);
    mIsRouterConnected = router.Connect(host, port);
    if (!mIsRouterConnected) {
        router.Reset();
        mRouterLink.DisconnectLink();
    }
    return mIsRouterConnected;
}

bool JVClientCore::DisconnectRouter()
{
    mRouterLink.DisconnectLink();
    return mIsRouterConnected; // remains set until the next pump
}

bool JVClientCore::ConnectFriends(int status, int mode)
{
    if (!mIsRouterConnected) {
        return false;
    }
    friendsQueue.Clear();
    friends.SetConnection(mRouterLink, friendsQueue);
    return friends.Login(status, mode);
}

bool JVClientCore::LobbyLogin(std::string_view productTag, bool flag, std::int16_t value)
{
    if (!mIsRouterConnected) {
        return false;
    }
    mLobbyQueue.Clear();
    lobby.Teardown();
    mIsLobbyConnected = lobby.Setup(mRouterLink, mLobbyQueue, userName, localAddress, localNetmask) &&
                        lobby.Login(productTag, flag, value);
    return mIsLobbyConnected;
}

bool JVClientCore::StartServices()
{
    return mIsRouterConnected && services.Start(mRouterLink, mServicesQueue, *this, userName, product);
}

void JVClientCore::StopUnusedServices()
{
    if (services.GetTable() && !services.HasOpenConnection()) {
        services.Stop();
    }
}

bool JVClientCore::StartServerSearch(std::string_view game, std::string_view player)
{
    if (!mIsRouterConnected) {
        return false;
    }
    searchQueue.Clear();
    return search.Start(mRouterLink, searchQueue, game, player);
}

void JVClientCore::CheckConnections()
{
    if (mIsRouterConnected && !mRouterLink.IsLinkConnected()) {
        mIsRouterConnected = false;
        mRouterLink.DisconnectLink();
        router.Reset();
        friends.Reset();
        search.Reset();
        if (mIsLobbyConnected) {
            lobby.Disconnect();
        }
        if (services.HasOpenConnection()) {
            services.GetTable()->CloseAllConnections(); // reported by the next pump
        } else if (services.GetTable()) {
            services.Stop();
        }
        router.OnRouterLost();
    }
    if (!lobby.IsAlive()) {
        lobby.OnConnectionLost();
    }
}

std::optional<JVQueuedMessage> JVClientCore::TakeMessage(Source source)
{
    switch (source) {
    case kFromRouter:
        return mIsRouterConnected ? mRouterLink.ReceiveFromLink() : std::nullopt;
    case kFromLobby:
        return mIsLobbyConnected ? lobby.NextMessage() : std::nullopt;
    case kFromServices:
        return services.NextMessage();
    }
    return std::nullopt;
}

void JVClientCore::ReceivePending(Source source, int milliseconds)
{
    JVRepeatFor(milliseconds, [&] {
        std::optional<JVQueuedMessage> message = TakeMessage(source);
        if (!message) {
            return false;
        }
        const std::uint16_t event = message->GetEventId();
        if (source == kFromRouter) {
            RouteMessage(std::move(*message));
        } else if (source == kFromServices) {
            mServicesQueue.Push(std::move(*message));
        } else {
            mLobbyQueue.Push(std::move(*message));
            if (event == kJVLobbyServerLogin) {
                lobby.OnServerLogin();
            }
        }
        return true;
    });
}

// Drops messages for parts that aren't connected.
void JVClientCore::RouteMessage(JVQueuedMessage message)
{
    static constexpr std::uint16_t kRouterEvents[] = {kJVNewUser,        kJVPlayerInfo, kJVLoginWaitModule,
                                                      kJVJoinWaitModule, kJVModifyUser, kJVLogin,
                                                      kJVSystemPage,     kJVRequest222};
    static constexpr std::uint16_t kFriendsEvents[] = {
        kJVSearchPlayer,    kJVUpdateFriend,    kJVAddFriend,    kJVDelFriend,  kJVLoginFriends,
        kJVAddIgnoreFriend, kJVDelIgnoreFriend, kJVStatusChange, kJVIgnoreList, kJVIgnoreFriend,
        kJVPagePlayer,      kJVFriendList,      kJVPeerMsg,      kJVPeerPlayer, kJVPager,
        kJVChangeFriend,    kJVRequest152};
    const std::uint16_t event = message.GetEventId();
    if (message.type == kJVLobbyMessage) {
        if (mIsLobbyConnected) {
            mLobbyQueue.Push(std::move(message));
            if (event == kJVLobbyServerAddress) {
                lobby.OnServerAddress();
            } else if (event == kJVLobbyServerGone) {
                lobby.OnServerClosed();
            }
        }
    } else if (message.type == kJVServiceMessage) {
        if (services.GetTable()) {
            mServicesQueue.Push(std::move(message));
            if (event == kJVFindService) {
                services.OnFindServiceReply();
            } else if (event == kJVOpenConnection) {
                services.OnOpenConnectionReply();
            }
        }
    } else if (std::ranges::count(kRouterEvents, event) > 0) {
        routerQueue.Push(std::move(message));
    } else if (std::ranges::count(kFriendsEvents, event) > 0) {
        friendsQueue.Push(std::move(message));
    } else if (event == kJVSearchProfile || event == kJVSearchServers) {
        searchQueue.Push(std::move(message));
    }
}

bool JVClientCore::TellLobbyEvents(int milliseconds)
{
    bool hasMetEnd = false;
    JVRepeatFor(milliseconds, [&] {
        const std::uint16_t event = mLobbyQueue.PeekEventId();
        if (event == 0 || (event == kJVLobbyClosed && hasMetEnd)) {
            return false;
        }
        if (event != kJVLobbyClosed) {
            lobby.TellEvent(event);
            return true;
        }
        hasMetEnd = true;
        std::optional<JVQueuedMessage> end = mLobbyQueue.Take(event);
        lobby.CheckClosed();
        if (lobby.IsInLobby()) { // other events come first, so the lobby's end is queued again
            mLobbyQueue.Push(std::move(*end));
        } else {
            mIsLobbyConnected = false;
            lobby.Teardown();
        }
        return mIsLobbyConnected;
    });
    return mIsLobbyConnected;
}

bool JVClientCore::PumpServices(int receiving, int telling)
{
    if (!services.GetTable()) {
        return false;
    }
    ReceivePending(kFromServices, receiving);
    JVRepeatFor(telling, [this] {
        const std::uint16_t event = mServicesQueue.PeekEventId();
        if (event != 0) {
            services.TellEvent(event);
        }
        if (event == kJVServiceClosed && !services.HasOpenConnection()) {
            services.Stop();
        }
        return event != 0;
    });
    return services.GetTable() != nullptr;
}

void JVClientCore::PushStep(int tag, int status, int step, const JVMessageTree& reply)
{
    JVMessageTree fields = reply;
    fields.AddNumber(tag);
    mServicesQueue.Push({kJVServiceMessage, JVList(status, JVList(step, fields)), 0});
}

void JVClientCore::OnLoginResult(int tag, int status, const JVMessageTree& reply)
{
    PushStep(tag, status, kJVLogin, reply);
}

void JVClientCore::OnJoinWaitModuleResult(int tag, int status, const JVMessageTree& reply)
{
    PushStep(tag, status, kJVJoinWaitModule, reply);
}

void JVClientCore::OnLoginWaitModuleResult(int tag, int status, const JVMessageTree& reply)
{
    PushStep(tag, status, kJVLoginWaitModule, reply);
}

void JVClientCore::OnServiceMessage(int, int replyCode, int request, const JVMessageTree& reply)
{
    std::int8_t status = 0;
    const JVMessageTree* data = nullptr;
    if (reply.GetChar(status, 0) && (status == kJVSuccess || status == kJVFail) && reply.GetList(data, 1)) {
        mServicesQueue.Push({kJVServiceMessage, JVList(int(status), JVList(replyCode, *data, request)), 0});
    }
}
