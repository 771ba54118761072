#pragma once

#include <cstdint>
#include <span>

// The panels that a menu shows about the match. They depend on the game type.
enum class MatchScreen { kReadyRoom, kInGame, kSpectator, kRoundEnd };
std::span<const std::uint16_t> GetMatchPanels(MatchScreen screen, std::int32_t gameType);

// Some panels exist in a version for each kind of game. Returns whether this one suits the current game.
bool IsMatchPanel(MatchScreen screen, std::uint16_t panel);
