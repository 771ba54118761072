#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector2.h"
#include "common/code/framework/OzeInputContext.h"

class SimHuman;

// What the head-up display shows of one view's human. It is filled once a frame; the panels only read it.
// Nobody there: the defaults.
struct HUDStatus {
    static const HUDStatus& Get(std::size_t view = 0); // 1: on a split screen
    static void Set(const HUDStatus& status, std::size_t view = 0);
    static void Refresh();

    bool LooksElsewhere() const // than through his own eyes
    {
        return context == kInputRespawn || context == kInputSecurityCamera || context == kInputSpectating;
    }

    SimHuman* human = nullptr;                     // of this frame
    const SimHuman* watched = nullptr;             // by the camera
    std::int8_t context = kInputOnFoot;            // an OzeInputContext, by what the camera shows
    float respawnDelay = 0;                        // seconds until he has to come back
    std::uint32_t health = 0, stance = 0, gas = 0; // as SimHuman has them
    bool isScoped = false, isOnLadder = false;     // a sniper's scope
    bool looksThroughRedDot = false, looksThroughRifleScope = false;
    bool isReloading = false, hasNightVision = false;
    bool isPlayerLed = true; // not by a script
    float useDone = -1;      // of what takes time, from 0 to 1; below 0: nothing
    BFVector2 facing = {1, 0};
    float spread = 0; // of the shots, as a part of the screen's width

    struct {
        BFString picture;
        std::uint32_t configuration = 0, fireMode = 0; // 0 single shots, 1 bursts
        int rounds = 0, capacity = 0;                  // of the magazine
        bool isCounted = true;                         // not for a gun without one
    } weapon;
    struct {
        BFString picture;
        int count = 0;
        float fuse = -1; // in seconds; below 0: none
    } item;
    struct {
        bool isHeld = false;
        // Of the time, from 0 to 1: what is over of it, or is to come until he can again; below 0: none.
        float part = -1;
    } breath;
    struct {
        float charge = 1;     // from 0 to 1, when it is hidden
        bool isEmpty = false; // it can't be used
    } vision;                 // the squad's special one
    BFString friendAhead;     // the name of who is under the crosshair
    bool aimsAtEnemy = false;
};
