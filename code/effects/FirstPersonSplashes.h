#pragma once

#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

#include <span>
#include <vector>

class MotionManager;

// Water splashing on the player's weapon or on people, at the points of their models that face the water.
class FirstPersonSplashes {
public:
    struct Point {
        BFVector3 place, up; // up: away from the surface
    };
    struct Fall {
        BFVector3 direction;
        float rate = 0; // half the number of splashes per second
    };

    FirstPersonSplashes(float size, std::uint32_t capacity);
    // Collects the splash points of the models in the first `rows` rows, for a person at `place`.
    static std::vector<Point> CollectPoints(const MotionManager& models, std::size_t rows,
                                            const BFTransform& place);
    void Update(float seconds);
    void Follow(std::span<const Point> points); // moves the splashes along with their points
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
