#pragma once

#include "common/code/scene/view/BFCamera.h"

#include <optional>

class BFRoom;

// The view of a player, who is somewhere in the map.
class BFSceneCamera : public BFCamera {
public:
    BFRoom* mRoom = nullptr; // in which the eye is; null outside, where all rooms are drawn

    // The part of the screen in which a flat opening shows; nothing when it is out of view.
    std::optional<BFRect> GetScreenRect(const std::array<BFVector3, 4>& corners) const;
};
