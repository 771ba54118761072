#pragma once

#include "common/code/effects/passes/LensMesh.h"

class PostProcessManager;

// The view through a remote camera: a doubled picture with lines, and a mark that it records or, when the
// signal is disturbed, more lines.
class CameraFeed {
public:
    explicit CameraFeed(const PostProcessManager& passes);
    void Draw(PostProcessManager& passes);

    bool mIsActive = false;
    bool mIsDisturbed = false;

private:
    LensMesh mGhost, mScanLines, mStaticLines, mRecordMark;
    float mNextJump = 0; // of the lines, in seconds of the game
};
