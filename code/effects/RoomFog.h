#pragma once

#include "common/code/core/BFColor.h"

#include <array>

class BFGameMessage;
class BFRoom;

// The fog of the room from which one looks. From one room to the next it changes softly.
class RoomFog {
protected:
    RoomFog() = default;
    void RegisterFogHandlers();
    void UpdateFog(std::size_t view, const BFRoom* room); // in which its camera is

private:
    struct Fog {
        bool isOn = false;
        BFColor colour;
        float density = 0;
    };

    void HandleFog(const BFGameMessage& message);
    Fog GetFogOf(const BFRoom& room, const Fog& shown) const;
    void Approach(std::size_t view, const Fog& aim, float most);

    struct View { // one, or two of a split screen
        Fog shown;
        float time = 0; // of the last step; 0: there was none
    };
    Fog mOfMap;
    std::array<View, 2> mViews;
    float mNear = 0, mFar = 0;
};
