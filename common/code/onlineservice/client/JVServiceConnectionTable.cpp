#include "common/code/onlineservice/client/JVServiceConnectionTable.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

JVServiceConnectionTable::JVServiceConnectionTable(JVServerLink& router, JVProxyListener& listener,
                                                   std::string_view loginName, std::string_view product)
    : mRouter(router), mListener(listener), mLoginName(loginName.substr(0, 15)),
      mProduct(product.substr(0, 32))
{
}

JVServiceConnectionTable::~JVServiceConnectionTable() = default;

void JVServiceConnectionTable::Hold(const JVMessageTree& body)
{
    mLocalMessages.push_back({kJVServiceMessage, body, 0});
}

void JVServiceConnectionTable::TellUnreachable(const JVServiceName& service, int error)
{
    Hold(JVList(int(kJVServiceUnreachable), JVList(service.name, service.first, service.second, error)));
}

void JVServiceConnectionTable::TellClosed(const Connection& connection)
{
    for (const Entry& entry : connection.services) {
        if (entry.isWanted) {
            Hold(JVList(int(kJVServiceClosed),
                        JVList(entry.service.name, entry.service.first, entry.service.second)));
        }
    }
}

void JVServiceConnectionTable::AddConnection(int connection, const std::string& address, std::uint16_t port)
{
    const auto [added, isNew] = mConnections.try_emplace(connection);
    if (isNew) {
        added->second.link = std::make_unique<JVProxyClient>(address, port, mListener, connection);
    }
}

bool JVServiceConnectionTable::AddService(int connection, const JVServiceName& service)
{
    const auto found = mConnections.find(connection);
    if (found == mConnections.end() || std::ranges::count(found->second.services, service, &Entry::service)) {
        return false;
    }
    found->second.services.push_back({service});
    return true;
}

JVServiceConnectionTable::Connections::iterator JVServiceConnectionTable::Find(const JVServiceName& service,
                                                                               State least)
{
    return std::ranges::find_if(mConnections, [&](const auto& entry) {
        return entry.second.state >= least &&
               std::ranges::count(entry.second.services, service, &Entry::service) > 0;
    });
}

bool JVServiceConnectionTable::OpenService(const JVServiceName& service)
{
    const auto found = Find(service, kClosed);
    if (found == mConnections.end()) {
        TellUnreachable(service, kNoServiceServer);
        return false;
    }
    auto& [id, connection] = *found;
    std::ranges::find(connection.services, service, &Entry::service)->isWanted = true;
    if (connection.state == kOpen) { // reported as if it had just been opened
        Hold(JVList(int(kJVSuccess), JVList(int(kJVLoginWaitModule), JVList(id))));
    } else if (connection.state == kClosed) {
        if (!mRouter.SendOnLink(kJVServiceMessage, JVServerLink::kRouter,
                                JVList(int(kJVOpenConnection), JVList(id)))) {
            return false;
        }
        connection.state = kOpening;
        connection.askedAt = JVSeconds();
    }
    return true;
}

bool JVServiceConnectionTable::IsServiceReady(const JVServiceName& service) const
{
    return std::ranges::any_of(mConnections, [&](const auto& entry) {
        return entry.second.state != kClosed &&
               std::ranges::any_of(entry.second.services, [&](const Entry& offered) {
                   return offered.isWanted && offered.service == service;
               });
    });
}

std::uint32_t JVServiceConnectionTable::SendRequest(const JVServiceName& service, int code,
                                                    const JVMessageTree& body)
{
    const auto found = Find(service, kOpening);
    return found == mConnections.end() ? 0 : found->second.link->QueueRequest(code, body);
}

bool JVServiceConnectionTable::PumpService(const JVServiceName& service, int milliseconds)
{
    const auto found = Find(service, kOpening);
    if (found == mConnections.end()) {
        return false;
    }
    auto& [id, connection] = *found;
    if (connection.link->Pump(milliseconds)) {
        return true;
    }
    if (connection.state == kOpen) {
        TellClosed(connection);
        connection.state = kClosed;
    } else if (connection.isLoggingIn || JVSeconds() - connection.askedAt > gJVLongestAnswer) {
        OnConnectionFailed(id, kNoServiceProxy); // the proxy or the router no longer answers
    }
    return false;
}

void JVServiceConnectionTable::Remove(Connections::iterator connection, const JVServiceName& service)
{
    std::erase_if(connection->second.services, [&](const Entry& entry) { return entry.service == service; });
    if (connection->second.services.empty()) {
        connection->second.link->Close();
        mConnections.erase(connection);
    }
}

void JVServiceConnectionTable::ReleaseService(const JVServiceName& service)
{
    const auto found = Find(service, kOpening);
    if (found == mConnections.end()) {
        return;
    }
    if (std::ranges::find(found->second.services, service, &Entry::service)->isWanted) {
        Hold(JVList(int(kJVServiceClosed), JVList(service.name, service.first, service.second)));
    } else {
        Remove(found, service);
    }
}

void JVServiceConnectionTable::OnServiceClosed(const JVServiceName& service)
{
    if (const auto found = Find(service, kClosed); found != mConnections.end()) {
        Remove(found, service);
    }
}

bool JVServiceConnectionTable::OnConnectionOpened(int connection)
{
    const auto found = mConnections.find(connection);
    if (found == mConnections.end() || found->second.state != kOpening) { // the answer may come too late
        return false;
    }
    found->second.isLoggingIn = true;
    for (Entry& entry : found->second.services) {
        entry.isNotified = false;
    }
    if (!found->second.link->Login(mLoginName, mProduct)) {
        OnConnectionFailed(connection, kNoServiceProxy);
        return false;
    }
    return true;
}

void JVServiceConnectionTable::OnConnectionFailed(int connection, int error)
{
    const auto found = mConnections.find(connection);
    if (found == mConnections.end()) {
        return;
    }
    found->second.state = kClosed;
    found->second.isLoggingIn = false;
    for (const Entry& entry : found->second.services) {
        if (entry.isWanted) {
            TellUnreachable(entry.service, error);
        }
    }
}

void JVServiceConnectionTable::SetConnectionOpen(int connection)
{
    if (const auto found = mConnections.find(connection); found != mConnections.end()) {
        found->second.state = kOpen;
    }
}

bool JVServiceConnectionTable::TakeNotice(int connection, std::string_view service)
{
    const auto found = mConnections.find(connection);
    if (found == mConnections.end()) {
        return false;
    }
    for (Entry& entry : found->second.services) {
        if (entry.service.name == service && entry.isWanted && !entry.isNotified) {
            entry.isNotified = true;
            return true;
        }
    }
    return false;
}

bool JVServiceConnectionTable::HasOpenConnection() const
{
    return std::ranges::any_of(mConnections, [](const auto& entry) { return entry.second.state == kOpen; });
}

void JVServiceConnectionTable::CloseAllConnections()
{
    for (const auto& [id, connection] : mConnections) {
        TellClosed(connection);
    }
}

std::optional<JVQueuedMessage> JVServiceConnectionTable::TakeLocalMessage()
{
    if (mLocalMessages.empty()) {
        return std::nullopt;
    }
    std::optional<JVQueuedMessage> message = std::move(mLocalMessages.front());
    mLocalMessages.pop_front();
    return message;
}
