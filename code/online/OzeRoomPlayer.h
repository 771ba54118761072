#pragma once

#include "common/code/core/BFAddress.h"

#include <string>

// How the service tells where a player is: as the internet sees him, and in his own network.
struct LobbyPlayerAddress {
    std::uint32_t address = 0, port = 0;
    std::uint32_t innerAddress = 0, innerPort = 0;
};
static_assert(sizeof(LobbyPlayerAddress) == 16);

// A member of the game that this machine hosts or has joined in the lobby.
struct OzeRoomPlayer {
    LobbyPlayerAddress mPlace;
    std::string mName; // empty: nobody
    std::int32_t mTeam = -1;
    BFAddress mAddress;
    std::uint16_t mState = 0;
};

struct OzeRoomCandidate { // a room of the service in which games are opened
    std::int32_t room = 0;
    std::int32_t server = -1; // -1: nobody can enter it
    std::int32_t players = 0;
    std::uint32_t places = 0;
};
