#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/effects/EffectFrames.h"
#include "common/code/effects/SpriteMesh.h"

struct ProjectileRequest {
    int mType = -1;
    BFVector3 mStart, mEnd;
    float mWidth = 0.125f, mLength = 1.25f;
    BFColor mColour;
    float mDelay = 0;   // milliseconds
    float mSpeed = 100; // units per second
};

// A bright streak that flies from one point to another, such as a tracer.
class ProjectileEffect : public BaseEffect {
public:
    ProjectileEffect() : mSprite(SpriteMesh::kRays, 1) {}
    void Begin(const ProjectileRequest& request, const EffectFrames& frames);
    void Reset();
    bool Update(const BFCamera* camera, float now);
    void Draw(BFCamera& camera) { mSprite.Draw(camera); }

private:
    ProjectileRequest mRequest;
    EffectFrames mFrames;
    SpriteMesh mSprite;
    float mTravelTime = 0;
};
