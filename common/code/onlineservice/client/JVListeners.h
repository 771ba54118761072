#pragma once

#include "common/code/onlineservice/client/JVRecords.h"

#include <string_view>

// Listeners for the service's replies and events; override only what you need. Each part of the service
// reports in the order sent, during its own pump. Texts, records and data are only valid during the call. A
// failure comes with the service's error code; the other arguments may then be empty.

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter" // the names document what an override receives

class JVRouterListener {
public:
    virtual ~JVRouterListener() = default;
    virtual void OnPlayerInfo(JVReplyKind kind, std::string_view name, std::string_view text2,
                              std::string_view text3, std::string_view text4, std::string_view text5,
                              std::string_view nickname, std::string_view text6, int error)
    {
    }
    virtual void OnJoinWaitModule(JVReplyKind kind, std::string_view host, int port, int error) {}
    virtual void OnLogin(JVReplyKind kind, int error) {}
    virtual void OnLoginWaitModule(JVReplyKind kind, int error) {}
    virtual void OnSystemPage(int number, std::string_view text) {}
    virtual void OnRouterDisconnected() {}
    virtual void OnNewUser(JVReplyKind kind, int error) {}
    virtual void OnModifyUser(JVReplyKind kind, int error) {}
    virtual void OnReply222(JVReplyKind kind, std::string_view text0, std::string_view text1, int error) {}
};

class JVFriendsListener {
public:
    virtual ~JVFriendsListener() = default;
    virtual void OnLoginFriends(JVReplyKind kind, int error) {}
    virtual void OnAddFriend(JVReplyKind kind, int error, std::string_view name) {}
    virtual void OnDelFriend(JVReplyKind kind, int error, std::string_view name) {}
    // Replies about ignored players have a single result, which is negative on failure.
    virtual void OnAddIgnoreFriend(std::int32_t result, std::string_view name) {}
    virtual void OnDelIgnoreFriend(std::int32_t result, std::string_view name) {}
    virtual void OnIgnoreList(std::int32_t result) {}
    virtual void OnIgnoreFriend(std::string_view name) {}
    virtual void OnPager(std::string_view text0, std::string_view text1, std::string_view text2) {}
    virtual void OnPagePlayer(JVReplyKind kind, int error, std::string_view name) {}
    virtual void OnPeerMsg(std::string_view sender, std::span<const std::byte> data) {}
    virtual void OnPeerPlayer(JVReplyKind kind, int error, std::string_view name) {}
    virtual void OnChangeFriend(JVReplyKind kind, int error) {}
    virtual void OnStatusChange(JVReplyKind kind, int error) {}
    virtual void OnUpdateFriend(std::string_view name, int number1, std::string_view text2, int number3,
                                int number4, std::string_view text5)
    {
    }
    virtual void OnSearchPlayer(JVReplyKind kind, int error, std::string_view name, int number1,
                                std::string_view text2)
    {
    }
    virtual void OnReply152(JVReplyKind kind, int error, std::string_view text0, std::string_view text1,
                            std::string_view text2)
    {
    }
    virtual void OnFriendList(JVReplyKind kind, int error) {}
};

