#include "tools/lobby/Service.h"

#include "common/code/onlineservice/client/JVRecords.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

namespace {

enum Error { kWrongPassword = 8, kNotAllowed = 9, kFull = 11, kNoSuchGroup = 19 };
enum Code {
    kGetServer = 3,
    kLeave = 8,
    kSendAway = 10,
    kOpenSession = 12,
    kClose = 15,
    kBeginMatch = 17,
    kLogin = 21,
    kEnterRoom = 23,
    kEnterSession = 24,
    kResults = 30,
    kUpdate = 31,
    kMyAddresses = 42,
    kMemberCame = 50,
    kMemberLeft = 51,
    kGroupFound = 54,
    kGroupClosed = 55,
    kMatchBegun = 62
};
constexpr int kServer = 1; // ID of the only server

JVMessageTree MakeAnswer(int code, const JVMessageTree& fields)
{
    return JVList(int(kJVSuccess), JVList(code, fields));
}

JVMessageTree MakeFailure(int code, int error, int group)
{
    return JVList(int(kJVFail), JVList(code, JVList(error, group)));
}

} // namespace

JVMessageTree Service::MakeRecord(int id, const Group& group)
{
    const std::string host = group.members.empty() ? "" : group.members.front()->name;
    JVMessageTree record = JVList(!group.isRoom, group.name, id, kServer, 0, 0, 0, host, "", group.product,
                                  group.info, 0, group.places, group.members.size());
    if (!group.isRoom) { // sessions have more fields
        for (int i = 0; i < 2; ++i) {
            record.AddNumber(0);
        }
        for (int i = 0; i < 4; ++i) {
            record.AddString("");
        }
    }
    return record;
}

void Service::TellMembers(const Group& group, const JVMessageTree& event)
{
    for (Client* member : group.members) {
        Tell(*member, kJVLobbyMessage, event);
    }
}

void Service::AnswerLobby(Client& client, int code, const JVMessageTree& fields)
{
    std::int32_t id = 0;
    fields.GetNumber(id, 0);
    const auto answer = [&](const JVMessageTree& tree) { Tell(client, kJVLobbyMessage, tree); };
    if (code == kLogin) {
        answer(MakeAnswer(code, {}));
        answer(JVList(int(kGroupFound), MakeRecord(1, mGroups.at(1))));
    } else if (code == kGetServer) {
        answer(MakeAnswer(code, JVList(id, client.host, mListeners[kLobbyServer].GetPort())));
    } else if (code == kMyAddresses) {
        fields.CopyBinary(client.block, 0);
        answer(MakeAnswer(code, {}));
    } else if (code == kResults) {
        TakeResults(client, fields);
    } else if (const auto group = mGroups.find(id); group != mGroups.end()) {
        AnswerGroup(client, code, id, group->second, fields);
    } else {
        answer(MakeFailure(code, kNoSuchGroup, id));
    }
}

