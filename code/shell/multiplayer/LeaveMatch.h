#pragma once

#include <cstdint>

// The way out of a game with others. The host ends it for everybody.
void AskToLeaveMatch(std::uint16_t owner, void (*leave)());
void LeaveMultiplayerGame();
