#include "code/data/StringHash.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/framework/BFMessageIds.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFGameInfoMgr.h"
#include "common/code/network/BFNetworkMgr.h"

#include <algorithm>
#include <cstdlib>
#include <deque>

namespace {

// Search criteria together with their values, as the list only holds references to them.
class Criteria {
public:
    enum Comparison { kEqual, kNotEqual, kAtLeast };
    void Add(const char* name, Comparison comparison, int value)
    {
        mValues.push_back(value);
        mList.push_back({name, comparison, {&mValues.back(), 1}});
    }
    void AddSquad(const char* name, int squad)
    {
        if (squad == 0) {
            Add(name, kNotEqual, -1); // any squad
        } else if (squad >= -1) {
            Add(name, kEqual, squad);
        }
    }
    std::span<const JVSearchCriterion> Get() const { return mList; }

private:
    std::deque<int> mValues; // a deque, as its elements never move
    std::vector<JVSearchCriterion> mList;
};

bool IsCounted(int gameType) // whether the service keeps statistics for this type
{
    return gameType != 4 && gameType != 5;
}

// "12", "0x0C" or "014"; true only when the whole text is a number.
bool ParseWholeNumber(const std::string& text, std::int32_t& number)
{
    char* end = nullptr;
    const long long value = std::strtoll(text.c_str(), &end, 0);
    if (text.empty() || *end != '\0') {
        return false;
    }
    number = std::int32_t(value); // addresses may be signed or unsigned
    return true;
}

// Reads a host's location from a search result; false if any part of it is invalid.
bool ReadLocation(std::span<const JVSearchCell> row, LobbyLocation& location, std::string& host)
{
    std::int32_t address = 0, port = 0, innerAddress = 0, innerPort = 0;
    const struct {
        std::string_view name;
        std::int32_t& value;
        bool mayBeZero;
    } kFields[] = {{"IP", address, false},
                   {"PORT", port, false},
                   {"INTERNAL_IP", innerAddress, false},
                   {"INTERNAL_PORT", innerPort, false},
                   {"SERVER_ID", location.server, true},
                   {"ROOM_ID", location.room, true},
                   {"PARENT_ID", location.parent, true}};
    for (const JVSearchCell& cell : row) {
        if (cell.name == "HOST_NAME") {
            host = cell.value;
        }
        const auto* field =
            std::ranges::find(kFields, cell.name, [](const auto& entry) { return entry.name; });
        if (field != std::end(kFields) &&
            (!ParseWholeNumber(cell.value, field->value) || (field->value == 0 && !field->mayBeZero))) {
            return false;
        }
    }
    location.state = LobbyLocation::kInGame;
    location.address = std::uint32_t(address);
    location.port = std::uint16_t(port);
    location.innerAddress = std::uint32_t(innerAddress);
    location.innerPort = std::uint16_t(innerPort);
    return address != 0 && innerAddress != 0;
}

} // namespace

bool OzeLobbyClient::SearchServers(std::uint32_t& request, int map, int gameType, int ranked, int players,
                                   int respawn, int rounds, int seconds, int password, int squadA, int squadB)
{
    constexpr int kMostAnswers = 50;
    if (!mIsSearchReady || mWorker) {
        return false;
    }
    Criteria criteria;
    if (map != -1) {
        criteria.Add("MAP_NAME", Criteria::kEqual, map);
    }
    const std::pair<const char*, int> kSettings[] = {{"GAME_TYPE", gameType},    {"RANKED_DB", ranked},
                                                     {"PLAYER_LIMIT", players},  {"RESPAWN_ALLOWED", respawn},
                                                     {"ROUNDS", rounds},         {"TIME_LIMIT", seconds},
                                                     {"GAME_PASSWORD", password}};
    for (const auto& [name, value] : kSettings) {
        if (value >= 0) {
            criteria.Add(name, Criteria::kEqual, value);
        }
    }
    criteria.AddSquad("SQUAD_A", squadA);
    criteria.Add("OPEN_SLOTS", Criteria::kAtLeast, 1);
    criteria.AddSquad("SQUAD_B", squadB);
    int query = 0;
    const bool isSent = JVClient::SearchServers(kMostAnswers, "DISTANCE", false, criteria.Get(), query);
    request = std::uint32_t(query);
    return isSent;
}

