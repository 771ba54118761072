#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

#include <functional>

struct LightHaloEffectData;

struct LightHaloRequest { // times are in milliseconds
    LightHaloRequest() = default;
    explicit LightHaloRequest(const LightHaloEffectData& definition);

    int mType = -1;
    EffectPlace mPlace{.direction = {}}; // with a direction, the halo is larger for viewers in the beam
    float mBaseScale = 1, mMaxScale = 1;
    BFColor mColour;
    float mDelay = 0;
};

// The glow round a lamp. Its size on the screen hardly changes with distance, but it shrinks as the lamp gets
// hidden. It runs until it is stopped.
class LightHaloEffect : public BaseEffect {
public:
    // How much of a point is hidden from the player: 0 to 1.
    using VisibilityTest = std::function<float(const BFVector3& point)>;

    LightHaloEffect() : mSprite(SpriteMesh::kFlat, 1) {}
    void Begin(const LightHaloRequest& request, const EffectFrames& frames);
    void Reset() { Follow(nullptr); }
    bool Update(const BFCamera* camera, float now);
    void Draw(BFCamera& camera, const VisibilityTest& test);

    void SetColor(const BFColor& colour) { mColour = colour; }
    void SetPosition(const BFVector3& point) { mPosition = point; }
    void WriteBin(std::ostream& out) const override;
    void ReadBin(std::istream& in) override;

private:
    float GetSizeFactor(const BFCamera& camera, const BFVector3& point) const;

    EffectFrames mFrames;
    SpriteMesh mSprite;
    float mBaseScale = 1, mMaxScale = 1;
    BFColor mColour;
    bool mIsOriented = false;
    struct Sight { // one per player on this machine
        float visibility = 1;
        bool wantsCheck = false;
    };
    std::array<Sight, 2> mSights;
    float mLastCheck = -100;
};
