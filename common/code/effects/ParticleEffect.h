#pragma once

#include "common/code/effects/BaseEffect.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

struct ParticleEffectData;

// What somebody wants to see. Times are milliseconds.
struct ParticleRequest {
    ParticleRequest() = default;
    explicit ParticleRequest(const ParticleEffectData& definition);

    int mType = -1; // the resource index of the definition
    EffectPlace mPlace;
    bool mIsPooled = true; // else made for this request alone
    float mScale = 1;
    float mWidth = 0, mLength = 0; // of where particles are born; 0: as the emitter has them
    bool mIsLooping = false;       // until somebody stops it
    float mDelay = 0;
    float mDuration = 0, mGrow = 0, mFade = 0; // all 0: as long as particles are born
    int mRespawnCount = 0;
    float mRespawnMinTime = 0, mRespawnMaxTime = 0;
    float mMaxDrawDistance = 1000;
    bool mOnlyUpdateWhenVisible = false;
    bool mKeepsOrientation = false; // however the node turns
};

// Runs one emitter: waits, lets it grow and fade, begins again, and ends.
class ParticleEffect : public BaseEffect {
public:
    enum LightKind { // what it does to the picture besides being seen
        kPlain,
        kHotAir,
        kOnlyHotAir, // is not drawn itself
        kWetsLens,
        kSteamsLens,
        kDustsLens
    };

    explicit ParticleEffect(BFRef<BFParticleEmitter> emitter) : mEmitter(std::move(emitter)) {}

    void Begin(const ParticleRequest& request); // the emitter has its settings already
    void Reset();
    bool Update(const BFCamera* camera, float now); // without a camera everything is in view
    void Draw(BFCamera& camera);
    bool IsInView(const BFCamera& camera) const;
    void LetRunOut(float time); // nothing more is born; it ends after so many milliseconds
    void Settle();              // as if it had gone on for long, if it has no end

    BFParticleEmitter& GetEmitter() { return *mEmitter; }
    const BFParticleEmitter& GetEmitter() const { return *mEmitter; }
    bool IsStarted() const { return mIsStarted; }
    void SetPosition(const BFVector3& position);                  // in the frame of its node
    void KeepOrientation() { mRequest.mKeepsOrientation = true; } // whatever its node does
    void SetSpeed(float speed);                                   // of what is born from now on
    void SetColor(const BFColor& colour); // times its own ones, whose alphas are how it fades
    bool IsSelfLit() const { return mEmitter->mIsSelfLit; }

    void WriteBin(std::ostream& out) const override;
    void ReadBin(std::istream& in) override; // goes on where it was

    LightKind mLightKind = kPlain;

private:
    void ComputeTotalTime();
    void Start();
    void Place();
    void Fade(float elapsed);
    float GetSettleTime() const; // until as many particles die as are born
    void CatchUp();
    bool Respawn(float now);

    BFRef<BFParticleEmitter> mEmitter;
    ParticleRequest mRequest;
    BFColor mColour;
    std::array<BFColor, 3> mOwnColours;
    BFVector3 mWallPlace; // from where walls were looked for
    bool mIsStarted = false;
    bool mIsSettled = false;            // as many particles die as are born
    float mTotalTime = 0;               // after the delay
    std::array<float, 6> mFullValues{}; // of what grows and fades
    float mElapsedTime = 0;
    float mSimulatedTime = -1; // stands still while nobody looks
};
