/*
 * Answers the requests that are neither lobby nor service messages: accounts, friends, messages
 * between players and the search for games. A player logs in at the router, is sent on to the wait
 * module, and gets from there the port of the service module; each is a separate connection with
 * its own Client. A player counts as online through the name on the wait module's connection, so
 * logging in at the router alone doesn't change the status that friends see. Names pass through
 * Spell first, because later comparisons are exact.
 */
#include "tools/lobby/Service.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>
#include <cstdlib>

namespace {

enum Error {
    kNameTaken = 1,
    kBadName = 2,
    kAlreadyHere = 3,
    kWrongPassword = 5,
    kNotSecure = 6,
    kNoSuchPlayer = 14,
    kKnownFriend = 15
};

using Cells = std::map<std::string, std::string>; // a game's values by column

// "KEY:VALUE,KEY:VALUE"
Cells ReadPublished(const JVBytes& bytes)
{
    Cells cells;
    std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    text = text.substr(0, text.find('\0'));
    while (!text.empty()) {
        const std::string_view pair = text.substr(0, text.find(','));
        // The last pair has no comma after it, and remove_prefix must not go beyond the end of the
        // text.
        text.remove_prefix(std::min(pair.size() + 1, text.size()));
        // Only the first colon separates, so a value may contain more of them. A pair without a
        // colon is skipped, and a repeated key keeps its last value.
        if (const std::size_t colon = pair.find(':'); colon != std::string_view::npos) {
            cells[std::string(pair.substr(0, colon))] = pair.substr(colon + 1);
        }
    }
    return cells;
}

// A criterion is {column, comparison, {value}}.
bool Fits(const Cells& cells, const JVMessageTree& criteria)
{
    enum Comparison { kEqual, kNotEqual, kAtLeast };
    // All criteria must hold, so an empty list fits every game.
    for (std::uint32_t i = 0; i < criteria.Count(); ++i) {
        const JVMessageTree *criterion = nullptr, *values = nullptr;
        std::string column;
        std::int32_t comparison = 0, wanted = 0;
        if (!criteria.GetList(criterion, i) || !criterion->GetText(column, 0) ||
            !criterion->GetNumber(comparison, 1) || !criterion->GetList(values, 2) ||
            !values->GetNumber(wanted, 0)) {
            // A criterion that can't be read fits no game.
            return false;
        }
        const auto cell = cells.find(column);
        // A column that the game hasn't published counts as 0, as does text that doesn't start
        // with a number. With "SLOTS:8", at least 4 fits; without SLOTS it doesn't.
        const std::int32_t value = cell == cells.end() ? 0 : std::atoi(cell->second.c_str());
        const bool fits = comparison == kEqual      ? value == wanted
                          : comparison == kNotEqual ? value != wanted
                                                    : value >= wanted;
        if (!fits) {
            return false;
        }
    }
    return true;
}

} // namespace

std::string Service::Spell(const std::string& name) const // the account's own spelling; names ignore case
{
    // A name without an account comes back unchanged.
    const auto account = mAccounts.find(name);
    return account == mAccounts.end() ? name : account->first;
}

bool Service::IsOnline(const std::string& name) const
{
    // Compares exactly, so callers pass the account's spelling.
    return std::ranges::any_of(mClients, [&name](const Client& client) {
        return client.role == kWaitModule && client.name == name;
    });
}

void Service::LogIn(Client& client, int request, const JVTreeMessage& message)
{
    const JVMessageTree& tree = message.GetTree();
    const bool isNew = request == kJVNewUser; // its fields come after the product
    constexpr std::size_t kLongestName = 15;  // the game's own limit
    std::string name, password;
    tree.GetText(name, isNew ? 1 : 0);
    tree.GetText(password, isNew ? 2 : 1);
    // Names and passwords are checked at the router only; on other connections the request just
    // succeeds.
    if (client.role != kRouter) {
        return Done(client, request, {});
    }
    if (message.GetKind() != JVMessageKind::SecureTree) {
        return Failed(client, request, kNotSecure);
    }
    if (name.empty() || name.size() > kLongestName) {
        return Failed(client, request, kBadName);
    }
    // An existing account is left as it is, with its own password. For a free name the comparison
    // below is with the password just stored, so it passes.
    const auto [account, wasFree] = mAccounts.try_emplace(name, password); // new players get an account
    if (isNew && !wasFree) {
        Failed(client, request, kNameTaken);
    } else if (account->second != password) {
        Failed(client, request, kWrongPassword);
    } else if (IsOnline(account->first)) {
        Failed(client, request, kAlreadyHere);
    } else {
        Done(client, request, {});
    }
}

