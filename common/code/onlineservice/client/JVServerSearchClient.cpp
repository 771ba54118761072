#include "common/code/onlineservice/client/JVServerSearchClient.h"

#include "common/code/onlineservice/client/JVRequests.h"

#include <limits>

namespace {

constexpr std::size_t kCellSize = 33;
constexpr std::uint32_t kSearchesEnded = 0x80006227; // an error code that ends all searches
enum Status { kColumns, kRows, kLastRows, kNoMoreRows };

// Search messages contain texts as bytes, with or without a final zero.
std::string ReadText(JVFieldReader& in, std::uint32_t index, std::size_t capacity)
{
    const auto bytes = in.Bytes(index);
    if (bytes.size() > capacity) {
        in.Spoil();
        return {};
    }
    const std::string text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return text.substr(0, text.find('\0'));
}

} // namespace

bool JVServerSearchClient::Start(JVServerLink& connection, JVEventQueue& queue, std::string_view game,
                                 std::string_view player)
{
    constexpr std::size_t kLongestGame = 32, kLongestPlayer = 15;
    if (game.size() > kLongestGame || player.size() > kLongestPlayer || !SetConnection(connection, queue)) {
        return false;
    }
    mColumns.clear();
    mGame = game;
    mPlayer = player;
    RequestProfile();
    return true;
}

bool JVServerSearchClient::Reset()
{
    mColumns.clear();
    mGame.clear();
    mPlayer.clear();
    mProfile = {};
    return JVSubClient::Reset();
}

bool JVServerSearchClient::RequestProfile() const
{
    return Send(kJVSearchProfile, JVList(1, JVList(mPlayer)));
}

bool JVServerSearchClient::SearchServers(int limit, std::string_view sortKey, bool flag,
                                         std::span<const JVSearchCriterion> criteria, int& query)
{
    if (!HasConnection()) {
        return false;
    }
    query = mLastQuery = mLastQuery >= std::numeric_limits<int>::max() - 1 ? 1 : mLastQuery + 1;
    JVMessageTree wanted;
    for (const JVSearchCriterion& criterion : criteria) {
        JVMessageTree values;
        for (const int value : criterion.values) {
            values.AddNumber(value);
        }
        wanted.AddList(JVList(criterion.name, criterion.comparison, values));
    }
    const bool isSent =
        Send(kJVSearchServers, JVList(query, JVList(mGame, limit, sortKey, flag, mProfile[0], mProfile[1],
                                                    mProfile[2], mProfile[3], mProfile[4], wanted)));
    if (mProfile[0].empty()) {
        RequestProfile();
    }
    return isSent;
}

bool JVServerSearchClient::TellEvent(std::uint16_t event)
{
    static constexpr Row<JVServerSearchClient> kEvents[] = {
        {kJVSearchProfile, [](JVServerSearchClient& self, JVFieldReader& in) { self.ReadProfile(in); }},
        {kJVSearchServers, [](JVServerSearchClient& self, JVFieldReader& in) { self.ReadAnswer(in); }},
    };
    return Tell<JVServerSearchClient>(*this, kEvents, event);
}

void JVServerSearchClient::ReadProfile(JVFieldReader& in)
{
    static constexpr std::size_t kCapacities[] = {4, 3, 129, 129, 257};
    in.Answer();
    JVFieldReader values = in.List(1).List(1);
    std::array<std::string, 5> profile;
    for (std::uint32_t i = 0; i < profile.size(); ++i) {
        profile[i] = ReadText(values, i, kCapacities[i]);
    }
    if (in.IsGood()) {
        mProfile = std::move(profile);
    }
}

void JVServerSearchClient::ReadAnswer(JVFieldReader& in)
{
    const JVReplyKind kind = in.Answer();
    JVFieldReader answer = in.List(1);
    const int query = answer.Number(0);
    JVFieldReader content = answer.List(1);
    const int code = content.Number(0);
    if (kind == kJVFail) {
        if (in.IsGood() && std::uint32_t(code) == kSearchesEnded) {
            if (mColumns.empty() && query < 0) {
                return;
            }
            mColumns.clear();
        }
        in.Tell(GetListener(), &JVSearchListener::OnSearchRows, query, code, std::span<JVSearchCell>(), true);
        return;
    }
    JVFieldReader rows = content.List(1);
    if (code == kColumns) {
        JVFieldReader names = rows.List(0);
        std::vector<std::string> columns(names.Count());
        for (std::uint32_t i = 0; i < columns.size(); ++i) {
            columns[i] = ReadText(names, i, kCellSize);
        }
        if (in.IsGood()) {
            mColumns[query] = std::move(columns);
        }
    } else if (code == kRows || code == kLastRows) {
        TellRows(query, rows, code == kLastRows);
    } else {
        in.Tell(GetListener(), &JVSearchListener::OnSearchRows, query, 0, std::span<JVSearchCell>(), true);
    }
}

// Reports one part of the rows. If any row is damaged, the whole part is dropped.
void JVServerSearchClient::TellRows(int query, JVFieldReader& rows, bool isLastPart)
{
    const auto columns = mColumns.find(query);
    std::vector<std::vector<JVSearchCell>> table(rows.Count());
    for (std::uint32_t i = 0; i < table.size(); ++i) {
        JVFieldReader row = rows.List(i);
        if (columns == mColumns.end() || row.Count() == 0 || row.Count() != columns->second.size()) {
            rows.Spoil();
            return;
        }
        for (std::uint32_t j = 0; j < row.Count(); ++j) {
            table[i].push_back({columns->second[j], ReadText(row, j, kCellSize)});
        }
    }
    if (!rows.IsGood()) {
        return;
    }
    if (isLastPart && columns != mColumns.end()) {
        mColumns.erase(columns);
    }
    for (std::size_t i = 0; i < table.size(); ++i) {
        GetListener().OnSearchRows(query, 0, table[i], isLastPart && i + 1 == table.size());
    }
    if (table.empty()) {
        GetListener().OnSearchRows(query, 0, {}, isLastPart);
    }
}
