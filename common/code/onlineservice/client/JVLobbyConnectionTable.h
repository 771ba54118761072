#pragma once

#include "common/code/onlineservice/client/JVServerLink.h"

#include <map>

// Connections to the lobby's servers. The router provides a server's address; requests for it wait until its
// link has logged in. Events on this side, such as a lost server, are reported as local messages in the same
// form as the server's own.
class JVLobbyConnectionTable {
public:
    JVLobbyConnectionTable(JVServerLink& router, std::string_view loginName, std::string_view address,
                           std::string_view netmask);

    // Returns whether the request was sent or queued.
    bool SendLobbyRequest(int group, int server, int code, std::uint8_t classLow, const JVMessageTree& body);

    void OnLobbyServerAddress(int server, const std::string& address, std::uint16_t port, bool loginFlag,
                              std::int16_t loginValue);
    void OnLobbyServerLoggedIn(int server);
    void OnLobbyServerFailed(int server, int error);

    void AddGroup(int group, int server); // registers a group that this player may use
    void RemoveGroup(int group, int server);
    void CloseLobbyServer(int server);
    void CloseAllLobbyServers();
    bool PumpLobbyServers(); // false after 5 s without any server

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
        double askedAt = 0; // while opening
        std::vector<int> groups;
        double idleSince = 0; // 0: in use
        std::unique_ptr<JVServerLink> link;
    };
    struct Request {
        int group, server;
        std::uint8_t classLow;
        int code;
        JVMessageTree body;
    };
    struct LocalMessage {
        std::optional<int> group; // none if it concerns the whole server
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
