#pragma once

#include "common/code/core/BFColor.h"

class BFGameMessage;
class BFRoom;

// The fog of the room that the player is in. From one room to the next it changes softly.
class RoomFog {
protected:
    RoomFog() = default;
    void RegisterFogHandlers();
    void UpdateFog();

private:
    struct Fog {
        bool isOn = false;
        BFColor colour;
        float density = 0;
    };

    void HandleFog(const BFGameMessage& message);
    Fog GetFogOf(const BFRoom& room) const;
    void Approach(const Fog& aim, float most);

    Fog mOfMap, mShown;
    float mNear = 0, mFar = 0;
    float mTime = 0; // of the last step; 0: there was none
};
