#pragma once

#include "common/code/effects/SpriteMesh.h"

#include <array>
#include <vector>

class BFCamera;
class PostProcessManager;

// Drops on the lens. They stick for a moment, slide down and fade. The picture behind them is blurred.
class WaterDrops {
public:
    explicit WaterDrops(const PostProcessManager& passes);

    // The water moves in this direction. The rate, in drops per second, applies when looking straight into
    // it.
    void Emit(const BFCamera& camera, const BFVector3& direction, float rate, float seconds);
    void Update(float seconds);
    void Draw(const BFCamera& camera, PostProcessManager& passes);
    void Reset() { mDrops.clear(); }
    std::size_t GetCount() const { return mDrops.size(); }

private:
    struct Spot {        // where a drop may land, at a distance from others
        BFVector2 place; // in the view plane, at distance 1
        std::uint8_t shape;
    };
    struct Drop {
        BFVector2 place;
        std::uint8_t shape;
        float size, angle, spin, slide; // spin and slide: per second
        float slideStart, phase;
        float age = 0;
    };
    static BFCamera GetLens(const BFCamera& camera);
    void BuildLayout(const BFCamera& camera);

    SpriteMesh mSprites;
    BFRef<BFPCPrimitive> mMaterial;
    std::vector<Spot> mLayout;
    std::size_t mNextSpot = 0;
    std::vector<Drop> mDrops;
    float mWaitedTime = 0; // since the last drop
};
