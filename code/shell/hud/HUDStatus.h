#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector2.h"
#include "common/code/framework/OzeInputContext.h"

class SimHuman;

// What the head-up display shows about one view's human. It is updated once per frame; panels only read it.
// Without a human, it has its defaults.
struct HUDStatus {
    static const HUDStatus& Get(std::size_t view = 0); // 1: lower half of a split screen
    static void Set(const HUDStatus& status, std::size_t view = 0);
    static void Refresh();

    bool LooksElsewhere() const // the view isn't through the human's own eyes
    {
        return context == kInputRespawn || context == kInputSecurityCamera || context == kInputSpectating;
    }

    SimHuman* human = nullptr;                     // valid for this frame
    const SimHuman* watched = nullptr;             // the human that the camera follows
    std::int8_t context = kInputOnFoot;            // an OzeInputContext, depending on the camera
    float respawnDelay = 0;                        // seconds until the respawn is forced
    std::uint32_t health = 0, stance = 0, gas = 0; // same values as in SimHuman
    bool isScoped = false, isOnLadder = false;     // isScoped: looks through a sniper's scope
    bool looksThroughRedDot = false, looksThroughRifleScope = false;
    bool isReloading = false, hasNightVision = false;
    bool isPlayerLed = true; // false while a script controls the player
    float useDone = -1;      // progress of an action, from 0 to 1; below 0: none
    BFVector2 facing = {1, 0};
    float spread = 0; // spread of shots, as a fraction of the screen's width

    struct {
        BFString picture;
        std::uint32_t configuration = 0, fireMode = 0; // 0 single, 1 burst, 2 automatic
        int rounds = 0, capacity = 0;                  // refer to the magazine
        bool isCounted = true;                         // false for a gun without a magazine
    } weapon;
    struct {
        BFString picture;
        int count = 0;
        float fuse = -1; // in seconds; below 0: none
    } item;
    struct {
        bool isHeld = false;
        // The time held, or else the time until it can be held again, from 0 to 1; below 0: neither.
        float part = -1;
    } breath;
    struct {
        float charge = 1;     // from 0 to 1; hidden when full
        bool isEmpty = false; // it can't be used
    } vision;                 // the squad's special vision
    BFString friendAhead;     // name of the friend under the crosshair
    bool aimsAtEnemy = false;
};
