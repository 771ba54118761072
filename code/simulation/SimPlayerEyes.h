#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimEntity;
class BFSimRoom;
class SimHuman;

// How the player sees the world whose view is being worked on; without one, the first player. Effects, sounds
// and the display ask.
class SimPlayerEyes {
public:
    static BFVector3 GetPlayerViewPosition();
    static bool IsPlayerCameraFirstPerson();
    static bool GetPlayerCameraViewFlag(); // he looks with night vision
    static bool IsPlayerIndoorRoomClear(); // he is under a roof
    static void SetPlayerCameraMode(bool isFirstPerson);
    static bool IsPlayerFirstPerson(std::size_t player);
    static SimHuman* GetPlayerCameraObject(std::size_t player); // whom the camera follows, or null

    static void ShakeCameraNear(const BFVector3& point, float radius, float amplitude, float length,
                                float period);
    static bool GetWindAtCamera(std::size_t player, BFVector3& direction, float& strength); // of helicopters

    // 1 when something hides what lies in that direction, else 0. Without a room it is asked from the camera.
    static float GetOcclusion(const BFVector3& direction, const BFVector3& start, const BFSimRoom* room,
                              std::uint32_t mask, const BFSimEntity* ignored);

protected:
    SimPlayerEyes() = default;
    static void ServeParticles(); // they bounce off the world
};
