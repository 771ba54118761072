#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <array>
#include <cstdint>

class SimHuman;

// Who runs is out of breath: one hears oneself, and those of the squad who are near.
class Breathing {
public:
    void Update();
    void Clear() { mBreaths = {}; }

    static inline bool sIsOn = true; // "togglebreathing" on the console

private:
    struct Breath {
        float exertion = 0; // in percent
        bool isRunning = false, isHeld = false;
        SndEmitterRef sound;
    };
    static void Tire(Breath& breath, const SimHuman& human);
    static void Breathe(Breath& breath, const SimHuman& human);

    std::array<Breath, 4> mBreaths; // by the places in the squad
};
