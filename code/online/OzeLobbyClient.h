#pragma once

#include "code/online/LobbyEvents.h"
#include "code/online/OzeLadderEntry.h"
#include "code/online/OzeRoomPlayer.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/onlineservice/client/JVClient.h"
#include "common/code/onlineservice/link/JVAddresses.h"

#include <array>
#include <list>
#include <map>
#include <mutex>
#include <optional>

class BFKTPMultiplexer;
class OzeGameInfo;
class OzeLobbyWorker;

struct OzeLobbyServerEntry {
    std::string host;
    std::uint16_t port = 0;
};

struct OzeLobbyError {
    int category = 0, code = 0; // see LobbyErrorTexts.h
};

// The game's client of the online service, for the main thread. Requests return whether they were sent; their
// results arrive as kMsgLobbyEvent. During sign-in, everything except RequestStop is refused.
class OzeLobbyClient final : public JVClient {
public:
    static OzeLobbyClient* Get(); // null outside an online session
    OzeLobbyClient(std::string serviceHost, std::uint16_t servicePort, bool isDemo);
    ~OzeLobbyClient() override;
    void Update(int milliseconds); // once per frame: pumps the connections, then posts events
    void StayConnected(int milliseconds = 1);

    bool StartSignIn(const char* name, const char* password, bool createsAccount,
                     const char* confirmation = nullptr);
    void RequestStop();
    void DisconnectAll();
    bool IsSignedIn() const;
    const char* GetNickname() const;
    const std::string& GetUserName() const { return mUserName; } // name of the account
    // Events about a lost service are only posted in the menu: a running game goes on without it.
    void SetInMenu(bool on) { mIsInMenu = on; }
    void GetErrorText(int category, int code, BFString& text) const;
    void PumpAll(int milliseconds); // total time for all parts

    // Games. The three numbers that identify one come from the host list or a LobbyLocation.
    void SetGamePassword(const BFString& password); // applies to the next game created here
    bool CreateGame(int squad = -1, bool isForSquads = false);
    bool JoinRoom(int room, int parent, int server, const BFString& password);
    bool JoinSearchResult(const LobbyLocation& location); // puts it on the list of hosts
    BFAddress MakeAddress(const LobbyPlayerAddress& place) const;
    bool LeaveRoom();
    bool IsLeavingSessions();
    void LeaveAndReset(); // without waiting for the service
    void ResetSession();

    // Settings below 0 match any game. The map is the hash of its name, or -1 for any. A squad of -1 finds
    // games without a squad, 0 those with any squad.
    static constexpr int kWithOrWithoutSquad = -2;
    bool SearchServers(std::uint32_t& request, int map, int gameType, int ranked, int players, int respawn,
                       int rounds, int seconds, int password, int squadA, int squadB);
    bool SearchServersBySquad(std::uint32_t& request1, std::uint32_t& request2, int map, int gameType,
                              int ranked, int players, int respawn, int rounds, int seconds, int password,
                              int squadMode, int squad);
    bool AskFriend(const char* name, LobbyQuestion question);

    // The hosted game.
    bool IsHosting() const;
    const BFString& GetSessionName() const;
    bool PublishServerInfo(); // updates what searches find; only sent if it has changed
    bool KickPlayer(std::uint8_t slot);
    bool BeginRankedMatch(int gameType);
    bool SubmitPlayerStats(std::uint8_t slot, const OzeGameInfo& info, int done); // 2 on leaving, else 0
    bool SubmitAllPlayerStats(const OzeGameInfo& info);
    void OnPlayerLeaves(std::uint8_t slot); // call before the player's record is cleared
    void SetSessionFlag(bool isLast);
    bool MarkMatchStarted();
    std::uint32_t ReleaseMatch();
    static int MapGameMode(int gameType, bool isForSquads); // the service's number, -1 for none
    static bool IsClanRoleAccepted(int role);

    int FindRoomPlayer(const char* name) const; // -1 if there is none
    int CountRoomPlayersOnTeam(int team) const;
    int CountRoomPlayersFlagged() const; // players who have finished the match
    int AddRoomPlayer(const char* name, const LobbyPlayerAddress& place); // -1 when the game is full

