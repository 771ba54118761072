#include "common/code/onlineservice/client/JVServicesClient.h"

#include "common/code/onlineservice/client/JVClanClient.h"
#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

namespace {

enum Service { kData = 4, kLadder, kAlgorithm, kClans }; // the high byte of a reply's code

JVServiceName ReadService(JVFieldReader& in, std::uint32_t index)
{
    return {std::string(in.Text(index, 33)), in.Short(index + 1), in.Short(index + 2)};
}

} // namespace

bool JVServicesClient::Start(JVServerLink& router, JVEventQueue& queue, JVProxyListener& listener,
                             std::string_view player, std::string_view product)
{
    if (!mTable) {
        mRouter = &router;
        mQueue = &queue;
        mPlayer = player.substr(0, 15);
        mTable = std::make_unique<JVServiceConnectionTable>(router, listener, mPlayer, product);
    }
    return true;
}

void JVServicesClient::Stop()
{
    mTable.reset();
    if (mQueue) {
        mQueue->Clear();
    }
    mRouter = nullptr;
    mQueue = nullptr;
    OnLadderClosed(); // fails waiting requests, which would get no reply
    if (mAlgorithmUse != Use::kNone) {
        OnRemoteAlgorithmLost();
    }
}

bool JVServicesClient::FindService(const JVServiceName& service) const
{
    return mRouter && mRouter->SendOnLink(
                          kJVServiceMessage, JVServerLink::kRouter,
                          JVList(int(kJVFindService), JVList(service.name, service.first, service.second)));
}

// Whether the router hasn't named the service's servers in time. Connecting to them has limits of its own.
bool JVServicesClient::IsSearchLost(const JVServiceName& service, double start) const
{
    return !mTable->IsServiceReady(service) && JVSeconds() - start > gJVLongestAnswer;
}

std::optional<JVQueuedMessage> JVServicesClient::NextMessage()
{
    return mTable ? mTable->TakeLocalMessage() : std::nullopt;
}

void JVServicesClient::OnFindServiceReply()
{
    const auto message = mTable ? mQueue->Take(kJVFindService) : std::nullopt;
    if (!message) {
        return;
    }
    JVFieldReader in(*message, kJVFindService);
    const JVReply reply = in.TypedReply();
    JVFieldReader fields = in.List(1).List(1);
    const JVServiceName service = ReadService(fields, reply.IsDone() ? 0 : 1);
    if (!in.IsGood()) {
        return;
    }
    if (!reply.IsDone()) {
        mTable->TellUnreachable(service, kNoServiceServer);
        return;
    }
    JVFieldReader servers = fields.List(3);
    for (std::uint32_t i = 0; servers.IsList(i); ++i) {
        JVFieldReader server = servers.List(i);
        const int connection = std::uint16_t(server.Short(0));
        const std::string address(server.Text(1, 129));
        const auto port = std::uint16_t(server.Short(2));
        if (!in.IsGood()) {
            return;
        }
        mTable->AddConnection(connection, address, port);
        mTable->AddService(connection, service);
    }
    mTable->OpenService(service);
}

void JVServicesClient::OnOpenConnectionReply()
{
    const auto message = mTable ? mQueue->Take(kJVOpenConnection) : std::nullopt;
    if (!message) {
        return;
    }
    JVFieldReader in(*message, kJVOpenConnection);
    const JVReply reply = in.TypedReply();
    const int connection = std::uint16_t(in.List(1).List(1).Short(reply.IsDone() ? 0 : 1));
    if (in.IsGood() && reply.IsDone()) {
        mTable->OnConnectionOpened(connection);
    } else if (in.IsGood()) {
        mTable->OnConnectionFailed(connection, reply.error);
    }
}

bool JVServicesClient::TellEvent(std::uint16_t event)
{
    const auto message = mTable ? mQueue->Take(event) : std::nullopt;
    if (!message) {
        return false;
    }
    JVFieldReader in(*message, event);
    switch (event) {
    case kJVLoginWaitModule:
        OnConnectionLogin(in);
        break;
    case kJVServiceUnreachable:
        OnServiceUnreachable(in);
        break;
    case kJVServiceClosed:
        OnServiceClosedEvent(in);
        break;
    case kJVJoinWaitModule: // intermediate steps of connecting
    case kJVLogin:
        break;
    case kJVClanNotice:
        break; // the actual reply follows
    default:
        RouteServiceReply(in, event);
    }
    return in.IsGood();
}

