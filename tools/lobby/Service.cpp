/*
 * Runs the whole lobby in one thread: each Update serves pages, Nats, new connections and clients
 * in turn, without waiting for any of them. Every role has a listener of its own, and the role of
 * a connection decides how some of its messages are answered. Answer sorts messages by type and
 * passes them on, after Refuses has had the chance to stop them. Changes in who is online or
 * playing are noted in mHasChanged and told to friends once per pass.
 */
#include "tools/lobby/Service.h"

#include "common/code/onlineservice/client/JVRequests.h"
#include "common/code/onlineservice/link/JVMessageNames.h"

#include <algorithm>

bool Service::Open(std::uint16_t pagePort)
{
    // Port 0 lets the system choose a free one, so only the page's port needs to be known
    // beforehand. The first failure ends the chain.
    return mPages.Open(0, pagePort) &&
           std::ranges::all_of(mListeners, [](net::Listener& listener) { return listener.Open(0); }) &&
           std::ranges::all_of(mNats, &Nat::Open);
}

bool Service::Update()
{
    constexpr std::uint8_t kClassHigh = 8, kClassLow = 2;
    constexpr int kLongestSilence = 105; // in seconds; players send a keep-alive every 30
    UpdatePages();
    std::ranges::for_each(mNats, &Nat::Update);
    for (int role = 0; role < kRoles; ++role) {
        while (mListeners[role].WaitFor(0)) {
            auto link =
                std::make_unique<JVLink>(JVLink::kHasStream, 0, kClassHigh, kClassLow, kLongestSilence);
            net::Socket socket = mListeners[role].Accept();
            // Has to be read before the socket is moved into the link.
            const std::string host = net::Format(socket.GetOwnAddress());
            if (link->Accept(std::move(socket))) {
                mClients.push_back({Role(role), std::move(link), host, {}, {}, {}});
            }
        }
    }
    for (auto client = mClients.begin(); client != mClients.end();) {
        const bool isThere = client->link->Update();
        while (const auto message = client->link->Receive()) {
            // Raw messages are taken from the queue and dropped; the cast relies on all other
            // kinds being trees.
            if (message->GetKind() != JVMessageKind::Raw) {
                Answer(*client, static_cast<const JVTreeMessage&>(*message));
            }
        }
        if (!isThere) {
            // Before the erase, because groups hold pointers to their clients.
            Forget(*client);
            client = mClients.erase(client);
        } else {
            // Once more after the answers were handed over, so that the link can deal with them in
            // this pass.
            client->link->Update();
            ++client;
        }
    }
    // Comes after the loop, when clients that are gone have been removed and no longer count as
    // online. Several changes in a pass lead to one comparison per friend.
    if (std::exchange(mHasChanged, false)) {
        for (Client& client : mClients) {
            TellFriends(client, false);
        }
    }
    return !mHasEnded;
}

void Service::Done(Client& client, int request, const JVMessageTree& fields)
{
    Tell(client, kJVSuccess, JVList(JVByte(std::uint8_t(request)), fields));
}

void Service::Failed(Client& client, int request, int error)
{
    // Error 5 for request 12 becomes {12, {5}}; Done has the same form with its fields in place of
    // the inner list.
    Tell(client, kJVFail, JVList(JVByte(std::uint8_t(request)), JVList(JVWord(error))));
}

void Service::Tell(Client& client, int type, const JVMessageTree& tree)
{
    client.link->SendTreeAtEnd(std::uint8_t(type), tree);
}

// Whether tests have told the service to refuse this request or to leave it unanswered.
bool Service::Refuses(Client& client, int type, int code, const JVMessageTree& fields)
{
    const std::string key = (type == kJVLobbyMessage     ? "lobby"
                             : type == kJVServiceMessage ? "service"
                                                         : "router") +
                            std::to_string(code);
    // Silence goes before refusal if both are set for a request. True tells Answer to do nothing
    // more.
    if (mSilences.contains(key)) {
        return true;
    }
    const auto refusal = mRefusals.find(key);
    if (refusal == mRefusals.end()) {
        return false;
    }
    if (type == kJVLobbyMessage || type == kJVServiceMessage) {
        // "/refuse?lobby12=7" and a request whose first field is "A" give {kJVFail, {12, {7,
        // "A"}}}.
        JVMessageTree failure = JVList(refusal->second);
        std::string first;
        if (fields.GetText(first, 0)) { // the group or service in question
            failure.AddString(first);
        }
        Tell(client, type, JVList(int(kJVFail), JVList(code, failure)));
    } else {
        Failed(client, code, refusal->second);
    }
    return true;
}

void Service::Answer(Client& client, const JVTreeMessage& message)
{
    const int type = message.GetTypeId();
    const JVMessageTree& tree = message.GetTree();
    // Stands in for the fields of a message that has none, so the pointer can be used without a
    // check. It is static, so it's made only once.
    static const JVMessageTree kNothing;
    const JVMessageTree* fields = &kNothing;
    std::int16_t code = std::int16_t(type);
    // These two types carry the actual request in their first value and its fields in the second.
    // For all others the type itself is the request.
    const bool isTyped = type == kJVLobbyMessage || type == kJVServiceMessage;
    if (isTyped) {
        tree.GetShort(code, 0);
        tree.GetList(fields, 1);
    }
    // Comes before Refuses, so keep-alives are answered whatever the tests have set.
    if (type == kJVStillAlive) {
        Tell(client, kJVStillAlive, {}); // otherwise an idle player's link times out
    } else if (Refuses(client, type, code, isTyped ? *fields : tree)) {
        return;
    } else if (type == kJVLobbyMessage) {
        AnswerLobby(client, code, *fields);
    } else if (type == kJVServiceMessage && client.role == kServiceModule) {
        AnswerService(client, tree);
    } else if (type == kJVServiceMessage) {
        AnswerFindingService(client, code, *fields);
    } else {
        AnswerRouter(client, type, message);
    }
}

void Service::Forget(Client& client)
{
    mHasChanged = true;
    // The numbers are gathered first, so that Leave may change mGroups without upsetting the loop
    // over it.
    std::vector<int> left;
    for (const auto& [id, group] : mGroups) {
        if (std::ranges::find(group.members, &client) != group.members.end()) {
            left.push_back(id);
        }
    }
    for (const int id : left) {
        Leave(client, id);
    }
}
