#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector2.h"

class SimHuman;

// What the head-up display shows of one view's human. It is filled once a frame; the panels only read it.
// Nobody there: the defaults.
struct HUDStatus {
    static const HUDStatus& Get(std::size_t view = 0); // 1: on a split screen
    static void Set(const HUDStatus& status, std::size_t view = 0);
    static void Refresh();

    SimHuman* human = nullptr;                     // of this frame
    std::uint32_t health = 0, stance = 0, gas = 0; // as SimHuman has them
    bool isScoped = false, looksThroughRedDot = false, isOnLadder = false;
    float useDone = -1; // of what takes time, from 0 to 1; below 0: nothing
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
    BFString friendAhead; // the name of who is under the crosshair
};