void JVServicesClient::RouteServiceReply(JVFieldReader& in, std::uint16_t code)
{
    switch (code >> 8) {
    case kData:
        return OnPersistentDataReply(in, code);
    case kLadder:
        return OnLadderReply(in);
    case kAlgorithm:
        return OnRemoteAlgorithmReply(in);
    case kClans:
        mClans->OnClanReply(in, code);
    }
}

void JVServicesClient::OnConnectionLogin(JVFieldReader& in)
{
    enum Result { kLoggedIn = 3, kRefused };
    const JVReply reply = in.TypedReply();
    const int connection = std::uint16_t(in.List(1).List(1).Short(reply.IsDone() ? 0 : 1));
    if (!in.IsGood()) {
        return;
    }
    if (reply.IsDone()) {
        mTable->SetConnectionOpen(connection);
    }
    mRouter->SendOnLink(kJVServiceMessage, JVServerLink::kRouter,
                        JVList(JVList(int(reply.IsDone() ? kLoggedIn : kRefused), connection)));
    if (mTable->TakeNotice(connection, kLadderService.name)) {
        OnLadderConnection(reply.IsDone());
    }
    if (mTable->TakeNotice(connection, kDataService.name)) {
        mDataListener->OnPersistentDataConnection(reply.kind, reply.error);
    }
    if (mTable->TakeNotice(connection, kAlgorithmService.name)) {
        OnRemoteAlgorithmConnection(reply.IsDone());
    }
    if (mTable->TakeNotice(connection, kClanService.name)) {
        mClans->SendLogin();
    }
}

void JVServicesClient::OnServiceUnreachable(JVFieldReader& in)
{
    JVFieldReader fields = in.List(1);
    const JVServiceName service = ReadService(fields, 0);
    const int error = fields.Number(3);
    if (!in.IsGood()) {
        return;
    }
    if (service.name == kLadderService.name) {
        OnLadderConnection(false);
    } else if (service.name == kDataService.name) {
        mDataListener->OnPersistentDataConnection(kJVFail, error);
    } else if (service.name == kAlgorithmService.name) {
        OnRemoteAlgorithmConnection(false);
    } else if (service.name == kClanService.name) {
        mClans->OnUnreachable(error);
    }
}

void JVServicesClient::OnServiceClosedEvent(JVFieldReader& in)
{
    JVFieldReader fields = in.List(1);
    const JVServiceName service = ReadService(fields, 0);
    if (in.Short(0) != kJVServiceClosed || !in.IsGood()) { // ignores replies with the same number
        return;
    }
    if (service.name == kLadderService.name) {
        OnLadderClosed();
    } else if (service.name == kDataService.name) {
        mDataListener->OnPersistentDataClosed();
    } else if (service.name == kAlgorithmService.name) {
        OnRemoteAlgorithmLost();
    } else if (service.name == kClanService.name) {
        mClans->GetListener().OnClanDisconnected(kJVSuccess, 0);
    }
    mTable->OnServiceClosed(service);
}

void JVServicesClient::OnPersistentDataReply(JVFieldReader& in, std::uint16_t code)
{
    enum { kRead = 1025, kWritten };
    const JVReply reply = in.TypedReply();
    const int request = in.List(1).Number(2);
    if (code == kWritten) {
        in.List(1).List(1);
        in.Tell(*mDataListener, &JVPersistentDataListener::OnPersistentDataWritten, reply.kind, reply.error,
                request);
    } else if (code == kRead) {
        JVFieldReader fields = in.List(1).List(1);
        const int length = reply.IsDone() && fields.IsNumber(1) ? fields.Number(1) : 0;
        const auto data = length != 0 ? fields.Bytes(0) : std::span<const std::byte>();
        if (data.size() == std::size_t(length)) {
            in.Tell(*mDataListener, &JVPersistentDataListener::OnPersistentDataRead, reply.kind, reply.error,
                    request, data);
        }
    }
}
