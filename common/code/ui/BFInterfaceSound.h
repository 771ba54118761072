#pragma once

#include <cstdint>

// The sounds of menus have numbers, which the shell file uses too. BFComponent::kSilent is none of them.
enum BFInterfaceSound : std::uint32_t {
    kSoundClick = 0,
    kSoundListOpens = 2,
    kSoundListCloses = 3,
    kSoundChoice = 6, // one of several, or on and off
    kSoundStep = 12
};

void PlayInterfaceSound(std::uint32_t kind);
