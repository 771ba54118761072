#pragma once

#include "common/code/core/BFQuaternion.h"

#include <cstdint>
#include <optional>

class CameraPath;
class SetupFilePlanEntry;
class SimCamera;

// Camera moves ordered by a script. Several can run at once, each until it is finished.
class ScriptedCamera {
public:
    void Zoom(float fieldOfView, float rate) { mZoom = {fieldOfView, rate}; } // radians; radians per second
    void Play(const SetupFilePlanEntry& plan);                                // only its first path
    void Rotate(const BFQuaternion& from, const BFQuaternion& to, float length)
    {
        mTurn = {from, to, length};
    }
    void Track(std::int32_t object) { mTracked = object; }
    void Follow(std::int32_t object, const BFVector3& offset) { mFollowed = {object, offset}; }
    void Stop() { *this = {}; }
    void Leave() { mIsLeft = true; } // unfinished moves pause until the next scene
    void DropUnfinished();           // drops paused moves when a new scene orders its own
    void Update(SimCamera& camera, float dt);

private:
    struct ZoomMove {
        float mTarget, mRate;
    };
    struct PathMove {
        const SetupFilePlanEntry* mPlan;
        const CameraPath* mPath;
        float mTime = 0;
    };
    struct TurnMove {
        BFQuaternion mFrom, mTo;
        float mLength, mTime = 0;
    };
    struct FollowMove {
        std::int32_t mObject;
        BFVector3 mOffset;
    };
    static bool Advance(SimCamera& camera, PathMove& move, float dt); // false once finished

    std::optional<ZoomMove> mZoom;
    std::optional<PathMove> mLine, mCurve; // if both run, the curve is shown
    std::optional<TurnMove> mTurn;
    std::optional<std::int32_t> mTracked;
    std::optional<FollowMove> mFollowed;
    bool mIsLeft = false;
};
