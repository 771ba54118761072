#pragma once

#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

#include <span>
#include <vector>

class MotionManager;

// Rain that splashes on a weapon in the player's hands, or on people: at points of their models that lie open
// to it.
class FirstPersonSplashes {
public:
    struct Point {
        BFVector3 place, up; // away from the surface
    };

    FirstPersonSplashes(float size, std::uint32_t capacity);
    // Those of a model that stands there, in all its rows.
    static void CollectPoints(const MotionManager& models, std::size_t rows, const BFTransform& place,
                              std::vector<Point>& points);
    void Update(float seconds, std::span<const Point> points, const BFVector3& direction, float rate);
    void Draw(BFCamera& camera, const BFColor& colour);

private:
    struct Splash {
        BFVector3 place;
        float age, angle;
    };

    std::vector<Splash> mSplashes;
    float mSize, mDue = 0;
    EffectFrames mLook;
    SpriteMesh mMesh;
};
