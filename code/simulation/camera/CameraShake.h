#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Shakes the camera sideways and vertically with waves of random amplitude and period.
class CameraShake {
public:
    void Start(float amplitude, float period, float length);
    void Stop() { mLength = 0; }
    bool IsRunning() const;
    // The current displacement of the camera. If `fades` is set, it weakens towards the end.
    BFVector3 GetOffset(const BFVector3& lookDirection, bool fades) const;

private:
    struct Wave {
        float mAmplitude = 0, mPeriod = 0;

        float GetHeight(float time) const;
    };
    std::array<Wave, 3> mAside, mUp;
    float mStart = 0, mLength = 0;
};
