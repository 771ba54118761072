#pragma once

#include "common/code/render/BFDirect3DDrawManager.h"

#include <vector>

class PostProcessManager;

// The view of a dazed player: it wobbles and turns green.
class ScreenDistortionGrid {
public:
    void Reset() { *this = {}; }
    void Step(float seconds, PostProcessManager& passes);
    float GetStrength() const { return mStrength; }

    bool mIsActive = false;
    float mTarget = 1; // the strength that the effect approaches, from 0 to 1

private:
    void Animate();

    float mStrength = 0;
    float mPhase = 0; // radians
    std::vector<BFDynamicVertex> mCorners;
    std::vector<std::uint16_t> mTriangles;
};
