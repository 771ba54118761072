#pragma once

#include "common/code/core/BFQuaternion.h"

#include <cstdint>
#include <optional>

class CameraPath;
class SetupFilePlanEntry;
class SimCamera;

// The moves that a script makes with a camera, several at once. Each goes on until it is done.
class ScriptedCamera {
public:
    void Zoom(float fieldOfView, float rate) { mZoom = {fieldOfView, rate}; } // radians, in a second
    void Play(const SetupFilePlanEntry& plan);                                // its first path
    void Rotate(const BFQuaternion& from, const BFQuaternion& to, float length)
    {
        mTurn = {from, to, length};
    }
    void Track(std::int32_t object) { mTracked = object; }
    void Follow(std::int32_t object, const BFVector3& offset) { mFollowed = {object, offset}; }
    void Stop() { *this = {}; }
    void Leave() { mIsLeft = true; } // all moves wait for the next scene
    void DropUnfinished();           // which orders some of its own: the old ones are over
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
    static bool Advance(SimCamera& camera, PathMove& move, float dt); // whether it goes on

    std::optional<ZoomMove> mZoom;
    std::optional<PathMove> mLine, mCurve; // of both at once it shows the curve
    std::optional<TurnMove> mTurn;
    std::optional<std::int32_t> mTracked;
    std::optional<FollowMove> mFollowed;
    bool mIsLeft = false;
};
