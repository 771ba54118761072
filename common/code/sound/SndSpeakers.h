#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <functional>
#include <optional>

struct SoundEvent;

constexpr std::int32_t kNobody = -1; // no speaker; others are game objects

// Callbacks through which the game locates speakers and is notified when they speak.
struct SndSpeakers {
    std::function<std::optional<BFVector3>(std::int32_t speaker)> find; // empty if they can't speak any more
    std::function<void(std::int32_t speaker, const SoundEvent* line)> tell; // line begins; null: it ends
};
