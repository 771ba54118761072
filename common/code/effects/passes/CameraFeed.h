#pragma once

#include "common/code/effects/passes/LensMesh.h"

class PostProcessManager;

// The view through a remote camera: a ghost image, scan lines, and a recording mark or, if the signal is
// disturbed, static.
class CameraFeed {
public:
    explicit CameraFeed(const PostProcessManager& passes);
    void Draw(PostProcessManager& passes);

    bool mIsActive = false;
    bool mIsDisturbed = false;

private:
    LensMesh mGhost, mScanLines, mStaticLines, mRecordMark;
    float mNextJump = 0; // when the static lines next move, in game seconds
};
