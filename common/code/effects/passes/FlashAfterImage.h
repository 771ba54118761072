#pragma once

#include "common/code/effects/passes/LensMesh.h"

#include <optional>

class BFCamera;
class PostProcessManager;

// What the player saw when a flash blinded him stays before his eyes for a while.
class FlashAfterImage {
public:
    struct Flash {
        BFVector3 point;     // somewhere in the world
        float holdTime = 0;  // after which it begins to fade; 0: there is none
        float startTime = 0; // 0: with the next picture
    };

    FlashAfterImage();
    void Request(const Flash& flash, int skipped = 0); // keeps the next picture, or one after it
    const Flash& GetFlash() const { return mFlash; }
    // While it is hidden its time goes on.
    void Draw(const BFCamera& camera, PostProcessManager& passes, bool isHidden);
    void Reset() { mFlash = {}; }

private:
    struct Corona { // places on the screen, from 0 to 1
        float x, y, scale;
    };
    std::optional<Corona> FindCorona(const BFCamera& camera) const; // when the flash is in view
    void Capture(const BFCamera& camera, PostProcessManager& passes);

    BFRef<BFSurface> mPicture;
    LensMesh mMesh, mCoronaMesh;
    Flash mFlash;
    int mPicturesLeft = 0; // to the one that is kept; 0: it has been
};
