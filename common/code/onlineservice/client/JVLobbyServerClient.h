#pragma once

#include "common/code/onlineservice/client/JVListeners.h"
#include "common/code/onlineservice/client/JVLobbyConnectionTable.h"
#include "common/code/onlineservice/client/JVSubClient.h"

#include <set>

// Rooms and sessions. The router only leads the way; all else goes to the server that holds a group.
class JVLobbyServerClient : public JVSubClient<JVLobbyListener> {
public:
    bool Setup(JVServerLink& router, JVEventQueue& queue, std::string_view loginName,
               std::string_view address, std::string_view netmask);
    void Teardown();
    bool Login(std::string_view product, bool flag, std::int16_t value);
    bool Disconnect();
    bool IsAlive();
    bool IsInLobby() const { return mIsInLobby; } // at least one server has taken us

    bool SendLobbyRequest(int group, int server, int code, const JVMessageTree& body);
    bool SendGameResults(int group, int server, const JVMessageTree& body);
    std::optional<JVQueuedMessage> NextMessage();
    bool PassesFilter(std::string_view product) const;

    // These must not wait until the events are told: requests depend on them.
    void OnServerAddress();
    void OnServerClosed();
    void OnServerLogin();

    void CheckClosed(); // tells the end once all is told that came before it
    void OnConnectionLost();
    bool TellEvent(std::uint16_t event);

private:
    struct Events;

    std::unique_ptr<JVLobbyConnectionTable> mTable; // null outside the lobby
    std::set<std::string, std::less<>> mProducts;   // whose groups are told; none: all
    bool mIsInLobby = false;
    bool mLoginFlag = true;
    std::int16_t mLoginValue = 0;
};
