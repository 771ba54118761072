#pragma once

#include "common/code/scene/view/BFCamera.h"

#include <optional>

class BFRoom;

// A player's view into the map.
class BFSceneCamera : public BFCamera {
public:
    BFRoom* mRoom = nullptr; // the eye's room; null outside, where all rooms are drawn

    // The screen rectangle of a flat opening, or nothing if it is out of view.
    std::optional<BFRect> GetScreenRect(const std::array<BFVector3, 4>& corners) const;
};
