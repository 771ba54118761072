#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector3.h"
#include "common/code/effects/AnimatedLightEffect.h"

#include <vector>

class BFGameMessage;
class BFRoom;
class BFXformObject;

// The light at any point, from the lamps of its room and the sun. Also shows flashes of lightning in rooms.
class RoomLights {
public:
    static BFColor SampleRoomLight(const BFRoom& room, const BFVector3& point); // never brighter than white
    static bool IsLitBySun(const BFRoom& room, const BFVector3& point);
    // Effects are lit a little more brightly than objects.
    static BFColor GetEffectLight(const BFRoom& room, const BFVector3& point);

    void LookForSun() { mNextSunTest = 0; } // tests again at once, as the player's view has switched

    // Lights the node with only the strongest lights of the room and returns its brightness, up to 1. If
    // looksForSun is false, isShaded isn't updated, which saves a raycast.
    struct Receiver {
        BFXformObject& node;
        BFVector3 centre;
        std::size_t mostLights = 3;
        bool looksForSun = true;
    };
    static float SelectObjectLights(const BFRoom& room, const Receiver& receiver, bool& isShaded);

protected:
    RoomLights() = default;
    void RegisterLightHandlers();
    void SetUpRoomLights(); // after the map is loaded
    void UpdateRoomLights();
    void ClearRoomLights();

private:
    void HandleLightningFlash(const BFGameMessage& message);
    void FindFlashRooms();
    void FlashRooms(bool on) const;
    void StartLamps();
    void UpdateSky(); // lightning, and whether the player sees the sun

    std::vector<AnimatedLightEffect> mLamps;
    std::vector<BFRoom*> mFlashRooms; // lit by lightning
    bool mIsFlashing = false;
    float mFlashEnd = 0;
    float mNextSunTest = 0;
};
