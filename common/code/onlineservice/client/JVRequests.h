#pragma once

#include <cstdint>

// Requests to the router; an answer, or what it tells by itself, has the same number.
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

// Lobby messages that open and close connections. Players' requests and events have only numbers.
enum JVLobbyCode : std::uint16_t {
    kJVLobbyServerAddress = 3, // asked of the router
    kJVLobbyServerClosed = 18, // this one, and the end of the lobby, are told by this side itself
    kJVLobbyServerGone = 19,   // as the router says
    kJVLobbyLogin = 21,
    kJVLobbyResults = 30,
    kJVLobbyClosed = 43,
    kJVLobbyGroupClosed = 55
};

// The same of the services.
enum JVServiceCode : std::uint16_t {
    kJVFindService = 1, // this and the next are asked of the router
    kJVOpenConnection = 2,
    kJVClanNotice = 103,
    kJVServiceUnreachable = 200, // this and the next are told by this side itself
    kJVServiceClosed = 201
};
