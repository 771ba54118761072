#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

struct ParticleEffectData;

// Settings of a particle effect. Times are in milliseconds.
struct ParticleRequest {
    ParticleRequest() = default;
    explicit ParticleRequest(const ParticleEffectData& definition);

    int mType = -1; // the resource index of the definition
    EffectPlace mPlace;
    bool mIsPooled = true; // false: created for this request alone
    float mScale = 1;
    float mWidth = 0, mLength = 0;             // area where particles spawn; 0: as set in the emitter
    bool mIsLooping = false;                   // runs until it is stopped
    float mDelay = 0;                          // negative: the effect began that long ago
    float mDuration = 0, mGrow = 0, mFade = 0; // all 0: lasts while particles spawn
    int mRespawnCount = 0;
    float mRespawnMinTime = 0, mRespawnMaxTime = 0;
    float mMaxDrawDistance = 1000;
    bool mOnlyUpdateWhenVisible = false;
    bool mKeepsOrientation = false; // does not turn with the node
};

// Runs one emitter: delays its start, lets it grow and fade, and respawns it.
class ParticleEffect : public BaseEffect {
public:
    enum LightKind { // how the effect changes the picture beyond its particles
        kPlain,
        kHotAir,
        kOnlyHotAir, // the particles themselves are not drawn
        kWetsLens,
        kSteamsLens,
        kDustsLens
    };

    explicit ParticleEffect(BFRef<BFParticleEmitter> emitter) : mEmitter(std::move(emitter)) {}

    void Begin(const ParticleRequest& request); // the emitter's settings must be complete
    void Reset();
    bool Update(const BFCamera* camera, float now); // without a camera everything counts as visible
    void Draw(BFCamera& camera);
    bool IsInView(const BFCamera& camera) const;
    void LetRunOut(float time); // stops spawning; ends after this time, in milliseconds
    void Settle();              // looping effects: continues as if running for a long time

    BFParticleEmitter& GetEmitter() { return *mEmitter; }
    const BFParticleEmitter& GetEmitter() const { return *mEmitter; }
    bool IsStarted() const { return mIsStarted; }
    void SetPosition(const BFVector3& position);                  // relative to its node
    void KeepOrientation() { mRequest.mKeepsOrientation = true; } // does not turn with its node
    void SetSpeed(float speed);                                   // affects new particles only
    void SetColor(const BFColor& colour); // tints the effect's own colours, so particles still fade
    bool IsSelfLit() const { return mEmitter->mIsSelfLit; }

    void WriteBin(std::ostream& out) const override;
    void ReadBin(std::istream& in) override; // continues where it was saved

    LightKind mLightKind = kPlain;

private:
    bool TurnsWithNode() const override { return !mRequest.mKeepsOrientation; }
    void ComputeTotalTime();
    void Start();
    void Place();
    void Fade(float elapsed);
    float GetSettleTime() const; // time after which as many particles die as spawn
    void CatchUp();
    bool Respawn(float now);

    BFRef<BFParticleEmitter> mEmitter;
    ParticleRequest mRequest;
    BFColor mColour;
    std::array<BFColor, 3> mOwnColours;
    BFVector3 mWallPlace; // where FindWalls was last called
    bool mIsStarted = false;
    bool mIsSettled = false;            // as many particles die as spawn
    float mTotalTime = 0;               // excludes the delay
    std::array<float, 6> mFullValues{}; // full values of the settings that grow and fade
    float mElapsedTime = 0;
    float mSimulatedTime = -1; // paused while out of view
};
