#pragma once

#include <cstdint>

// These leave a multiplayer game. If the host leaves, the game ends for all players.
void AskToLeaveMatch(std::uint16_t owner, void (*leave)());
void LeaveMultiplayerGame();