    const OzeRoomCandidate* PickBestRoom() const;
    void AddRoomCandidate(const OzeRoomCandidate& room);
    void RemoveRoomCandidate(int room, int server);

    bool ReadLadderRow(std::uint32_t request, OzeLadderEntry& entry); // the request's current row

private:
    friend class OzeLobbyWorker;
    // Whether the router gives the game's port the same external port for every remote machine.
    enum NatType { kUnknownNat, kSamePort, kOtherPorts };

    // The steps of signing in, which run on the worker's thread.
    bool RequestServiceAddresses();
    std::string FetchAddressPage() const;
    void ConnectRouter();
    void CreateAccount();
    bool SendLogin();
    void ConnectWaitModule();
    bool SendWaitModuleLogin();
    void LoginServices();
    void ProbeNatServer(int step, int firstServer);
    void LoginPacketChannel(int step);
    void SendFromGamePort(std::span<const std::byte> bytes, const JVSocketAddress& to) const;

    // Games, in OzeLobbyClientRooms.cpp. Each step waits for the service's answer to the previous one.
    enum Operation { kNoOperation, kCreating, kJoining, kLeaving };
    bool IsEntering() const { return mOperation == kCreating || mOperation == kJoining; }
    struct Group {
        int id = -1, server = -1;
        bool isJoined = false;
        bool Is(int group, int serverId) const { return isJoined && id == group && server == serverId; }
    };
    bool CheckOperation(LobbyEvent event);
    bool BeginOperation(Operation operation, const Group& room);
    void EndOperation(bool isDone, OzeLobbyError error);
    bool OpenSession();
    void RequestMatchHandle();
    void Leave();
    void FinishLeaving();
    void LeaveIfTooLate(JVReplyKind kind, int group, int server);
    void EndSilence();
    LobbyPlayerAddress GetOwnPlace() const;
    LobbyLocation GetOwnLocation() const;
    bool IsOwnName(std::string_view name) const;
    void AdmitPeerAddress(std::uint32_t address, std::uint32_t port) const;
    void AnswerQuestion(std::string_view name, std::uint32_t question);
    void PostFriendAnswer(LobbyEvent event, JVReplyKind kind, int error, std::string_view name);

    void SetError(int category, int code) { mError = {category, code}; }
    void EndSignIn();
    // Answers arrive on the thread that pumps. These queue the resulting messages for the main thread.
    void Later(std::function<void()> event);
    void TellLoss(std::function<void()> event); // reports that the service or a part of it is lost
    void WarnPlayer();                          // shows a chat line, unless in the menu
    void PostEvents();
    void PostFailure(LobbyEvent event, OzeLobbyError error) const;

    // Answers and events from the router, friends, the lobby and the services.
    void OnPlayerInfo(JVReplyKind kind, std::string_view name, std::string_view text2, std::string_view text3,
                      std::string_view text4, std::string_view text5, std::string_view nickname,
                      std::string_view text6, int error) override;
    void OnJoinWaitModule(JVReplyKind kind, std::string_view host, int port, int error) override;
    void OnLogin(JVReplyKind kind, int error) override;
    void OnLoginWaitModule(JVReplyKind kind, int error) override;
    void OnRouterDisconnected() override;
    void OnNewUser(JVReplyKind kind, int error) override;
    void OnModifyUser(JVReplyKind kind, int error) override;
    void OnLoginFriends(JVReplyKind kind, int error) override;
    void OnLobbyLogin(JVReplyKind kind, int error) override;
    void OnAddFriend(JVReplyKind kind, int error, std::string_view name) override;
    void OnDelFriend(JVReplyKind kind, int error, std::string_view name) override;
    void OnAddIgnoreFriend(std::int32_t result, std::string_view name) override;
    void OnDelIgnoreFriend(std::int32_t result, std::string_view name) override;
    void OnIgnoreFriend(std::string_view name) override;
    void OnPeerMsg(std::string_view sender, std::span<const std::byte> data) override;
    void OnPeerPlayer(JVReplyKind kind, int error, std::string_view name) override;
    void OnUpdateFriend(std::string_view name, int number1, std::string_view text2, int number3, int number4,
                        std::string_view text5) override;
    void OnSearchPlayer(JVReplyKind kind, int error, std::string_view name, int number1,
                        std::string_view text2) override;
    void OnFriendList(JVReplyKind kind, int error) override;
    void OnSearchRows(int query, std::int32_t result, std::span<const JVSearchCell> row,
                      bool isLast) override;
    void OnLadderQueryResult(JVReplyKind kind, int error, std::uint32_t request) override;