// A group is identified by its number and the server that holds it.
class JVLobbyListener {
public:
    virtual ~JVLobbyListener() = default;
    virtual void OnLobbyLogin(JVReplyKind kind, int error) {}
    virtual void OnLobbyServerClosed(int server) {}
    virtual void OnLobbyClosed() {}
    virtual void OnLobbyReply12(JVReplyKind kind, int error, std::string_view name, int group, int server) {}
    virtual void OnLobbyReply23(JVReplyKind kind, int error, std::string_view text, int group, int server) {}
    virtual void OnLobbyReply24(JVReplyKind kind, int error, std::string_view text, int group, int server) {}
    virtual void OnGroupRecord(const JVGroupRecord& group) {}
    virtual void OnGroupRecordShort(const JVGroupRecord& group) {}
    virtual void OnGroupInfo(const JVGroupRecord& group) {}
    virtual void OnGroupInfoShort(const JVGroupRecord& group) {}
    virtual void OnLobbyReply9(JVReplyKind kind, int error, int number) {}
    virtual void OnLobbyGroupClosed(int group, int server) {}
    virtual void OnLobbyPlayer(const JVLobbyPlayer& player) {}
    virtual void OnLobbyEvent51(std::string_view name, int group, int server) {}
    virtual void OnLobbyReply17(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyReply27(JVReplyKind kind, int error, std::string_view text, int number, int server) {}
    virtual void OnLobbyEvent59(int group, int server, std::string_view text1, std::string_view text2,
                                std::string_view text3)
    {
    }
    virtual void OnLobbyReply45(int status, int error, int group, int server) {}
    virtual void OnLobbyEvent61(int group, int server, std::string_view text) {}
    virtual void OnLobbyReply10(JVReplyKind kind, int error, std::string_view name, int group, int server) {}
    virtual void OnLobbyReply14(JVReplyKind kind, int error, int number, int server, int second) {}
    virtual void OnLobbyReply46(int status, int error, std::span<const std::byte> data, int group, int server)
    {
    }
    virtual void OnLobbyReply8(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyEvent57(int group, int server, int number) {}
    virtual void OnLobbyEvent62(int group, int server, int match) {}
    virtual void OnLobbyReply31(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyReply30(JVReplyKind kind, int error, int group) {}
    virtual void OnLobbyEvent32(int group, int server, std::string_view name, int number) {}
    virtual void OnLobbyReply15(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyReply33(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyEvent56(int group, int server, std::span<const std::byte> data,
                                std::string_view text3, std::string_view text4, int number)
    {
    }
    virtual void OnLobbyEvent151(int group, int server, std::string_view name, bool flag) {}
    virtual void OnLobbyReply41(JVReplyKind kind, int error, int group, int server) {}
    virtual void OnLobbyReply36(JVReplyKind kind, int error, int group, int server, std::string_view name) {}
    virtual void OnLobbyReply40(JVReplyKind kind, int error, int group, int server, std::string_view name) {}
    virtual void OnLobbyEvent64(int group, int server, std::string_view name) {}
    virtual void OnLobbyEvent63(int group, int server, std::string_view text) {}
    virtual void OnLobbyEvent65(int group, int server) {}
    virtual void OnLobbyEvent6(int server) {}
    virtual void OnLobbyReply42(JVReplyKind kind, int error) {}
    virtual void OnLobbyEvent66(std::string_view name, std::span<const std::byte> block) {}
    virtual void OnLobbyEvent106(std::string_view text, int number1, int number0) {}
    virtual void OnLobbyEvent69(std::string_view text, int number) {}
    virtual void OnLobbyEvent71(int number, JVReplyKind kind, int result,
                                std::span<const JVLobbyEntry> entries)
    {
    }
};

class JVPersistentDataListener {
public:
    virtual ~JVPersistentDataListener() = default;
    virtual void OnPersistentDataConnection(JVReplyKind kind, int error) {}
    virtual void OnPersistentDataClosed() {}
    virtual void OnPersistentDataRead(JVReplyKind kind, int error, int request,
                                      std::span<const std::byte> data)
    {
    }
    virtual void OnPersistentDataWritten(JVReplyKind kind, int error, int request) {}
};

class JVLadderListener {
public:
    virtual ~JVLadderListener() = default;
    virtual void OnLadderQueryResult(JVReplyKind kind, int error, std::uint32_t request) {}
};

class JVClanListener {
public:
    virtual ~JVClanListener() = default;
    virtual void OnClanLogin(JVReplyKind kind, int error, const JVClanRecord1896& clan) {}
    virtual void OnClanDisconnected(JVReplyKind kind, int error) {}
    virtual void OnClanReply1795(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1796(JVReplyKind kind, int error) {}
    virtual void OnClanReply1808(JVReplyKind kind, int error, std::string_view text, int value) {}
    virtual void OnClanReply1809(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1810(JVReplyKind kind, int error) {}
    // Each list event is followed by an event for each row.
    virtual void OnClanList1801(JVReplyKind kind, int error, int rows) {}
    virtual void OnClanRow1801(const JVClanRow1801& row) {}
    virtual void OnClanReply1805(JVReplyKind kind, int error) {}
    virtual void OnClanList1797(JVReplyKind kind, int error, int rows) {}
    virtual void OnClanRow1797(const JVClanRow1797& row) {}
    virtual void OnClanReply1798(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1799(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1800(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1803(JVReplyKind kind, int error, const JVClanRecord1803& record) {}
    virtual void OnClanList1804(JVReplyKind kind, int error, int rows) {}
    virtual void OnClanRow1804(const JVClanRow1804& row) {}
    virtual void OnClanList1802(JVReplyKind kind, int error, int rows) {}
    virtual void OnClanRow1802(const JVClanRow1802& row) {}
    virtual void OnClanReply1806(JVReplyKind kind, int error, std::string_view text, int value) {}
    virtual void OnClanReply1807(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1811(JVReplyKind kind, int error, std::string_view text, int value) {}
    virtual void OnClanReply1812(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1813(JVReplyKind kind, int error, std::string_view text) {}
    virtual void OnClanReply1814(JVReplyKind kind, int error, int value) {}
    virtual void OnClanReply1894() {}
    virtual void OnClanReply1904(JVReplyKind kind, int error, const JVClanRecord1904& record) {}
    virtual void OnClanList1840(JVReplyKind kind, int error, int rows) {}
    virtual void OnClanRow1840Kind74(JVReplyKind kind, int error, const JVClanRow1840& row) {}
    virtual void OnClanRow1840Kind75(JVReplyKind kind, int error, const JVClanRow1840& row) {}
    virtual void OnClanRow1840Kind73(JVReplyKind kind, int error, const JVClanRow1840& row) {}
    virtual void OnClanReply1905(JVReplyKind kind, int error) {}
    virtual void OnClanReply1906(JVReplyKind kind, int error, const JVClanRecord1906& record) {}
};

struct JVSearchCell {
    std::string name, value; // 33 bytes each at most
};

class JVSearchListener {
public:
    virtual ~JVSearchListener() = default;
    // Reports one game that was found, or none. isLast marks the end of the search.
    virtual void OnSearchRows(int query, std::int32_t result, std::span<const JVSearchCell> row, bool isLast)
    {
    }
};

#pragma GCC diagnostic pop
