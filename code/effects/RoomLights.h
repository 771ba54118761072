#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector3.h"
#include "common/code/effects/AnimatedLightEffect.h"

#include <vector>

class BFGameMessage;
class BFRoom;
class BFXformObject;

// The light where something stands, from the lamps of its room and from the sun; and lightning, which lets
// the lamps of rooms flicker.
class RoomLights {
public:
    static BFColor SampleRoomLight(const BFRoom& room, const BFVector3& point); // at most white
    static bool IsLitBySun(const BFRoom& room, const BFVector3& point);
    // Effects are a little brighter than what stands there.
    static BFColor GetEffectLight(const BFRoom& room, const BFVector3& point);

    void LookForSun() { mNextSunTest = 0; } // at once: the player sees with other eyes

    // Lets the strongest lights of the room shine on the node, and no others. Answers how bright it is, up to
    // 1. Looking for the sun takes a ray: else it is as it was.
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
    void SetUpRoomLights(); // once the map stands
    void UpdateRoomLights();
    void ClearRoomLights();

private:
    void HandleLightningFlash(const BFGameMessage& message);
    void FindFlashRooms();
    void FlashRooms(bool on) const;
    void StartLamps();
    void UpdateSky(); // lightning, and whether the player sees the sun

    std::vector<AnimatedLightEffect> mLamps;
    std::vector<BFRoom*> mFlashRooms; // that lightning lights
    bool mIsFlashing = false;
    float mFlashEnd = 0;
    float mNextSunTest = 0;
};
