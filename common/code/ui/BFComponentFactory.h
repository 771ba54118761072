#pragma once

#include "common/code/core/BFRef.h"

#include <cstdint>
#include <span>

class BFComponent;

// Maps a kind byte of the shell file to a class. The engine's kinds are listed in BFComponentFactory.cpp.
struct BFComponentKind {
    std::uint8_t number;
    BFRef<BFComponent> (*create)();
    std::uint16_t fewestChildren = 0; // number that the class relies on; a record with fewer is damaged
};

template <class T> BFRef<BFComponent> BFNewComponent()
{
    return BFRef<T>::Take(new T);
}

BFRef<BFComponent> BFCreateComponent(std::uint8_t kind); // null when there is no such kind
std::uint32_t BFGetFewestChildren(std::uint8_t kind);

// Registers the game's kinds from a table with rows such as {39, &BFNewComponent<MainMenu>}. Numbers must be
// unique; the highest so far is in code/shell/player/PlayerKinds.cpp.
void BFAddComponentKinds(std::span<const BFComponentKind> kinds);
