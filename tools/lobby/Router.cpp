#include "tools/lobby/Service.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

namespace {
enum Error { kNameTaken = 1, kNotSecure = 3, kWrongPassword = 5, kNoSuchPlayer = 14 };
}

void Service::LogIn(Client& client, int request, const JVTreeMessage& message)
{
    const JVMessageTree& tree = message.GetTree();
    const bool isNew = request == kJVNewUser; // its fields stand behind the product
    std::string name, password;
    tree.GetText(name, isNew ? 1 : 0);
    tree.GetText(password, isNew ? 2 : 1);
    if (message.GetKind() != JVMessageKind::SecureTree && client.role == kRouter) {
        Failed(client, request, kNotSecure);
        return;
    }
    const auto [account, wasFree] = mAccounts.try_emplace(name, password); // who is new here gets one
    if (client.role == kRouter && isNew && !wasFree) {
        Failed(client, request, kNameTaken);
    } else if (client.role == kRouter && account->second != password) {
        Failed(client, request, kWrongPassword);
    } else {
        client.name = name;
        Done(client, request, {});
    }
}

void Service::AnswerRouter(Client& client, int request, const JVTreeMessage& message)
{
    const JVMessageTree& tree = message.GetTree();
    std::string name;
    tree.GetText(name, 0);
    switch (request) {
    case kJVNewUser:
    case kJVLogin:
        return LogIn(client, request, message);
    case kJVLoginWaitModule:
        client.name = name;
        return Done(client, request, {});
    case kJVJoinWaitModule:
        return Done(client, request,
                    client.role == kRouter
                        ? JVList("127.0.0.1", JVWord(mListeners[kWaitModule].GetPort()))
                        : JVList("ticket", "127.0.0.1", mListeners[kServiceModule].GetPort()));
    case kJVPlayerInfo:
        return Done(client, request, JVList(name, name, "", "", "", "", ""));
    case kJVAddFriend:
    case kJVDelFriend:
        if (!mAccounts.contains(name)) {
            return Failed(client, request, kNoSuchPlayer);
        }
        mFriends[client.name].erase(name);
        if (request == kJVAddFriend) {
            mFriends[client.name].insert(name);
        }
        return Tell(client, kJVSuccess, JVList(JVByte(std::uint8_t(request)), name));
    case kJVFriendList:
        TellFriends(client);
        return Done(client, request, {});
    case kJVPeerPlayer: // goes on to that player
        for (Client& other : mClients) {
            const JVMessageTree* data = nullptr;
            if (other.role == kWaitModule && other.name == name && tree.GetList(data, 1)) {
                Tell(other, kJVPeerMsg, JVList(client.name, *data));
            }
        }
        return Tell(client, kJVSuccess, JVList(JVByte(kJVPeerPlayer), name));
    case kJVLobbyServerLogin:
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

void Service::TellFriends(Client& client)
{
    enum Status { kAway, kOnline, kPlaying = 10 };
    for (const std::string& name : mFriends[client.name]) {
        const bool isOnline = std::ranges::any_of(mClients, [&name](const Client& other) {
            return other.role == kWaitModule && other.name == name;
        });
        const bool isPlaying = std::ranges::any_of(mGroups, [&name](const auto& entry) {
            return !entry.second.isRoom && std::ranges::count(entry.second.members, name, &Client::name) > 0;
        });
        Tell(client, kJVUpdateFriend,
             JVList(name,
                    JVWord(isPlaying  ? kPlaying
                           : isOnline ? kOnline
                                      : kAway),
                    "", JVWord(0), JVWord(0), ""));
    }
}

// All sessions, whatever was asked for. What a host has published of his is "KEY:VALUE,KEY:VALUE".
void Service::Search(Client& client, const JVMessageTree& question)
{
    std::int32_t query = 0;
    question.GetNumber(query, 0);
    const auto addText = [](JVMessageTree& list, std::string_view text) {
        list.AddBinary(std::as_bytes(std::span(text)));
    };
    JVMessageTree columns, rows;
    for (const auto& [id, group] : mGroups) {
        if (group.isRoom || group.members.empty()) {
            continue;
        }
        JVMessageTree names, row;
        const auto add = [&](std::string_view name, std::string_view value) {
            addText(names, name);
            addText(row, value);
        };
        add("HOST_NAME", group.members.front()->name); // who can be written to
        add("ROOM_ID", std::to_string(id));
        add("PARENT_ID", "1");
        add("SERVER_ID", "1");
        std::string_view info(reinterpret_cast<const char*>(group.info.data()), group.info.size());
        info = info.substr(0, info.find('\0'));
        while (!info.empty()) {
            const std::string_view pair = info.substr(0, info.find(','));
            info.remove_prefix(std::min(pair.size() + 1, info.size()));
            const std::size_t colon = pair.find(':');
            if (colon != std::string_view::npos) {
                add(pair.substr(0, colon), pair.substr(colon + 1));
            }
        }
        if (columns.Count() == 0) {
            columns = names;
        }
        if (names.Count() == columns.Count()) { // else it has published nothing yet
            rows.AddList(row);
        }
    }
    enum Part { kColumns, kLastRows = 2 };
    Done(client, kJVSearchServers, JVList(query, JVList(int(kColumns), JVList(columns))));
    Done(client, kJVSearchServers, JVList(query, JVList(int(kLastRows), rows)));
}
