#include "common/code/onlineservice/client/JVClient.h"

#include "common/code/onlineservice/client/JVClientCore.h"

JVClient::JVClient() : mCore(std::make_unique<JVClientCore>())
{
    mCore->router.SetListener(*this);
    mCore->friends.SetListener(*this);
    mCore->lobby.SetListener(*this);
    mCore->services.SetPersistentDataListener(*this);
    mCore->services.SetLadderListener(*this);
    mCore->clans.SetListener(*this);
    mCore->search.SetListener(*this);
}

JVClient::~JVClient() = default;

bool JVClient::ConnectRouter(std::string_view host, std::uint16_t port)
{
    return mCore->ConnectRouter(std::string(host), port);
}

bool JVClient::DisconnectRouter()
{
    return mCore->DisconnectRouter();
}

bool JVClient::Login(std::string_view user, std::string_view password, std::string_view product, bool flag)
{
    mCore->userName = user.substr(0, 15);
    mCore->product = product.substr(0, 32);
    return mCore->router.Login(user, password, product, flag);
}

bool JVClient::LoginWaitModule(std::string_view user)
{
    mCore->userName = user.substr(0, 15);
    return mCore->router.LoginWaitModule(user);
}

bool JVClient::JoinWaitModule()
{
    return mCore->router.JoinWaitModule();
}

bool JVClient::RequestPlayerInfo(std::string_view name)
{
    return mCore->router.RequestPlayerInfo(name);
}

bool JVClient::CreateAccount(std::string_view product, std::string_view user, std::string_view password,
                             std::string_view text3, std::string_view text4, std::string_view text5,
                             std::string_view text6)
{
    const std::string_view texts[] = {text3, text4, text5, text6};
    return mCore->router.CreateAccount(product, user, password, texts);
}

bool JVClient::ConnectFriends(int status, int mode)
{
    return mCore->ConnectFriends(status, mode);
}

bool JVClient::DisconnectFriends()
{
    return mCore->friends.Disconnect();
}

bool JVClient::AddFriend(std::string_view name, std::string_view text, int value)
{
    return mCore->friends.AddFriend(name, text, value);
}

bool JVClient::RemoveFriend(std::string_view name)
{
    return mCore->friends.RemoveFriend(name);
}

bool JVClient::RequestFriendList()
{
    return mCore->friends.RequestFriendList();
}

bool JVClient::SendPeerMessage(std::string_view name, std::span<const std::byte> data)
{
    return mCore->friends.SendPeerMessage(name, data);
}

bool JVClient::ChangeStatus(int status, int mode)
{
    return mCore->friends.ChangeStatus(status, mode);
}

bool JVClient::SetLadder(std::string_view name, int first, int second)
{
    if (!mCore->StartServices()) {
        return false;
    }
    mCore->services.SetLadder(name, first, second);
    return true;
}

bool JVClient::SelectPlayer(std::string_view name, int count)
{
    return mCore->services.SelectPlayer(name, count, false);
}

bool JVClient::SelectPlayers(std::span<const std::string_view> names)
{
    return mCore->services.SelectPlayers(names, true, false);
}

bool JVClient::SelectRanks(int start, int count)
{
    return mCore->services.SelectRanks(start, count, false);
}

bool JVClient::SelectRanksWithFlag(int start, int count)
{
    return mCore->services.SelectRanks(start, count, true);
}

std::uint32_t JVClient::SubmitLadderQuery()
{
    return mCore->StartServices() ? mCore->services.SubmitLadderQuery() : 0;
}

bool JVClient::GetRowCount(std::uint32_t query, std::uint32_t& count) const
{
    const JVLadderResult* result = mCore->services.FindResult(query);
    count = result ? result->RowCount() : count;
    return result != nullptr;
}

bool JVClient::SelectRow(std::uint32_t query, std::uint32_t row)
{
    JVLadderResult* result = mCore->services.FindResult(query);
    return result && result->SelectRow(row) == JVLadderResult::kOk;
}

bool JVClient::NextRow(std::uint32_t query)
{
    JVLadderResult* result = mCore->services.FindResult(query);
    return result && result->NextRow() == JVLadderResult::kOk;
}

bool JVClient::GetIntField(std::uint32_t query, std::string_view column, int& value) const
{
    const JVLadderResult* result = mCore->services.FindResult(query);
    return result && result->GetInt(column, value) == JVLadderResult::kOk;
}

bool JVClient::GetTextField(std::uint32_t query, std::string_view column, std::string& text) const
{
    constexpr std::size_t kLongest = 128;
    const JVLadderResult* result = mCore->services.FindResult(query);
    if (!result || result->GetText(column, text) != JVLadderResult::kOk) {
        return false;
    }
    text.resize(std::min(text.size(), kLongest));
    return true;
}

bool JVClient::ReleaseResult(std::uint32_t query)
{
    return mCore->services.ReleaseResult(query);
}

bool JVClient::EndLadder()
{
    mCore->services.EndLadder();
    mCore->StopUnusedServices();
    return true;
}

std::uint32_t JVClient::StartRemoteAlgorithm(std::string_view name)
{
    return mCore->services.StartRemoteAlgorithm(name);
}

std::uint32_t JVClient::RequestRemoteAlgorithm(int algorithm, std::span<const int> arguments,
                                               JVAlgorithmDone done, std::uint32_t& request)
{
    return mCore->StartServices()
               ? mCore->services.RequestRemoteAlgorithm(algorithm, arguments, std::move(done), request)
               : std::uint32_t(kRemoteAlgorithmBadReply);
}

std::uint32_t JVClient::EndRemoteAlgorithm()
{
    const std::uint32_t result = mCore->services.EndRemoteAlgorithm();
    mCore->StopUnusedServices();
    return result;
}

bool JVClient::StartClan(std::string_view product, std::string_view text)
{
    return mCore->StartServices() && mCore->clans.StartClan(product, text);
}

bool JVClient::EndClan()
{
    const bool isSent = mCore->clans.EndClan();
    mCore->StopUnusedServices();
    return isSent;
}

bool JVClient::RequestClan1803(int value)
{
    return mCore->clans.RequestClan1803(value);
}

bool JVClient::RequestClan1840(int value, std::uint8_t flag)
{
    return mCore->clans.RequestClan1840(value, flag);
}

bool JVClient::SendClanServiceRequest(std::string_view text)
{
    return mCore->clans.RequestClan1904(text);
}

bool JVClient::SetLanguage(std::string_view)
{
    return true; // the service has only one language
}

bool JVClient::StartServerSearch(std::string_view game, std::string_view player)
{
    return mCore->StartServerSearch(game, player);
}

bool JVClient::ResetServerSearch()
{
    return mCore->search.Reset();
}

bool JVClient::SearchServers(int limit, std::string_view sortKey, bool flag,
                             std::span<const JVSearchCriterion> criteria, int& query)
{
    return mCore->search.SearchServers(limit, sortKey, flag, criteria, query);
}
