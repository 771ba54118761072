#pragma once

#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

#include <span>
#include <vector>

class MotionManager;

// Water that splashes on a weapon in the player's hands, or on people: at points of their models that lie
// open to it.
class FirstPersonSplashes {
public:
    struct Point {
        BFVector3 place, up; // away from the surface
    };
    struct Fall {
        BFVector3 direction;
        float rate = 0; // half of the splashes in a second
    };

    FirstPersonSplashes(float size, std::uint32_t capacity);
    // Those of a model that stands there, in all its rows.
    static std::vector<Point> CollectPoints(const MotionManager& models, std::size_t rows,
                                            const BFTransform& place);
    void Update(float seconds);
    void Follow(std::span<const Point> points); // they have moved, and with them all splashes
    void Emit(float seconds, std::span<const Point> points, const Fall& fall, const BFColor& colour);
    void Draw(BFCamera& camera);

private:
    struct Splash {
        BFVector3 place;
        std::size_t point;
        float age, angle;
        BFColor colour;
    };

    std::vector<Splash> mSplashes;
    float mSize;
    EffectFrames mLook;
    SpriteMesh mMesh;
};
