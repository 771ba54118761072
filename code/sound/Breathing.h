#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <array>
#include <cstdint>

class SimHuman;

// Breathing of the player and the nearby squad, which gets heavier as they run.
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

    std::array<Breath, 4> mBreaths; // indexed by place in the squad
};
