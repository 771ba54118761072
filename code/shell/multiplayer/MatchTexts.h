#pragma once

#include "common/code/core/BFString.h"

// Words that the screens of matches share.
BFString YesNoText(bool isYes);
BFString OnOffText(std::int32_t value); // 1 is on
BFString ClassName(std::uint32_t playerClass);
BFString GetGameTypeName(std::int32_t type);
BFString GetMapName(const BFString& mission); // as the players read it; "any map" for a random one
BFString RankPrefix(std::uint8_t player);     // his stars, where the online service has ranks
BFString GetPlayerName(std::uint8_t player);  // with these, and a mark for one's own
bool IsLanGame();
