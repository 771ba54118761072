#pragma once

#include "common/code/onlineservice/client/JVProxyClient.h"
#include "common/code/onlineservice/client/JVServerLink.h"

#include <map>

struct JVServiceName {
    std::string name;
    int first = 0, second = 0;
    bool operator==(const JVServiceName&) const = default;
};

// Connections to the services, which run on servers of their own. The router names the servers and opens the
// connections; then the links log in. Events on this side are reported as local messages.
class JVServiceConnectionTable {
public:
    JVServiceConnectionTable(JVServerLink& router, JVProxyListener& listener, std::string_view loginName,
                             std::string_view product);
    ~JVServiceConnectionTable();

    void AddConnection(int connection, const std::string& address, std::uint16_t port);
    bool AddService(int connection, const JVServiceName& service);

    bool OpenService(const JVServiceName& service);
    // Whether the service is wanted, and its connection is opening or open.
    bool IsServiceReady(const JVServiceName& service) const;
    // Returns the number of the request, or 0 if it isn't sent.
    std::uint32_t SendRequest(const JVServiceName& service, int code, const JVMessageTree& body);
    bool PumpService(const JVServiceName& service, int milliseconds);
    void ReleaseService(const JVServiceName& service);
    void OnServiceClosed(const JVServiceName& service);
    void TellUnreachable(const JVServiceName& service, int error);

    bool OnConnectionOpened(int connection);
    void OnConnectionFailed(int connection, int error);
    void SetConnectionOpen(int connection);
    bool TakeNotice(int connection, std::string_view service); // true once per service waiting for its login

    bool HasOpenConnection() const;
    void CloseAllConnections();
    std::optional<JVQueuedMessage> TakeLocalMessage();

private:
    enum State : std::uint8_t { kClosed, kOpening, kOpen };
    struct Entry {
        JVServiceName service;
        bool isWanted = false, isNotified = false;
    };
    struct Connection {
        std::unique_ptr<JVProxyClient> link;
        State state = kClosed;
        double askedAt = 0; // when the router was asked to open it
        bool isLoggingIn = false;
        std::vector<Entry> services;
    };
    using Connections = std::map<int, Connection>;

    Connections::iterator Find(const JVServiceName& service, State least);
    void Remove(Connections::iterator connection, const JVServiceName& service);
    void TellClosed(const Connection& connection);
    void Hold(const JVMessageTree& body);

    JVServerLink& mRouter;
    JVProxyListener& mListener;
    std::string mLoginName, mProduct;
    Connections mConnections;
    std::list<JVQueuedMessage> mLocalMessages;
};
