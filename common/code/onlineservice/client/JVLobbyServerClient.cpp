#include "common/code/onlineservice/client/JVLobbyServerClient.h"

#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

bool JVLobbyServerClient::Setup(JVServerLink& router, JVEventQueue& queue, std::string_view loginName,
                                std::string_view address, std::string_view netmask)
{
    if (loginName.empty()) {
        return false;
    }
    if (!mTable) {
        mTable = std::make_unique<JVLobbyConnectionTable>(router, loginName, address, netmask);
        SetConnection(router, queue);
    }
    return true;
}

void JVLobbyServerClient::Teardown()
{
    mTable.reset();
    Reset();
}

bool JVLobbyServerClient::Login(std::string_view product, bool flag, std::int16_t value)
{
    constexpr std::string_view kSeparators = "|;, \t\n";
    if (!product.empty()) {
        mProducts.clear();
        for (std::string_view rest = product; !rest.empty();) {
            const std::string_view word = rest.substr(0, rest.find_first_of(kSeparators));
            if (!word.empty()) {
                mProducts.emplace(word);
            }
            rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        }
    }
    mLoginFlag = flag;
    mLoginValue = value;
    return Send(kJVLobbyMessage, JVList(int(kJVLobbyLogin), JVList(product)));
}

bool JVLobbyServerClient::Disconnect()
{
    if (mTable) {
        mTable->CloseAllLobbyServers();
    }
    return mTable != nullptr;
}

bool JVLobbyServerClient::IsAlive()
{
    return mTable && mTable->PumpLobbyServers();
}

bool JVLobbyServerClient::SendLobbyRequest(int group, int server, int code, const JVMessageTree& body)
{
    return mTable && mTable->SendLobbyRequest(group, server, code, JVServerLink::kLobbyServer, body);
}

bool JVLobbyServerClient::SendGameResults(int group, int server, const JVMessageTree& body)
{
    return SendLobbyRequest(group, server, kJVLobbyResults, body);
}

std::optional<JVQueuedMessage> JVLobbyServerClient::NextMessage()
{
    if (!mTable) {
        return std::nullopt;
    }
    return mTable->HasLocalMessages() ? mTable->TakeLocalMessage() : mTable->PollLinks();
}

bool JVLobbyServerClient::PassesFilter(std::string_view product) const
{
    return mProducts.empty() || mProducts.contains(product);
}

void JVLobbyServerClient::OnServerAddress()
{
    const auto message = mQueue ? mQueue->Take(kJVLobbyServerAddress) : std::nullopt;
    if (!message || !mTable) {
        return;
    }
    JVFieldReader in(*message, kJVLobbyServerAddress);
    const JVReply reply = in.TypedReply();
    JVFieldReader fields = in.List(1).List(1);
    const int server = fields.Number(reply.IsDone() ? 0 : 1);
    const std::string address(reply.IsDone() ? fields.Text(1, 129) : "");
    const auto port = std::uint16_t(reply.IsDone() ? fields.Number(2) : 0);
    if (in.IsGood() && reply.IsDone()) {
        mTable->OnLobbyServerAddress(server, address, port, mLoginFlag, mLoginValue);
    } else if (in.IsGood()) {
        mTable->OnLobbyServerFailed(server, reply.error);
    }
}

void JVLobbyServerClient::OnServerClosed()
{
    const auto message = mQueue && mTable ? mQueue->Take(kJVLobbyServerGone) : std::nullopt;
    if (message) {
        JVFieldReader in(*message, kJVLobbyServerGone);
        const int server = in.List(1).Number(0);
        if (in.IsGood()) {
            mTable->CloseLobbyServer(server);
        }
    }
}

void JVLobbyServerClient::OnServerLogin()
{
    const auto message = mQueue && mTable ? mQueue->Take(kJVLobbyServerLogin) : std::nullopt;
    if (!message) {
        return;
    }
    // Servers send this as a plain reply or as a lobby message.
    JVFieldReader in(*message, kJVLobbyServerLogin);
    const bool isLobbyMessage = message->type == kJVLobbyMessage;
    const auto kind = JVReplyKind(isLobbyMessage ? in.Short(0) : message->type);
    JVFieldReader fields = isLobbyMessage ? in.List(1).List(1) : in.List(1);
    const int first = fields.Number(0);
    if (kind == kJVSuccess && in.IsGood()) {
        mTable->OnLobbyServerLoggedIn(first);
        mIsInLobby = true;
    } else if (kind == kJVFail) {
        const int server = fields.Number(1);
        if (in.IsGood()) {
            mTable->OnLobbyServerFailed(server, first);
        }
    }
}

void JVLobbyServerClient::CheckClosed()
{
    if (mTable && !mTable->HasLocalMessages() && !mTable->HasServers()) {
        GetListener().OnLobbyClosed();
        mIsInLobby = false;
    }
}

void JVLobbyServerClient::OnConnectionLost()
{
    if (mIsInLobby) {
        mCurrent.reset();
        CheckClosed();
    }
}
