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

// The game's own client of the online service, for the main thread. A request answers whether it was sent;
// how it went comes as kMsgLobbyEvent. While signing in all but RequestStop is refused.
class OzeLobbyClient final : public JVClient {
public:
    static OzeLobbyClient* Get(); // null outside an online session
    OzeLobbyClient(std::string serviceHost, std::uint16_t servicePort, bool isDemo);
    ~OzeLobbyClient() override;
    void Update(int milliseconds); // once a frame: pumps, then posts what has happened
    void StayConnected(int milliseconds = 1);

    bool StartSignIn(const char* name, const char* password, bool createsAccount,
                     const char* confirmation = nullptr);
    void RequestStop();
    void DisconnectAll();
    bool IsSignedIn() const;
    const char* GetNickname() const;
    const std::string& GetUserName() const { return mUserName; } // of the account
    // Only there he hears that the service is lost: a game goes on without it.
    void SetInMenu(bool on) { mIsInMenu = on; }
    void GetErrorText(int category, int code, BFString& text) const;
    void PumpAll(int milliseconds); // for all parts together

    // Games. The three numbers of one come with the host list or a LobbyLocation.
    void SetGamePassword(const BFString& password); // of the game that is created next
    bool CreateGame(int squad = -1, bool isForSquads = false);
    bool JoinRoom(int room, int parent, int server, const BFString& password);
    bool JoinSearchResult(const LobbyLocation& location); // puts it on the list of hosts
    BFAddress MakeAddress(const LobbyPlayerAddress& place) const;
    bool LeaveRoom();
    bool IsLeavingSessions();
    void LeaveAndReset(); // without waiting
    void ResetSession();

    // A value below 0 is not searched for; the map is the hash of its name, -1 for any. For a squad -1 asks
    // for games without one, 0 for those with any.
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
    bool PublishServerInfo(); // as searchers see it; nothing is sent unless it has changed
    bool KickPlayer(std::uint8_t slot);
    bool BeginRankedMatch(int gameType);
    bool SubmitPlayerStats(std::uint8_t slot, const OzeGameInfo& info, int done); // 2 when he leaves, else 0
    bool SubmitAllPlayerStats(const OzeGameInfo& info);
    void OnPlayerLeaves(std::uint8_t slot); // while his record is still there
    void SetSessionFlag(bool isLast);
    bool MarkMatchStarted();
    std::uint32_t ReleaseMatch();
    static int MapGameMode(int gameType, bool isForSquads); // the service's number, -1 for none
    static bool IsClanRoleAccepted(int role);

    int FindRoomPlayer(const char* name) const; // -1 for nobody
    int CountRoomPlayersOnTeam(int team) const;
    int CountRoomPlayersFlagged() const;                                  // who are done with the match
    int AddRoomPlayer(const char* name, const LobbyPlayerAddress& place); // -1 when the game is full

    const OzeRoomCandidate* PickBestRoom() const;
    void AddRoomCandidate(const OzeRoomCandidate& room);
    void RemoveRoomCandidate(int room, int server);

    bool ReadLadderRow(std::uint32_t request, OzeLadderEntry& entry); // its current row

private:
    friend class OzeLobbyWorker;
    // Whether different machines outside see the game's port as the same one.
    enum NatType { kUnknownNat, kSamePort, kOtherPorts };

    // The steps of signing in, on the worker's thread.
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

    // Games, in OzeLobbyClientRooms.cpp: one step follows when the service has answered the last.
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
    // Whoever pumps hears of the answers; the messages about them wait for the main thread.
    void Later(std::function<void()> event);
    void TellLoss(std::function<void()> event); // of the service, or a part of it
    void WarnPlayer();                          // that the service is lost
    void PostEvents();
    void PostFailure(LobbyEvent event, OzeLobbyError error) const;

    // Of the router, friends, the lobby and the services.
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
    void OnLobbyEvent69(std::string_view name, int state) override; // of a member

    void OnClanLogin(JVReplyKind kind, int error, const JVClanRecord1896& clan) override;

    const OzeLobbyServerEntry mService; // where the page with all other addresses is
    const std::string mProduct;         // who we are, to the parts of the service
    const std::string mGameTag;         // and to its accounts
    std::unique_ptr<OzeLobbyWorker> mWorker;
    std::string mUserName, mNickname;
    std::vector<OzeLobbyServerEntry> mRouters, mNatServers;
    OzeLobbyServerEntry mWaitModule;
    BFKTPMultiplexer* mTransport = nullptr; // the game's port, which outlives this
    NatType mNatType = kUnknownNat;
    std::optional<JVSocketAddress> mSeenAddress; // as the internet sees it
    OzeLobbyError mError;                        // the last one
    bool mIsSignedIn = false, mIsSearchReady = false;
    JVClanRecord1896 mClan;

    Operation mOperation = kNoOperation;
    bool mIsCancelled = false; // the operation: the player no longer wants it
    double mWaitingSince = 0;  // for the service's answer to its last step
    Group mRoom, mSession;     // a game is a session in one of the service's rooms
    Group mWantedSession;
    std::map<std::pair<int, int>, LobbyLocation> mFoundGames; // by session and server, to tell friends
    std::string mPassword;                                    // of a game
    BFString mGamePassword, mSessionName;
    std::string mPublishedInfo; // what the service knows of the hosted game
    bool mIsHosting = false, mIsLeaving = false;
    int mSquadA = -1, mSquadB = -1;
    int mMatchHandle = 0;                                // which the service has given to the hosted game
    bool mIsMatchComplete = false;                       // the service has been told so
    bool mIsLastReport = false;                          // of results
    std::array<bool, kPlayerSlotCount> mIsSlotDone = {}; // nothing more is reported of him
    int mLeavers = 0;                                    // in this match
    std::list<OzeRoomCandidate> mRooms;
    std::array<OzeRoomPlayer, 18> mPlayers; // of the session

    std::mutex mEventsMutex;
    std::vector<std::function<void()>> mEvents;
    std::vector<std::function<void()>> mLosses; // told in the menu
    bool mIsInMenu = false, mIsWarned = false;
};
