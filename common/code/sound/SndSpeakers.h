#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <functional>
#include <optional>

struct SoundEvent;

constexpr std::int32_t kNobody = -1; // of people, who are objects of the game

// What the game knows of those who speak.
struct SndSpeakers {
    std::function<std::optional<BFVector3>(std::int32_t speaker)> find;     // nothing once he can't go on
    std::function<void(std::int32_t speaker, const SoundEvent* line)> tell; // it begins; null: it has ended
};
