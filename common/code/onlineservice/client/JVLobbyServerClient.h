#pragma once

#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVLobbyConnectionTable.h"
#include "common/code/onlineservice/client/JVSubClient.h"

#include <set>

// Rooms and sessions. The router only provides addresses; requests go to the server that holds the group.
class JVLobbyServerClient : public JVSubClient<JVLobbyListener> {
public:
    bool Setup(JVServerLink& router, JVEventQueue& queue, std::string_view loginName,
               std::string_view address, std::string_view netmask);
    void Teardown();
    bool Login(std::string_view product, bool flag, std::int16_t value);
    bool Disconnect();
    bool IsAlive();
    bool IsInLobby() const { return mIsInLobby; } // logged in to at least one server

    bool SendLobbyRequest(int group, int server, int code, const JVMessageTree& body);
    bool SendGameResults(int group, int server, const JVMessageTree& body);
    std::optional<JVQueuedMessage> NextMessage();
    bool PassesFilter(std::string_view product) const;

    // Called as soon as these messages arrive, not when events are reported: requests depend on them.
    void OnServerAddress();
    void OnServerClosed();
    void OnServerLogin();

    void CheckClosed(); // reports the end of the lobby, after all earlier events
    void OnConnectionLost();
    bool TellEvent(std::uint16_t event);

private:
    struct Events;

    std::unique_ptr<JVLobbyConnectionTable> mTable; // null outside the lobby
    std::set<std::string, std::less<>> mProducts;   // only their groups are reported; empty: all
    bool mIsInLobby = false;
    bool mLoginFlag = true;
    std::int16_t mLoginValue = 0;
};
