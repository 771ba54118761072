#pragma once

#include <cstdint>

// Menu sounds. The shell file uses the same numbers; BFComponent::kSilent plays none.
enum BFInterfaceSound : std::uint32_t {
    kSoundClick = 0,
    kSoundListOpens = 2,
    kSoundListCloses = 3,
    kSoundChoice = 6, // radio buttons and toggles
    kSoundStep = 12
};

void PlayInterfaceSound(std::uint32_t kind);
