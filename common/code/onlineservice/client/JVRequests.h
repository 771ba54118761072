#pragma once

#include <cstdint>

// How long to wait for each answer while connecting to a server, in seconds. After a longer silence, the next
// request connects anew.
inline double gJVLongestAnswer = 20;

// Requests to the router. Its replies and its own events have the same numbers.
enum JVRequest : std::uint8_t {
    kJVNewUser = 1,
    kJVSearchPlayer = 8,
    kJVPlayerInfo = 19,
    kJVUpdateFriend = 74,
    kJVAddFriend = 75,
    kJVDelFriend = 76,
    kJVLoginWaitModule = 77,
    kJVLoginFriends = 78,
    kJVAddIgnoreFriend = 79,
    kJVDelIgnoreFriend = 80,
    kJVStatusChange = 81,
    kJVIgnoreList = 84,
    kJVIgnoreFriend = 85,
    kJVPagePlayer = 88,
    kJVFriendList = 89,
    kJVPeerMsg = 90,
    kJVPeerPlayer = 91,
    kJVDisconnectFriends = 92,
    kJVJoinWaitModule = 93,
    kJVModifyUser = 98,
    kJVPager = 101,
    kJVLogin = 102,
    kJVChangeFriend = 133,
    kJVRequest152 = 152,
    kJVSystemPage = 181,
    kJVLobbyServerLogin = 210,
    kJVRequest222 = 222,
    kJVSearchProfile = 251,
    kJVSearchServers = 252
};

// Lobby messages that open and close connections. All others only have numbers.
enum JVLobbyCode : std::uint16_t {
    kJVLobbyServerAddress = 3, // requested from the router
    kJVLobbyServerClosed = 18, // created on this side, like kJVLobbyClosed
    kJVLobbyServerGone = 19,   // reported by the router
    kJVLobbyLogin = 21,
    kJVLobbyResults = 30,
    kJVLobbyClosed = 43,
    kJVLobbyGroupClosed = 55
};

// Service messages with names. All others only have numbers.
enum JVServiceCode : std::uint16_t {
    kJVFindService = 1, // requested from the router, like kJVOpenConnection
    kJVOpenConnection = 2,
    kJVClanNotice = 103,
    kJVServiceUnreachable = 200, // created on this side, like kJVServiceClosed
    kJVServiceClosed = 201
};
