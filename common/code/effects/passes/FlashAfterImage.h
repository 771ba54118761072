#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class BFCamera;
class PostProcessManager;

// The after-image of a flash: what the player saw when it blinded them stays visible for a while.
class FlashAfterImage {
public:
    struct Flash {
        BFVector3 point;     // in world space
        float holdTime = 0;  // seconds until the image begins to fade; 0: no flash
        float startTime = 0; // 0: starts with the next frame
    };

    FlashAfterImage();
    void Request(const Flash& flash, int skipped = 0); // captures the next frame or a later one
    const Flash& GetFlash() const { return mFlash; }
    // Time passes even while it is hidden.
    void Draw(const BFCamera& camera, PostProcessManager& passes, bool isHidden);
    void Reset() { mFlash = {}; }

private:
    struct Corona { // screen coordinates, from 0 to 1
        float x, y, scale;
    };
    std::optional<Corona> FindCorona(const BFCamera& camera) const; // only if the flash is in view
    void Capture(const BFCamera& camera, PostProcessManager& passes);

    BFRef<BFSurface> mPicture;
    LensMesh mMesh, mCoronaMesh;
    Flash mFlash;
    int mPicturesLeft = 0; // frames left until the capture; 0: done
};
