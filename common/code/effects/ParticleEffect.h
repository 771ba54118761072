#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

struct ParticleEffectData;

// What somebody wants to see. Times are milliseconds.
struct ParticleRequest {
    ParticleRequest() = default;
    explicit ParticleRequest(const ParticleEffectData& definition);

    int mType = -1; // the resource index of the definition
    BFVector3 mPosition, mDirection{0, 0, 1};
    BFXformObject* mNode = nullptr; // that it follows; the place is in its frame
    bool mIsPooled = true;          // else made for this request alone
    float mScale = 1;
    float mWidth = 0, mLength = 0; // of where particles are born; 0: as the emitter has them
    bool mIsLooping = false;       // until somebody stops it
    float mDelay = 0;
    float mDuration = 0, mGrow = 0, mFade = 0; // all 0: as long as particles are born
    int mRespawnCount = 0;
    float mRespawnMinTime = 0, mRespawnMaxTime = 0;
    float mMaxDrawDistance = 1000;
    bool mOnlyUpdateWhenVisible = false;
};

// Runs one emitter: waits, lets it grow and fade, begins again, and ends.
class ParticleEffect : public BaseEffect {
public:
    explicit ParticleEffect(BFRef<BFParticleEmitter> emitter) : mEmitter(std::move(emitter)) {}

    void Begin(const ParticleRequest& request); // the emitter has its settings already
    void Reset();
    bool Update(const BFCamera* camera, float now); // without a camera everything is in view
    void Draw(BFCamera& camera);
    bool IsInView(const BFCamera& camera) const;

    BFParticleEmitter& GetEmitter() { return *mEmitter; }
    float GetStartTime() const { return mStartTime; } // below 0 before the first update

private:
    void Start();
    void Place();
    void Fade();
    bool Respawn(float now);

    BFRef<BFParticleEmitter> mEmitter;
    ParticleRequest mRequest;
    bool mIsStarted = false;
    bool mIsSettled = false;            // as many particles die as are born
    float mTotalTime = 0;               // after the delay
    std::array<float, 6> mFullValues{}; // of what grows and fades
    float mStartTime = -1, mElapsedTime = 0;
    float mSimulatedTime = -1; // stands still while nobody looks
};
