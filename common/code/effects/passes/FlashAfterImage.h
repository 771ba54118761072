#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class BFCamera;

// What the player saw when a flash blinded him stays before his eyes for a while.
class FlashAfterImage {
public:
    FlashAfterImage();
    // A flash somewhere in the world; the next picture is kept. After the time it begins to fade.
    void Request(const BFCamera& camera, const BFVector3& point, float seconds);
    void Draw(bool isHidden); // its time goes on while it is hidden
    void Reset();

private:
    struct Corona { // places on the screen, from 0 to 1
        float x, y, scale;
    };
    void Capture();

    BFRef<BFSurface> mPicture;
    LensMesh mMesh, mCoronaMesh;
    bool mIsRequested = false;
    std::optional<Corona> mCorona;   // when the flash was in view
    std::optional<float> mStartTime; // while there is something to see
    float mHoldTime = 0;
};
