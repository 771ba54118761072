#pragma once

#include "common/code/core/BFColor.h"

#include <array>

class BFGameMessage;
class BFRoom;

// Sets the fog for the camera's room, with smooth transitions between rooms.
class RoomFog {
protected:
    RoomFog() = default;
    void RegisterFogHandlers();
    void UpdateFog(std::size_t view, const BFRoom* room); // the room of the view's camera

private:
    struct Fog {
        bool isOn = false;
        BFColor colour;
        float density = 0;
    };

    void HandleFog(const BFGameMessage& message);
    Fog GetFogOf(const BFRoom& room, const Fog& shown) const;
    void Approach(std::size_t view, const Fog& aim, float most);

    struct View { // one per player on a split screen
        Fog shown;
        float time = 0; // when the fog was last updated; 0: never
    };
    Fog mOfMap;
    std::array<View, 2> mViews;
    float mNear = 0, mFar = 0;
};
