#pragma once

#include "common/code/onlineservice/client/JVServerLink.h"

#include <map>

// The lobby is spread over several servers. The router tells where one is; requests for it wait until its
// link has logged in. What happens to a server on this side is told by messages of our own, like its answers.
class JVLobbyConnectionTable {
public:
    JVLobbyConnectionTable(JVServerLink& router, std::string_view loginName, std::string_view address,
                           std::string_view netmask);

    // Answers whether it was sent or waits.
    bool SendLobbyRequest(int group, int server, int code, std::uint8_t classLow, const JVMessageTree& body);

    void OnLobbyServerAddress(int server, const std::string& address, std::uint16_t port, bool loginFlag,
                              std::int16_t loginValue);
    void OnLobbyServerLoggedIn(int server);
    void OnLobbyServerFailed(int server, int error);

    void AddGroup(int group, int server); // one that this player may use
    void RemoveGroup(int group, int server);
    void CloseLobbyServer(int server);
    void CloseAllLobbyServers();
    bool PumpLobbyServers(); // false once there has been none for 5 s

    std::optional<JVQueuedMessage> TakeLocalMessage();
    std::optional<JVQueuedMessage> PollLinks();
    bool HasLocalMessages() const { return !mLocalMessages.empty(); }
    bool HasServers() const { return !mServers.empty(); }

private:
    enum State : std::uint8_t { kClosed, kOpening, kLoggedIn };
    struct Server {
        std::string address;
        std::uint16_t port = 0;
        State state = kClosed;
        std::vector<int> groups;
        double idleSince = 0; // 0: it is used
        std::unique_ptr<JVServerLink> link;
    };
    struct Request {
        int group, server;
        std::uint8_t classLow;
        int code;
        JVMessageTree body;
    };
    struct LocalMessage {
        std::optional<int> group; // none for what concerns the whole server
        int server;
        JVMessageTree body;
    };

    std::list<Request> TakeWaiting(int server);
    void HoldFailure(int group, int server, int code, int error);
    void HoldNotice(std::optional<int> group, int server, const JVMessageTree& body);
    static bool Send(const Server& server, const Request& request);

    JVServerLink& mRouter;
    std::string mLoginName, mAddress, mNetmask;
    std::map<int, Server> mServers;
    std::list<Request> mWaiting;
    std::list<LocalMessage> mLocalMessages;
    std::list<JVQueuedMessage> mReceived;
    double mIdleSince = 0;
};
