#pragma once

#include "common/code/core/BFString.h"

// Texts shared by the screens of matches.
BFString YesNoText(bool isYes);
BFString OnOffText(std::int32_t value); // 1 is on
BFString ClassName(std::uint32_t playerClass);
BFString GetGameTypeName(std::int32_t type);
BFString GetMapName(const BFString& mission); // for display; "Random map" if it is random or unknown
BFString RankPrefix(std::uint8_t player);     // rank in stars; empty in LAN games
BFString GetPlayerName(std::uint8_t player);  // includes the rank, and a mark for the local player
bool IsLanGame();
