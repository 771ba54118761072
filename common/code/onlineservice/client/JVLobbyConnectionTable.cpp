#include "common/code/onlineservice/client/JVLobbyConnectionTable.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

namespace {

constexpr double kServerIdle = 30, kTableIdle = 5; // in seconds

enum Error { kNotConnected = 16, kLoginNotSent = 17, kUnknownServer = 19 };

} // namespace

JVLobbyConnectionTable::JVLobbyConnectionTable(JVServerLink& router, std::string_view loginName,
                                               std::string_view address, std::string_view netmask)
    : mRouter(router), mLoginName(loginName.substr(0, 15)), mAddress(address.substr(0, 128)),
      mNetmask(netmask.substr(0, 128))
{
}

bool JVLobbyConnectionTable::Send(const Server& server, const Request& request)
{
    return server.link &&
           server.link->SendOnLink(kJVLobbyMessage, request.classLow, JVList(request.code, request.body));
}

void JVLobbyConnectionTable::HoldNotice(std::optional<int> group, int server, const JVMessageTree& body)
{
    mLocalMessages.push_back({group, server, body});
}

// Replaces all messages about the server, so that only its last failure is reported.
void JVLobbyConnectionTable::HoldFailure(int group, int server, int code, int error)
{
    std::erase_if(mLocalMessages, [server](const LocalMessage& message) { return message.server == server; });
    HoldNotice(group, server, JVList(int(kJVFail), JVList(code, JVList(error, group))));
}

bool JVLobbyConnectionTable::SendLobbyRequest(int group, int server, int code, std::uint8_t classLow,
                                              const JVMessageTree& body)
{
    const auto found = mServers.find(server);
    if (found == mServers.end()) {
        HoldFailure(group, server, code, kUnknownServer);
        return true;
    }
    Server& target = found->second;
    const Request request{group, server, classLow, code, body};
    if (target.state == kLoggedIn) {
        target.idleSince = 0;
        return Send(target, request);
    }
    if (target.state == kClosed && mRouter.SendOnLink(kJVLobbyMessage, JVServerLink::kRouter,
                                                      JVList(int(kJVLobbyServerAddress), JVList(server)))) {
        target.state = kOpening;
        target.askedAt = JVSeconds();
    }
    mWaiting.push_back(request);
    return true;
}

void JVLobbyConnectionTable::OnLobbyServerAddress(int server, const std::string& address, std::uint16_t port,
                                                  bool loginFlag, std::int16_t loginValue)
{
    Server& target = mServers[server];
    target.address = address;
    target.port = port;
    if (target.link || target.state != kOpening) {
        return;
    }
    target.askedAt = JVSeconds();
    target.link = std::make_unique<JVServerLink>();
    if (!target.link->ConnectLink(address, port, server, JVServerLink::kKeepAlive,
                                  JVServerLink::kLobbyServer)) {
        OnLobbyServerFailed(server, kNotConnected);
    } else if (!target.link->SendOnLink(kJVLobbyServerLogin, JVServerLink::kLobbyServer,
                                        JVList(mLoginName, loginFlag, mAddress, mNetmask, loginValue))) {
        OnLobbyServerFailed(server, kLoginNotSent);
    }
}

// Takes a server's requests off the list first, as handling them may add new ones.
std::list<JVLobbyConnectionTable::Request> JVLobbyConnectionTable::TakeWaiting(int server)
{
    std::list<Request> taken;
    for (auto request = mWaiting.begin(); request != mWaiting.end();) {
        const auto next = std::next(request);
        if (request->server == server) {
            taken.splice(taken.end(), mWaiting, request);
        }
        request = next;
    }
    return taken;
}

void JVLobbyConnectionTable::OnLobbyServerLoggedIn(int server)
{
    const auto found = mServers.find(server);
    if (found == mServers.end()) {
        return;
    }
    found->second.state = kLoggedIn;
    for (const Request& request : TakeWaiting(server)) {
        Send(found->second, request);
    }
}