    void OnLobbyServerClosed(int server) override;
    void OnLobbyClosed() override;
    void OnGroupRecordShort(const JVGroupRecord& group) override;
    void OnLobbyGroupClosed(int group, int server) override;
    void OnLobbyReply42(JVReplyKind kind, int error) override;
    void OnLobbyReply23(JVReplyKind kind, int error, std::string_view text, int group, int server) override;
    void OnLobbyReply24(JVReplyKind kind, int error, std::string_view text, int group, int server) override;
    void OnLobbyReply12(JVReplyKind kind, int error, std::string_view name, int group, int server) override;
    void OnLobbyReply8(JVReplyKind kind, int error, int group, int server) override;
    void OnLobbyEvent62(int group, int server, int match) override; // a ranked match begins
    void OnLobbyReply45(int status, int error, int group, int server) override;
    void OnLobbyReply30(JVReplyKind kind, int error, int group) override;
    void OnLobbyPlayer(const JVLobbyPlayer& player) override;
    void OnLobbyEvent51(std::string_view name, int group, int server) override;
    void OnLobbyEvent69(std::string_view name, int state) override; // a member's state has changed

    void OnClanLogin(JVReplyKind kind, int error, const JVClanRecord1896& clan) override;

    const OzeLobbyServerEntry mService; // serves the page with all other addresses
    const std::string mProduct;         // identifies the game to the parts of the service
    const std::string mGameTag;         // identifies the game to the account server
    std::unique_ptr<OzeLobbyWorker> mWorker;
    std::string mUserName, mNickname;
    std::vector<OzeLobbyServerEntry> mRouters, mNatServers;
    OzeLobbyServerEntry mWaitModule;
    BFKTPMultiplexer* mTransport = nullptr; // owns the game's port, and outlives this client
    NatType mNatType = kUnknownNat;
    std::optional<JVSocketAddress> mSeenAddress; // the game's port as seen from the internet
    OzeLobbyError mError;                        // last error; reported if sign-in fails
    bool mIsSignedIn = false, mIsSearchReady = false;
    JVClanRecord1896 mClan;

    Operation mOperation = kNoOperation;
    bool mIsCancelled = false; // the player has cancelled the operation
    double mWaitingSince = 0;  // when the wait for the last answer began
    Group mRoom, mSession;     // a game is a session in one of the service's rooms
    Group mWantedSession;
    std::map<std::pair<int, int>, LobbyLocation> mFoundGames; // keyed by session and server; for friends
    std::string mPassword;                                    // password of the game to join
    BFString mGamePassword, mSessionName;
    std::string mPublishedInfo; // what the service knows of the hosted game
    bool mIsHosting = false, mIsLeaving = false;
    int mSquadA = -1, mSquadB = -1;
    int mMatchHandle = 0;                                // given by the service to the hosted game
    bool mIsMatchComplete = false;                       // the service knows that the match is complete
    bool mIsLastReport = false;                          // the results being sent are final
    std::array<bool, kPlayerSlotCount> mIsSlotDone = {}; // no more results are reported for this player
    int mLeavers = 0;                                    // players who have left this match
    std::list<OzeRoomCandidate> mRooms;
    std::array<OzeRoomPlayer, 18> mPlayers; // members of the session

    std::mutex mEventsMutex;
    std::vector<std::function<void()>> mEvents;
    std::vector<std::function<void()>> mLosses; // posted once the player is in the menu
    bool mIsInMenu = false, mIsWarned = false;
};