void Service::AnswerGroup(Client& client, int code, int id, Group& group, const JVMessageTree& fields)
{
    const auto answer = [&](const JVMessageTree& tree) { Tell(client, kJVLobbyMessage, tree); };
    const bool isMember = std::ranges::count(group.members, &client) > 0;
    std::string text;
    fields.GetText(text, 1);
    switch (code) {
    case kOpenSession: {
        if (!group.isRoom || !isMember) {
            return answer(MakeFailure(code, kNotAllowed, id));
        }
        const int made = ++mLastGroup;
        Group& session = mGroups[made];
        std::int32_t gameType = 0, places = 0;
        session.name = text;
        fields.GetText(session.password, 2);
        fields.GetNumber(gameType, 3);
        fields.GetNumber(places, 4);
        session.gameType = gameType;
        fields.CopyBinary(session.info, 6);
        fields.GetText(session.product, 7);
        session.places = places;
        session.members = {&client};
        mHasChanged = true;
        answer(MakeAnswer(code, JVList(made, session.name, kServer)));
        TellMembers(group, JVList(int(kGroupFound), MakeRecord(made, session)));
        return;
    }
    case kEnterSession:
    case kEnterRoom:
        if (isMember) {
            return answer(MakeAnswer(code, JVList(id)));
        }
        if (group.isRoom != (code == kEnterRoom)) {
            return answer(MakeFailure(code, kNoSuchGroup, id));
        }
        if (text != group.password) {
            return answer(MakeFailure(code, kWrongPassword, id));
        }
        if (int(group.members.size()) >= group.places) {
            return answer(MakeFailure(code, kFull, id));
        }
        group.members.push_back(&client);
        mHasChanged = true;
        answer(MakeAnswer(code, JVList(id)));
        TellMembers(group, JVList(int(kMemberCame), JVList(client.name, 0, id, "", "", client.block, 0)));
        return;
    case kLeave:
    case kClose:
        Leave(client, id);
        return answer(MakeAnswer(code, JVList(id)));
    default:
        if (group.isRoom || group.members.front() != &client) {
            return answer(MakeFailure(code, kNotAllowed, id));
        }
        return AnswerHost(client, code, id, group, fields);
    }
}

void Service::AnswerHost(Client& client, int code, int id, Group& group, const JVMessageTree& fields)
{
    const auto answer = [&](const JVMessageTree& tree) { Tell(client, kJVLobbyMessage, tree); };
    std::string name;
    fields.GetText(name, 1);
    name = Spell(name);
    switch (code) {
    case kSendAway:
        if (const auto member = std::ranges::find(group.members, name, &Client::name);
            member != group.members.end() && *member != &client) {
            Client& guest = **member;
            Leave(guest, id);
            Tell(guest, kJVLobbyMessage, JVList(int(kGroupClosed), JVList(id)));
        }
        return answer(MakeAnswer(code, JVList(id, name)));
    case kUpdate:
        for (std::uint32_t i = 1; i < fields.Count(); ++i) { // the host publishes the only binary field
            fields.CopyBinary(group.info, i);
        }
        return answer(MakeAnswer(code, JVList(id)));
    case kBeginMatch:
        group.match = ++mLastMatch;
        answer(MakeAnswer(code, JVList(id)));
        return TellMembers(group, JVList(int(kMatchBegun), JVList(id, group.match)));
    default:
        return answer(MakeAnswer(code, JVList(id)));
    }
}

void Service::TakeResults(Client& client, const JVMessageTree& results)
{
    std::int32_t match = 0;
    results.GetNumber(match, 0);
    const auto played = std::ranges::find_if(mGroups, [&](const auto& entry) {
        const Group& group = entry.second;
        return !group.isRoom && group.match == match && group.members.front() == &client;
    });
    if (match == 0 || played == mGroups.end()) {
        return Tell(client, kJVLobbyMessage, MakeFailure(kResults, kNotAllowed, match));
    }
    mRanking.Take(played->second.gameType, match, results);
    Tell(client, kJVLobbyMessage, MakeAnswer(kResults, JVList(played->first)));
}

// A session ends when its host leaves.
void Service::Leave(Client& client, int id)
{
    Group& group = mGroups.at(id);
    const bool wasHost = !group.isRoom && group.members.front() == &client;
    if (std::erase(group.members, &client) == 0) {
        return;
    }
    mHasChanged = true;
    if (wasHost) {
        TellMembers(group, JVList(int(kGroupClosed), JVList(id)));
        mGroups.erase(id);
    } else {
        TellMembers(group, JVList(int(kMemberLeft), JVList(client.name, id)));
    }
}

// Announces a fictitious player to the members of the latest session.
void Service::AddGuest(const std::string& name)
{
    constexpr std::size_t kBlockSize = 16;
    const auto session = mGroups.find(mLastGroup);
    if (session == mGroups.end()) {
        return;
    }
    TellMembers(session->second,
                JVList(int(kMemberCame), JVList(name, 0, mLastGroup, "", "", JVBytes(kBlockSize), 0)));
}
