#pragma once

#include "common/code/onlineservice/client/JVClientTypes.h"
#include "common/code/onlineservice/client/JVListeners.h"

#include <memory>

class JVClientCore;

// All requests to the online service. Requests return whether they were sent; derived classes receive the
// replies as events, only during a pump. A process has one client, used by one thread at a time.
class JVClient : public JVRouterListener,
                 public JVFriendsListener,
                 public JVLobbyListener,
                 public JVPersistentDataListener,
                 public JVLadderListener,
                 public JVClanListener,
                 public JVSearchListener {
public:
    JVClient();
    ~JVClient() override;
    JVClient(const JVClient&) = delete;
    JVClient& operator=(const JVClient&) = delete;

    // The router, which manages the players' accounts. All other parts need its connection.
    bool ConnectRouter(std::string_view host, std::uint16_t port);
    bool DisconnectRouter();
    bool Login(std::string_view user, std::string_view password, std::string_view product, bool flag);
    bool LoginWaitModule(std::string_view user);
    bool JoinWaitModule();
    bool RequestPlayerInfo(std::string_view name);
    bool CreateAccount(std::string_view product, std::string_view user, std::string_view password,
                       std::string_view text3 = {}, std::string_view text4 = {}, std::string_view text5 = {},
                       std::string_view text6 = {});

    bool ConnectFriends(int status, int mode);
    bool DisconnectFriends();
    bool AddFriend(std::string_view name, std::string_view text, int value);
    bool RemoveFriend(std::string_view name);
    bool RequestFriendList();
    bool SendPeerMessage(std::string_view name, std::span<const std::byte> data);
    bool ChangeStatus(int status, int mode);

    // The lobby. Requests are named after the service's codes.
    bool LobbyLogin(std::string_view product, std::uint8_t mode, std::int16_t value);
    bool LobbyDisconnect();
    bool LobbyRequest8(int group, int server);
    bool LobbyRequest10(int group, int server, std::string_view textA, std::string_view textB);
    bool LobbyRequest12(int group, int server, std::string_view name, std::string_view password,
                        std::int16_t type, std::int16_t places, std::int16_t value,
                        std::span<const std::byte> info, std::span<const std::byte> block,
                        std::string_view product, std::string_view textD, std::string_view textE);
    bool LobbyRequest15(int group, int server);
    bool LobbyRequest17(int group, int server, int mode, bool isForSquads);
    bool LobbyRequest23(int group, int server, std::string_view text, int number);
    bool LobbyRequest24(int group, int server, std::string_view password, bool flag, std::string_view text,
                        int number);
    bool LobbyRequest31(int group, int server, const JVGroupUpdate& update);
    bool LobbyRequest33(int group, int server, std::span<const std::byte> data, std::uint16_t port,
                        const char* address = nullptr); // null: our own
    bool LobbyRequest34(int group, int server);
    bool LobbyRequest42(int group, int server, std::span<const std::byte> block);
    bool LobbyRequest44(int group, int server);
    bool LobbyRequest45(int group, int server);
    bool LobbyRequest70(int group, int server);

    // The results of a match, collected until they are submitted.
    bool CreateGameResults(int match);
    bool SetGameResult(std::string_view player, std::uint32_t column, int value);
    bool SubmitGameResults(int group, int server);
    bool DeleteGameResults();

    // The ladder: set up a query, submit it, and read the rows once the listener has received its id.
    bool SetLadder(std::string_view name, int first, int second);
    bool SelectPlayer(std::string_view name, int count);
    bool SelectPlayers(std::span<const std::string_view> names);
    bool SelectRanks(int start, int count);
    bool SelectRanksWithFlag(int start, int count);
    std::uint32_t SubmitLadderQuery();
    bool GetRowCount(std::uint32_t query, std::uint32_t& count) const;
    bool SelectRow(std::uint32_t query, std::uint32_t row);
    bool NextRow(std::uint32_t query);
    bool GetIntField(std::uint32_t query, std::string_view column, int& value) const;
    bool GetTextField(std::uint32_t query, std::string_view column, std::string& text) const;
    bool ReleaseResult(std::uint32_t query);
    bool EndLadder();

    // Values that the service computes.
    std::uint32_t StartRemoteAlgorithm(std::string_view name);
    std::uint32_t RequestRemoteAlgorithm(int algorithm, std::span<const int> arguments, JVAlgorithmDone done,
                                         std::uint32_t& request);
    std::uint32_t EndRemoteAlgorithm();

    bool StartClan(std::string_view product, std::string_view text);
    bool EndClan();
    bool RequestClan1803(int value);
    bool RequestClan1840(int value, std::uint8_t flag);
    bool SendClanServiceRequest(std::string_view text);
    bool SetLanguage(std::string_view language);

    bool StartServerSearch(std::string_view game, std::string_view player);
    bool ResetServerSearch();
    bool SearchServers(int limit, std::string_view sortKey, bool flag,
                       std::span<const JVSearchCriterion> criteria, int& query);

    // Each pump has two time limits in milliseconds: for receiving messages, and for passing them to the
    // listener. Each step processes at least one message.
    bool PumpRouter(int receiving, int telling);
    bool PumpFriends(int receiving, int telling);
    bool PumpLobby(int receiving, int telling);
    bool PumpServerSearch(int receiving, int telling);
    bool PumpLadder(int receiving, int telling);
    std::uint32_t PumpRemoteAlgorithm(int receiving, int telling);
    bool PumpClan(int receiving, int telling);

private:
    std::unique_ptr<JVClientCore> mCore;
};
