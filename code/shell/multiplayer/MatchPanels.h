#pragma once

#include <cstdint>
#include <span>

// What the menus round a match show of it, which depends on what is played.
enum class MatchScreen { kReadyRoom, kInGame, kSpectator, kRoundEnd };
std::span<const std::uint16_t> GetMatchPanels(MatchScreen screen, std::int32_t gameType);

// A panel of which there are several, each for other game types: is it the one for this game?
bool IsMatchPanel(MatchScreen screen, std::uint16_t panel);
