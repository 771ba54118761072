#pragma once

#include "common/code/core/BFRef.h"

#include <cstdint>
#include <span>

class BFComponent;

// What a kind byte of the shell file stands for. The engine's kinds are rows in BFComponentFactory.cpp.
struct BFComponentKind {
    std::uint8_t number;
    BFRef<BFComponent> (*create)();
    std::uint16_t fewestChildren = 0; // that its class counts on; a record with less is damaged
};

template <class T> BFRef<BFComponent> BFNewComponent()
{
    return BFRef<T>::Take(new T);
}

BFRef<BFComponent> BFCreateComponent(std::uint8_t kind); // null when there is no such kind
std::uint32_t BFGetFewestChildren(std::uint8_t kind);

// The kinds of the game, which stand in tables of its own: {39, &BFNewComponent<MainMenu>}, ... No number may
// be taken twice; the highest so far is in code/shell/player/PlayerKinds.cpp.
void BFAddComponentKinds(std::span<const BFComponentKind> kinds);
