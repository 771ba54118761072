#pragma once

#include <cstdint>

// kMsgLobbyEvent carries one of these codes, then its values. "Result" means: a bool true, or a bool false
// with the error's int code and its text. The clan service's answers are events 25 to 45, 57, 58 and 66
// to 68.
enum LobbyEvent : std::uint32_t {
    kLobbyAddressAllowed = 1,     // address: may connect to the hosted game now
    kLobbyMemberLeft = 3,         // string name: of the hosted game, or was not let in
    kLobbyMemberCame = 5,         // string name
    kLobbyGameLeft = 7,           //
    kLobbySignedIn = 8,           // result; nothing after a cancel. So with the next
    kLobbyAccountCreated = 9,     // result
    kLobbyGameCreated = 10,       // result of CreateGame
    kLobbyRoomLeft = 11,          // result of LeaveRoom
    kLobbyGameJoined = 12,        // result of JoinRoom
    kLobbyFriendChanged = 14,     // string name, int status, string, int, int, string
    kLobbyPlayerFound = 15,       // string name, int, string
    kLobbyFriendAdded = 17,       // bool ok, int code, string name, string text (empty when ok)
    kLobbyFriendRemoved = 18,     // the same
    kLobbyIgnoredPlayer = 19,     // string name
    kLobbyRoomChanged = 23,       // int room, -1 for none
    kLobbyRoomEntered = 24,       // true, uint; or a failure
    kLobbyPlayerLeftRoom = 49,    // string name
    kLobbyRoomAbandoned = 51,     //
    kLobbyGameRequestFailed = 52, // bool false, string text
    kLobbyFriendGame = 53,        // bool ok, string name, binary LobbyFriendGame
    kLobbyFriendLocation = 54,    // bool ok, string name, binary LobbyLocation
    kLobbyHostFound = 55,         // bool ok, string host's name, binary LobbyLocation
    kLobbyLadderAnswered = 56,    // uchar ok, int code, uint request: then read its rows
    kLobbyFriendsRequest = 59,    // result
    kLobbyPlayerIgnored = 61,     // bool ok, string name; [int code, string text]
    kLobbyPlayerNotIgnored = 62,  // the same
    kLobbyFriendListEnd = 63,     // bool ok, int code
    kLobbySearchAnswered = 64,    // bool ok, int result, int count
    kLobbyMemberState = 69,       // string name, ushort state, ushort old state, ushort how many are not done
    kLobbyMatchResults = 70,      // uint, bool ok, ushort n, binary of 40 n bytes; [uint code, string text]
    kLobbyServerLost = 71,        // int server
    kLobbyLost = 72,              //
    kLobbyRouterLost = 73,        //
    kLobbyVoiceWithout = 75,      // string name: he no longer speaks with this room
    kLobbyVoiceOpened = 76,       // the room's players speak past the host
    kLobbyVoiceClosed = 77        //
};

enum : std::uint16_t { kLobbyMatchDone = 0x10 }; // in a member's state: he is through with the match

enum LobbyQuestion : std::uint32_t { kWhereIsFriend = 0, kWhatDoesFriendPlay = 2 };

// The blocks travel between players as they stand here. Addresses are whole numbers as in BFAddress.
struct LobbyLocation {
    enum State : std::uint32_t { kNoGame = 0, kInGame = 2 };
    std::uint32_t kind = 1;
    std::uint32_t address = 0, port = 0;
    std::uint32_t state = kNoGame;
    std::uint32_t innerAddress = 0, innerPort = 0; // behind the same router it is reached there
    std::int32_t server = 0, room = 0, parent = 0;
};
static_assert(sizeof(LobbyLocation) == 36);

struct LobbyVisitor { // "I look at your game"
    std::uint32_t kind = 5;
    std::uint32_t address = 0, port = 0;
};
static_assert(sizeof(LobbyVisitor) == 12);

struct LobbyFriendGame {
    std::uint32_t kind = 3;
    std::uint32_t unused[2] = {};
    std::uint32_t isInGame = 0;
    char name[36] = {}; // of the game
};
static_assert(sizeof(LobbyFriendGame) == 52);
