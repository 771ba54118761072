#pragma once

#include <cstdint>

// A kMsgLobbyEvent carries one of these codes, followed by its values. A "result" is a bool true, or a bool
// false with the error's int code and its text. Events 25 to 45, 57, 58 and 66 to 68 are the clan service's
// answers.
enum LobbyEvent : std::uint32_t {
    kLobbyAddressAllowed = 1, // address: may now connect to the hosted game
    kLobbyMemberLeft = 3,     // string name: has left the hosted game, or was refused
    kLobbyMemberCame = 5,     // string name
    kLobbyGameLeft = 7,
    kLobbySignedIn = 8,        // result; not sent after a cancel
    kLobbyAccountCreated = 9,  // result; not sent after a cancel
    kLobbyGameCreated = 10,    // result of CreateGame
    kLobbyRoomLeft = 11,       // result of LeaveRoom
    kLobbyGameJoined = 12,     // result of JoinRoom
    kLobbyFriendChanged = 14,  // string name, int status, string, int, int, string
    kLobbyPlayerFound = 15,    // string name, int, string
    kLobbyFriendAdded = 17,    // bool ok, int code, string name, string text (empty when ok)
    kLobbyFriendRemoved = 18,  // like kLobbyFriendAdded
    kLobbyIgnoredPlayer = 19,  // string name
    kLobbyRoomChanged = 23,    // int room, -1 for none
    kLobbyRoomEntered = 24,    // bool true, uint room; or a failed result
    kLobbyPlayerLeftRoom = 49, // string name
    kLobbyRoomAbandoned = 51,
    kLobbyGameRequestFailed = 52, // bool false, string text
    kLobbyFriendGame = 53,        // bool ok, string name, binary LobbyFriendGame
    kLobbyFriendLocation = 54,    // bool ok, string name, binary LobbyLocation
    kLobbyHostFound = 55,         // bool ok, string host's name, binary LobbyLocation
    kLobbyLadderAnswered = 56,    // uchar ok, int code, uint request, whose rows can now be read
    kLobbyFriendsRequest = 59,    // result
    kLobbyPlayerIgnored = 61,     // bool ok, string name; [int code, string text]
    kLobbyPlayerNotIgnored = 62,  // like kLobbyPlayerIgnored
    kLobbyFriendListEnd = 63,     // bool ok, int code
    kLobbySearchAnswered = 64,    // bool ok, int result, int count
    kLobbyMemberState = 69,       // string name, ushort state, ushort old state, ushort unfinished members
    kLobbyMatchResults = 70,      // uint, bool ok, ushort n, binary of 40 n bytes; [uint code, string text]
    kLobbyServerLost = 71,        // int server
    kLobbyLost = 72,
    kLobbyRouterLost = 73,
    kLobbyVoiceWithout = 75, // string name: has left the room's voice chat
    kLobbyVoiceOpened = 76,  // the room's players can now speak without the host
    kLobbyVoiceClosed = 77
};

enum : std::uint16_t { kLobbyMatchDone = 0x10 }; // bit in a member's state: has finished the match

enum LobbyQuestion : std::uint32_t { kWhereIsFriend = 0, kWhatDoesFriendPlay = 2 };

// These blocks are sent between players exactly as laid out here. Addresses are integers, as in BFAddress.
struct LobbyLocation {
    enum State : std::uint32_t { kNoGame = 0, kInGame = 2 };
    std::uint32_t kind = 1;
    std::uint32_t address = 0, port = 0;
    std::uint32_t state = kNoGame;
    std::uint32_t innerAddress = 0, innerPort = 0; // address for players behind the same router
    std::int32_t server = 0, room = 0, parent = 0;
};
static_assert(sizeof(LobbyLocation) == 36);

struct LobbyVisitor { // sent to the host of a game that a search has found
    std::uint32_t kind = 5;
    std::uint32_t address = 0, port = 0;
};
static_assert(sizeof(LobbyVisitor) == 12);

struct LobbyFriendGame {
    std::uint32_t kind = 3;
    std::uint32_t unused[2] = {};
    std::uint32_t isInGame = 0;
    char name[36] = {}; // name of the game
};
static_assert(sizeof(LobbyFriendGame) == 52);
