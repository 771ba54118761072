#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class BFCamera;
class PostProcessManager;

// What the player saw when a flash blinded him stays before his eyes for a while.
class FlashAfterImage {
public:
    FlashAfterImage();
    // A flash somewhere in the world; the next picture is kept. After the time it begins to fade.
    void Request(const BFVector3& point, float seconds);
    // While it is hidden its time goes on.
    void Draw(const BFCamera& camera, PostProcessManager& passes, bool isHidden);
    void Reset();

private:
    struct Corona { // places on the screen, from 0 to 1
        float x, y, scale;
    };
    std::optional<Corona> FindCorona(const BFCamera& camera) const; // when the flash is in view
    void Capture(const BFCamera& camera, PostProcessManager& passes);

    BFRef<BFSurface> mPicture;
    LensMesh mMesh, mCoronaMesh;
    std::optional<BFVector3> mFlash; // since the last picture
    std::optional<float> mStartTime; // while there is something to see
    float mHoldTime = 0;
};
