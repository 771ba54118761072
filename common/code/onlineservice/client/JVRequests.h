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
