#pragma once

#include "common/code/effects/SpriteMesh.h"

#include <array>
#include <vector>

class BFCamera;
class PostProcessManager;

// Drops on the lens. They stick for a moment, slide down and fade; one sees a blurred picture through them.
class WaterDrops {
public:
    explicit WaterDrops(const PostProcessManager& passes);

    // From water that moves in this direction; so many drops a second when one looks into it.
    void Emit(const BFCamera& camera, const BFVector3& direction, float rate, float seconds);
    void Update(float seconds);
    void Draw(const BFCamera& camera, PostProcessManager& passes);
    void Reset() { mDrops.clear(); }
    std::size_t GetCount() const { return mDrops.size(); }

private:
    struct Spot {        // one of those where drops may land: they keep apart
        BFVector2 place; // across the view, 1 in front of the eye
        std::uint8_t shape;
    };
    struct Drop {
        BFVector2 place;
        std::uint8_t shape;
        float size, angle, spin, slide; // the latter two in a second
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
    float mWaitedTime = 0; // for the next drop
};
