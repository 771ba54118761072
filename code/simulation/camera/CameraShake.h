#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Throws the picture about, aside and up, by waves of random size and speed.
class CameraShake {
public:
    void Start(float amplitude, float period, float length);
    void Stop() { mLength = 0; }
    bool IsRunning() const;
    // Where to, while one looks in this direction; it grows weaker towards its end if it fades.
    BFVector3 GetOffset(const BFVector3& lookDirection, bool fades) const;

private:
    struct Wave {
        float mAmplitude = 0, mPeriod = 0;

        float GetHeight(float time) const;
    };
    std::array<Wave, 3> mAside, mUp;
    float mStart = 0, mLength = 0;
};
