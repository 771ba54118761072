#pragma once

#include "common/code/core/BFAddress.h"

#include <string>

// A player's addresses as the service sends them: external, and inside the player's own network.
struct LobbyPlayerAddress {
    std::uint32_t address = 0, port = 0;
    std::uint32_t innerAddress = 0, innerPort = 0;
};
static_assert(sizeof(LobbyPlayerAddress) == 16);

// A member of the game that this machine hosts or has joined in the lobby.
struct OzeRoomPlayer {
    LobbyPlayerAddress mPlace;
    std::string mName; // empty for a free entry
    std::int32_t mTeam = -1;
    BFAddress mAddress;
    std::uint16_t mState = 0;
};

struct OzeRoomCandidate { // a room of the service where games can be created
    std::int32_t room = 0;
    std::int32_t server = -1; // -1: can't be entered
    std::int32_t players = 0;
    std::uint32_t places = 0;
};
