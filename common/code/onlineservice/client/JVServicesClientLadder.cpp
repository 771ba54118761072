#include "common/code/onlineservice/client/JVServiceNames.h"
#include "common/code/onlineservice/client/JVServicesClient.h"

namespace {
constexpr int kQueryCode = 1281;
}

JVMessageTree JVServicesClient::LadderQuery::MakeRequest(std::uint32_t id) const
{
    JVMessageTree selected;
    switch (selection) {
    case Selection::kPlayer:
    case Selection::kPlayerFlagged:
        selected = JVList(players.front(), count);
        break;
    case Selection::kRanks:
    case Selection::kRanksFlagged:
        selected = JVList(start, count);
        break;
    default:
        for (const std::string& player : players) {
            selected.AddString(player);
        }
    }
    return JVList(1, JVList(id, ladder, first, second, JVList(int(selection), selected),
                            JVList(JVList(), JVList(), JVList())));
}

void JVServicesClient::SetLadder(std::string_view name, int first, int second)
{
    mLadderQuery = LadderQuery{};
    mLadderQuery->ladder = name.substr(0, 32);
    mLadderQuery->first = first;
    mLadderQuery->second = second;
}

bool JVServicesClient::SelectPlayer(std::string_view name, int count, bool flag)
{
    if (count == 0 || !mLadderQuery) {
        return false;
    }
    mLadderQuery->selection = flag ? Selection::kPlayerFlagged : Selection::kPlayer;
    mLadderQuery->players = {std::string(name.substr(0, 32))};
    mLadderQuery->count = count;
    return true;
}

bool JVServicesClient::SelectPlayers(std::span<const std::string_view> names, bool flagA, bool flagB)
{
    if (names.empty() || !mLadderQuery) {
        return false;
    }
    mLadderQuery->selection = flagB   ? Selection::kPlayersB
                              : flagA ? Selection::kPlayersA
                                      : Selection::kPlayers;
    mLadderQuery->players.clear();
    for (const std::string_view name : names) {
        mLadderQuery->players.emplace_back(name.substr(0, 32));
    }
    mLadderQuery->count = int(names.size());
    return true;
}

bool JVServicesClient::SelectRanks(int start, int count, bool flag)
{
    if (count == 0 || !mLadderQuery) {
        return false;
    }
    mLadderQuery->selection = flag ? Selection::kRanksFlagged : Selection::kRanks;
    mLadderQuery->start = start;
    mLadderQuery->count = count;
    return true;
}

std::uint32_t JVServicesClient::SubmitLadderQuery()
{
    if (!mLadderQuery || !mTable) {
        return 0;
    }
    const std::uint32_t id = ++mLastLadderQuery;
    mLastLadderTime = JVSeconds();
    const JVMessageTree body = mLadderQuery->MakeRequest(id);
    if (mLadderUse == Use::kConnected) {
        SendLadderQuery(id, body);
        return id;
    }
    if (mLadderUse == Use::kIdle) {
        mLadderUse = Use::kConnecting;
        mLadderSearchTime = JVSeconds();
        if (!mTable->IsServiceReady(kLadderService)) {
            FindService(kLadderService);
        }
    }
    mWaitingQueries.emplace(id, body);
    return id;
}

void JVServicesClient::SendLadderQuery(std::uint32_t id, const JVMessageTree& body)
{
    if (const std::uint32_t request = mTable->SendRequest(kLadderService, kQueryCode, body); request != 0) {
        mSentQueries[request] = id;
    } else {
        mLadderListener->OnLadderQueryResult(kJVFail, kNoServiceServer, id);
    }
}

void JVServicesClient::PumpLadder(int milliseconds)
{
    constexpr int kMostAtOnce = 24;
    if (!mTable) {
        return;
    }
    if (mLadderUse == Use::kConnecting && IsSearchLost(kLadderService, mLadderSearchTime)) {
        OnLadderConnection(false);
    }
    if (mLadderUse == Use::kConnected && mWaitingQueries.empty()) {
        if (JVSeconds() - mLastLadderTime > kServiceIdle && HasOpenConnection()) {
            mTable->ReleaseService(kLadderService);
            mLadderUse = Use::kIdle;
        }
    }
    for (int i = 0; mLadderUse == Use::kConnected && !mWaitingQueries.empty() && i < kMostAtOnce; ++i) {
        const auto first = mWaitingQueries.extract(mWaitingQueries.begin());
        SendLadderQuery(first.key(), first.mapped());
    }
    mTable->PumpService(kLadderService, milliseconds);
}

void JVServicesClient::OnLadderConnection(bool isConnected)
{
    mLadderUse = isConnected ? Use::kConnected : Use::kIdle;
    if (!isConnected) {
        for (const auto& [id, body] : std::exchange(mWaitingQueries, {})) {
            mLadderListener->OnLadderQueryResult(kJVFail, kNoServiceServer, id);
        }
    }
}

void JVServicesClient::OnLadderClosed()
{
    OnLadderConnection(false);
    for (const auto& [request, id] : std::exchange(mSentQueries, {})) {
        mLadderListener->OnLadderQueryResult(kJVFail, kNoServiceServer, id);
    }
}

void JVServicesClient::OnLadderReply(JVFieldReader& in)
{
    enum Error { kWrongVersion = 63, kMalformed = 64 };
    const JVReply reply = in.TypedReply();
    const auto request = std::uint32_t(in.List(1).Number(2));
    const JVMessageTree& data = in.List(1).List(1).GetTree();
    const auto sent = mSentQueries.find(request);
    if (!in.IsGood() || sent == mSentQueries.end()) {
        return;
    }
    std::uint32_t id = sent->second;
    mSentQueries.erase(sent);
    if (!reply.IsDone()) {
        mLadderListener->OnLadderQueryResult(kJVFail, reply.error, id);
        return;
    }
    std::unique_ptr<JVLadderResult> result;
    switch (JVLadderResult::Parse(data, result)) {
    case JVLadderResult::kOk:
        id = std::uint32_t(result->GetId());
        mLadderResults.try_emplace(id, std::move(result));
        mLadderListener->OnLadderQueryResult(kJVSuccess, 0, id);
        break;
    case JVLadderResult::kMalformed:
        mLadderListener->OnLadderQueryResult(kJVFail, kMalformed, id);
        break;
    case JVLadderResult::kWrongVersion:
        mLadderListener->OnLadderQueryResult(kJVFail, kWrongVersion, id);
        break;
    default:
        mLadderListener->OnLadderQueryResult(kJVFail, 0, id);
    }
}

JVLadderResult* JVServicesClient::FindResult(std::uint32_t id) const
{
    const auto found = mLadderResults.find(id);
    return found == mLadderResults.end() ? nullptr : found->second.get();
}

void JVServicesClient::EndLadder()
{
    mLadderQuery.reset();
    mWaitingQueries.clear();
    mLadderResults.clear();
    if (HasOpenConnection()) {
        mTable->ReleaseService(kLadderService);
        mLadderUse = Use::kIdle;
    }
}
