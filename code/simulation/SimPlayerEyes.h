#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimEntity;
class BFSimRoom;
class SimHuman;

// How the player in view (see GetPlayerInView) sees the world. Used by effects, sounds and the display.
class SimPlayerEyes {
public:
    static BFVector3 GetPlayerViewPosition();
    static bool IsPlayerCameraFirstPerson();
    static bool GetPlayerCameraViewFlag(); // night vision is on
    static bool IsPlayerIndoorRoomClear(); // the player is indoors
    static void SetPlayerCameraMode(bool isFirstPerson);
    static bool IsPlayerFirstPerson(std::size_t player);
    static SimHuman* GetPlayerCameraObject(std::size_t player); // the human that the camera follows, or null

    static void ShakeCameraNear(const BFVector3& point, float radius, float amplitude, float length,
                                float period);
    static bool GetWindAtCamera(std::size_t player, BFVector3& direction, float& strength); // rotor wash only

    // 1 if something is in the way in that direction, else 0. Without a room, the ray starts at the camera.
    static float GetOcclusion(const BFVector3& direction, const BFVector3& start, const BFSimRoom* room,
                              std::uint32_t mask, const BFSimEntity* ignored);

protected:
    SimPlayerEyes() = default;
    static void ServeParticles(); // lets particles collide with the world
};