bool OzeLobbyClient::SearchServersBySquad(std::uint32_t& request1, std::uint32_t& request2, int map,
                                          int gameType, int ranked, int players, int respawn, int rounds,
                                          int seconds, int password, int squadMode, int squad)
{
    enum Mode { kNoSquads, kThisSquad, kThisAgainstNone };
    const auto search = [&](std::uint32_t& request, int squadA, int squadB) {
        return SearchServers(request, map, gameType, ranked, players, respawn, rounds, seconds, password,
                             squadA, squadB);
    };
    request1 = request2 = 0;
    if (squadMode < 0) {
        return search(request1, 0, kWithOrWithoutSquad);
    }
    switch (squadMode) {
    case kNoSquads:
        return search(request1, -1, -1);
    case kThisSquad:
        if (squad <= 0) {
            return search(request1, 0, -1);
        } else {
            const bool isFirstSent = search(request1, squad, kWithOrWithoutSquad);
            return search(request2, kWithOrWithoutSquad, squad) && isFirstSent;
        }
    case kThisAgainstNone:
        return search(request1, squad, -1);
    default:
        return true;
    }
}

void OzeLobbyClient::OnSearchRows(int, std::int32_t result, std::span<const JVSearchCell> row, bool isLast)
{
    constexpr std::uint32_t kToldBits = 0x8000FFFF;
    if (isLast) {
        Later([result, count = std::int32_t(row.size())] {
            PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbySearchAnswered), result >= 0,
                            std::int32_t(std::uint32_t(result) & kToldBits), count);
        });
    }
    LobbyLocation location;
    std::string host;
    if (result < 0 || !ReadLocation(row, location, host)) {
        return;
    }
    // NAT hole punching: tells the host our address, so that it can open its router for our queries.
    const LobbyPlayerAddress place = GetOwnPlace();
    const LobbyVisitor visitor{.address = place.address, .port = place.port};
    if (!SendPeerMessage(host, std::as_bytes(std::span(&visitor, 1)))) {
        return;
    }
    Later([location, name = BFString(host)] {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(&location);
        PostToLocalSlot(kMsgLobbyEvent, std::uint32_t(kLobbyHostFound), true, name,
                        std::span(bytes, sizeof(location)));
    });
}

// Adds the game's host to the list of hosts, which then asks it for the game's details.
bool OzeLobbyClient::JoinSearchResult(const LobbyLocation& location)
{
    BFGameInfoMgr* const hosts = BFGameInfoMgr::Get();
    if (!hosts || location.state != LobbyLocation::kInGame) {
        return false;
    }
    mFoundGames[{location.room, location.server}] = location;
    const BFAddress join =
        MakeAddress({location.address, location.port, location.innerAddress, location.innerPort});
    BFAddress query;
    query.SetWithKind(BFAddress::kUnreliable, join, BFAddress::kHostInfoPort);
    hosts->AddHost(join, query, BFGameInfoMgr::kFromService,
                   {location.server, location.room, location.parent});
    return true;
}

bool OzeLobbyClient::PublishServerInfo()
{
    constexpr std::size_t kLongest = 254;
    if (!IsHosting()) {
        return false;
    }
    const OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
    const UIMissionData* mission =
        OzeDataMgr::Get() ? OzeDataMgr::Get()->FindUIMissionData(info.mCurrentMap) : nullptr;
    const LobbyPlayerAddress place = GetOwnPlace();
    const bool isDedicated = BFNetworkMgr::Get() && BFNetworkMgr::Get()->IsDedicatedServer();
    const int limit = info.mMaxPlayers, players = int(info.CountTeamedSlots());
    const std::pair<const char*, int> kValues[] = {
        {"GAME_TYPE", info.mGameType},
        {"PLAYER_LIMIT", limit},
        {"CURRENT_PLAYERS", players},
        {"RESPAWN_ALLOWED", info.mAllowRespawns},
        {"ROUNDS", info.GetNumberOfRounds()},
        {"TIME_LIMIT", int(info.mTimeLimit)},
        {"MAP_NAME", mission ? int(BFStringHash(mission->mFileName.View())) : 0},
        {"SQUAD_A", mSquadA},
        {"SQUAD_B", mSquadB},
        {"IP", int(place.address)},
        {"PORT", int(place.port)},
        {"INTERNAL_IP", int(place.innerAddress)},
        {"INTERNAL_PORT", int(place.innerPort)},
        {"GAME_PASSWORD", mGamePassword.IsEmpty() ? 0 : 1},
        {"OPEN_SLOTS", limit - players},
        {"RANKED_DB", info.mIsRanked ? 1 : 0},
    };
    std::string text;
    for (const auto& [name, value] : kValues) {
        text += (text.empty() ? "" : ",") + std::string(name) + ':' + std::to_string(value);
    }
    text.resize(std::min(text.size(), kLongest));
    if (text == mPublishedInfo) {
        return true;
    }

    JVGroupUpdate update;
    update.flag3 = IsCounted(info.mGameType);
    update.number1 = limit + (isDedicated ? 1 : 0);
    update.info = std::as_bytes(std::span(text.c_str(), text.size() + 1));
    const bool isSent = LobbyRequest31(mSession.id, mSession.server, update);
    mPublishedInfo = isSent ? text : std::string();
    return isSent;
}
