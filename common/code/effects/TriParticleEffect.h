#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

class BFPolygonalModelBase;

struct ShatterRequest {
    const BFPolygonalModelBase* mModel = nullptr; // only its first part is used
    BFTransform mPlace;
    BFRoom* mRoom = nullptr;
    bool mIsPooled = true;
    float mDuration = 10; // seconds
    bool mHasWind = false, mHasPointForce = false, mCollides = false;
    float mDelay = 0; // milliseconds
    BFVector3 mHitPoint;
    float mPush = 0; // speed away from mHitPoint
};

// Breaks a model into its triangles, which fly apart.
class TriParticleEffect : public BaseEffect {
public:
    explicit TriParticleEffect(std::uint32_t triangles);
    void Begin(const ShatterRequest& request); // the emitter's forces must be complete
    void Reset();
    bool Update(const BFCamera* camera, float now);
    void Draw(BFCamera& camera);
    BFParticleEmitter& GetEmitter() { return *mEmitter; }

private:
    void TakeTriangles(const ShatterRequest& request);

    BFRef<BFParticleEmitter> mEmitter;
    float mDuration = 0;
    bool mIsStarted = false;
};
