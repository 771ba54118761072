#pragma once

#include "common/code/onlineservice/link/JVLink.h"
#include "platform/net/Listener.h"
#include "tools/lobby/Nat.h"
#include "tools/lobby/Ranking.h"

#include <map>
#include <set>

// A small online service for tests and developers. All its servers share one program and one thread, each
// with its own port. Unknown requests succeed.
class Service {
public:
    enum Role { kRouter, kWaitModule, kLobbyServer, kProxy, kServiceModule, kRoles };

    bool Open(std::uint16_t pagePort); // 0 picks a free one
    std::uint16_t GetPagePort() const { return mPages.GetPort(); }
    bool Update(); // false after the command "/quit"

private:
    struct Client {
        Role role;
        std::unique_ptr<JVLink> link;
        std::string host; // this machine's address, as the client reached it
        std::string name;
        JVBytes block;                      // the client's addresses
        std::map<std::string, int> friends; // the last status sent for each
    };
    struct Group { // a room of the service, or a session that a player has opened
        std::string name, password, product;
        JVBytes info;
        int places = 0, gameType = 0, match = 0;
        bool isRoom = false;
        std::vector<Client*> members; // the host is first
    };
    struct PageReader {
        net::Socket socket;
        std::string request;
    };

    // In Pages.cpp: the page that lists the ports, and commands for tests.
    void UpdatePages();
    std::string MakePage(std::string_view path, const net::Socket& reader);
    void RunCommand(std::string_view command, const std::string& argument);

    void Answer(Client& client, const JVTreeMessage& message);
    bool Refuses(Client& client, int type, int code, const JVMessageTree& fields);
    static void Done(Client& client, int request, const JVMessageTree& fields);
    static void Failed(Client& client, int request, int error);
    static void Tell(Client& client, int type, const JVMessageTree& tree);
    void Forget(Client& client);

    void AnswerRouter(Client& client, int request, const JVTreeMessage& message);
    std::string Spell(const std::string& name) const;
    bool IsOnline(const std::string& name) const;
    int GetStatus(const std::string& name) const;
    void TellFriends(Client& client, bool tellsAll);
    void Search(Client& client, const JVMessageTree& question);
    void LogIn(Client& client, int request, const JVTreeMessage& message);

    void AnswerLobby(Client& client, int code, const JVMessageTree& fields);
    void AnswerGroup(Client& client, int code, int id, Group& group, const JVMessageTree& fields);
    void AnswerHost(Client& client, int code, int id, Group& group, const JVMessageTree& fields);
    void TakeResults(Client& client, const JVMessageTree& results);
    void Leave(Client& client, int id);
    void AddGuest(const std::string& name);
    static void TellMembers(const Group& group, const JVMessageTree& event);
    static JVMessageTree MakeRecord(int id, const Group& group);

    void AnswerFindingService(Client& client, int code, const JVMessageTree& fields);
    void AnswerService(Client& client, const JVMessageTree& tree);

    net::Listener mPages, mListeners[kRoles];
    Nat mNats[2];
    std::vector<PageReader> mReaders;
    std::list<Client> mClients;
    std::map<std::string, std::string, AnyCase> mAccounts; // passwords by name, kept while the program runs
    std::map<std::string, std::set<std::string>> mFriends;
    std::map<int, Group> mGroups{{1, {"Yard", "", "", {}, 100, 0, 0, true, {}}}};
    int mLastGroup = 1, mLastMatch = 0;
    Ranking mRanking;
    bool mHasChanged = false;             // a player's status has changed, so friends must be notified
    std::map<std::string, int> mRefusals; // error codes by request, such as "lobby12"
    std::set<std::string> mSilences;      // requests left unanswered, such as "router102"
    bool mHasEnded = false;
};