void Service::AnswerRouter(Client& client, int request, const JVTreeMessage& message)
{
    const JVMessageTree& tree = message.GetTree();
    std::string name;
    tree.GetText(name, 0);
    // Requests that don't start with a text leave the name empty, and it stays so here.
    name = Spell(name);
    switch (request) {
    case kJVNewUser:
    case kJVLogin:
        return LogIn(client, request, message);
    case kJVLoginWaitModule:
        // Has to come before the name is set below, or the client would find itself online.
        if (client.role == kWaitModule && IsOnline(name)) {
            return Failed(client, request, kAlreadyHere);
        }
        client.name = name;
        // Makes Service::Update tell the friends of this player at the end of its pass.
        mHasChanged = true;
        return Done(client, request, {});
    case kJVJoinWaitModule:
        // The router sends the player on to the wait module; asked elsewhere, the same request
        // leads to the service module. Both use the address at which this client reached the
        // machine.
        return Done(client, request,
                    client.role == kRouter
                        ? JVList(client.host, JVWord(mListeners[kWaitModule].GetPort()))
                        : JVList("ticket", client.host, mListeners[kServiceModule].GetPort()));
    case kJVPlayerInfo:
        return Done(client, request, JVList(name, name, "", "", "", "", ""));
    case kJVAddFriend:
    case kJVDelFriend:
        if (!mAccounts.contains(name)) {
            return Failed(client, request, kNoSuchPlayer);
        }
        // Removing somebody who isn't a friend succeeds too; adding a friend twice is an error.
        if (request == kJVDelFriend) {
            mFriends[client.name].erase(name);
        } else if (!mFriends[client.name].insert(name).second) {
            return Failed(client, request, kKnownFriend);
        }
        // Not sent through Done, which would put a list of fields where this answer has the bare
        // name.
        return Tell(client, kJVSuccess, JVList(JVByte(std::uint8_t(request)), name));
    case kJVFriendList:
        TellFriends(client, true);
        return Done(client, request, {});
    case kJVPeerPlayer: // forwarded to the named player
        for (Client& other : mClients) {
            const JVMessageTree* data = nullptr;
            if (other.role == kWaitModule && other.name == name && tree.GetList(data, 1)) {
                Tell(other, kJVPeerMsg, JVList(client.name, *data));
            }
        }
        // The sender is told of success even if nobody by that name is online.
        return Tell(client, kJVSuccess, JVList(JVByte(kJVPeerPlayer), name));
    case kJVLobbyServerLogin:
        // Groups refer to connections, so this name is what GetStatus and Search find for their
        // members.
        client.name = name;
        return Tell(client, kJVLobbyMessage,
                    JVList(int(kJVSuccess), JVList(int(kJVLobbyServerLogin), JVList(1))));
    case kJVSearchProfile:
        return Done(client, request,
                    JVList(1, JVList(JVByte('a'), JVByte('b'), JVByte('c'), JVByte('d'), JVByte('e'))));
    case kJVSearchServers:
        return Search(client, tree);
    default:
        return Done(client, request, {});
    }
}

int Service::GetStatus(const std::string& name) const
{
    enum Status { kAway, kOnline, kPlaying = 10 };
    // Rooms don't count as playing. Playing is looked at first, since such a player is usually
    // online as well.
    const bool isPlaying = std::ranges::any_of(mGroups, [&name](const auto& entry) {
        return !entry.second.isRoom && std::ranges::count(entry.second.members, name, &Client::name) > 0;
    });
    return isPlaying ? kPlaying : IsOnline(name) ? kOnline : kAway;
}

// Sends the status of all friends, or only of those whose status has changed.
void Service::TellFriends(Client& client, bool tellsAll)
{
    if (client.role != kWaitModule || client.name.empty()) {
        return;
    }
    for (const std::string& name : mFriends[client.name]) {
        const int status = GetStatus(name);
        // The exchange must stand first: behind tellsAll it would be skipped, and the status just
        // sent would not be remembered. A friend not seen before counts as away, so without
        // tellsAll only another status is sent.
        if (std::exchange(client.friends[name], status) != status || tellsAll) {
            Tell(client, kJVUpdateFriend, JVList(name, JVWord(status), "", JVWord(0), JVWord(0), ""));
        }
    }
}

// Returns the sessions that match the question's criteria.
void Service::Search(Client& client, const JVMessageTree& question)
{
    constexpr std::uint32_t kCriteria = 9; // comes after the asker and the sort order
    std::int32_t query = 0;
    const JVMessageTree *request = nullptr, *criteria = nullptr;
    // A question without these parts gets no answer at all.
    if (!question.GetNumber(query, 0) || !question.GetList(request, 1) ||
        !request->GetList(criteria, kCriteria)) {
        return;
    }
    // The game asks for no other columns, and all rows need the same ones.
    constexpr const char* kColumnNames[] = {"IP",        "PORT",    "INTERNAL_IP", "INTERNAL_PORT",
                                            "HOST_NAME", "ROOM_ID", "PARENT_ID",   "SERVER_ID"};
    JVMessageTree columns, rows;
    for (const char* const name : kColumnNames) {
        columns.AddBinary(std::as_bytes(std::span(std::string_view(name))));
    }
    for (const auto& [id, group] : mGroups) {
        Cells cells = ReadPublished(group.info);
        // The criteria see only what the host has published, as the columns below are filled in
        // afterwards. The check for members also protects the call of front().
        if (group.isRoom || group.members.empty() || cells.empty() || !Fits(cells, *criteria)) {
            continue;
        }
        cells["HOST_NAME"] = group.members.front()->name; // receives the messages to this game
        cells["ROOM_ID"] = std::to_string(id);
        cells["PARENT_ID"] = cells["SERVER_ID"] = "1";
        JVMessageTree row;
        for (const char* const name : kColumnNames) {
            // A column without a value is created empty here, which keeps all rows the same
            // length.
            row.AddBinary(std::as_bytes(std::span(cells[name])));
        }
        rows.AddList(row);
    }
    enum Part { kColumns, kLastRows = 2 };
    // The answer takes two messages with the same query number, the columns first and then all
    // rows at once. Without a match the second still goes out, with no rows.
    Done(client, kJVSearchServers, JVList(query, JVList(int(kColumns), JVList(columns))));
    Done(client, kJVSearchServers, JVList(query, JVList(int(kLastRows), rows)));
}