void JVLobbyConnectionTable::OnLobbyServerFailed(int server, int error)
{
    if (const auto found = mServers.find(server); found != mServers.end()) {
        found->second.state = kClosed;
        found->second.link.reset();
    }
    for (const Request& request : TakeWaiting(server)) {
        HoldFailure(request.group, server, request.code, error);
    }
}

void JVLobbyConnectionTable::AddGroup(int group, int server)
{
    std::vector<int>& groups = mServers[server].groups;
    if (std::ranges::find(groups, group) == groups.end()) {
        groups.push_back(group);
    }
}

void JVLobbyConnectionTable::RemoveGroup(int group, int server)
{
    if (const auto found = mServers.find(server); found != mServers.end()) {
        std::erase(found->second.groups, group);
    }
}

void JVLobbyConnectionTable::CloseLobbyServer(int server)
{
    const auto found = mServers.find(server);
    if (found == mServers.end()) {
        return;
    }
    for (const int group : found->second.groups) {
        HoldNotice(group, server, JVList(int(kJVLobbyGroupClosed), JVList(group, server)));
    }
    if (found->second.state == kLoggedIn) {
        HoldNotice({}, server, JVList(int(kJVLobbyServerClosed), JVList(server)));
    }
    mServers.erase(found);
    if (mServers.empty()) {
        HoldNotice({}, server, JVList(int(kJVLobbyClosed), JVList(server)));
    }
}

void JVLobbyConnectionTable::CloseAllLobbyServers()
{
    while (!mServers.empty()) {
        CloseLobbyServer(mServers.begin()->first);
    }
}

bool JVLobbyConnectionTable::PumpLobbyServers()
{
    const double now = JVSeconds();
    std::vector<int> lost;
    for (const auto& [id, server] : mServers) {
        const bool isSilent = server.state == kOpening && now - server.askedAt > gJVLongestAnswer;
        if (isSilent || (server.link && !server.link->IsLinkConnected())) {
            lost.push_back(id);
        }
    }
    for (const int id : lost) {
        if (mServers[id].state == kOpening) { // the server never answered: fails its waiting requests
            OnLobbyServerFailed(id, kNotConnected);
        } else {
            CloseLobbyServer(id);
        }
    }

    const auto hasBeenIdle = [now](double& since, double seconds) {
        since = since == 0 ? now : since;
        return now - since > seconds;
    };
    if (mServers.empty()) {
        return HasLocalMessages() || !hasBeenIdle(mIdleSince, kTableIdle);
    }
    mIdleSince = 0;
    for (auto& [id, server] : mServers) {
        if (server.state == kLoggedIn && server.groups.empty() &&
            hasBeenIdle(server.idleSince, kServerIdle)) {
            server.state = kClosed;
            server.idleSince = 0;
            server.link.reset();
        }
    }
    return true;
}

// Only the first of several messages about a group is reported.
std::optional<JVQueuedMessage> JVLobbyConnectionTable::TakeLocalMessage()
{
    if (mLocalMessages.empty()) {
        return std::nullopt;
    }
    const LocalMessage first = std::move(mLocalMessages.front());
    mLocalMessages.pop_front();
    std::erase_if(mLocalMessages, [&first](const LocalMessage& message) {
        return first.group && message.server == first.server && message.group == first.group;
    });
    return JVQueuedMessage{kJVLobbyMessage, first.body, first.server};
}

std::optional<JVQueuedMessage> JVLobbyConnectionTable::PollLinks()
{
    if (mReceived.empty()) {
        for (const auto& [id, server] : mServers) {
            if (auto message = server.link ? server.link->ReceiveFromLink() : std::nullopt) {
                mReceived.push_back(std::move(*message));
            }
        }
    }
    if (mReceived.empty()) {
        return std::nullopt;
    }
    std::optional<JVQueuedMessage> message = std::move(mReceived.front());
    mReceived.pop_front();
    return message;
}
