#include "common/code/effects/ParticleEffect.h"

#include "common/code/core/BFRandom.h"
#include "common/code/effects/EffectData.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

constexpr float kMilliseconds = 1000; // in a second

using S = BFParticleSettings;
constexpr std::array kGrowing = {&S::mLifetime, &S::mLifetimeVariation, &S::mSize, &S::mSizeVariation,
                                 &S::mSpeed,    &S::mSpeedVariation};
constexpr std::size_t kFirstScaled = 2; // a larger effect doesn't last longer

} // namespace

ParticleRequest::ParticleRequest(const ParticleEffectData& d)
    : mType(d.mResourceIndex), mIsPooled(!d.mIsLooping && d.mDuration < 60), mScale(d.mScale),
      mWidth(d.mWidth), mLength(d.mLength), mIsLooping(d.mIsLooping), mDelay(kMilliseconds * d.mDelay),
      mDuration(kMilliseconds * d.mDuration), mGrow(kMilliseconds * d.mGrow), mFade(kMilliseconds * d.mFade),
      mRespawnCount(d.mRespawnCount), mRespawnMinTime(kMilliseconds * d.mRespawnMinTime),
      mRespawnMaxTime(kMilliseconds * d.mRespawnMaxTime), mMaxDrawDistance(d.mMaxDrawDistance),
      mOnlyUpdateWhenVisible(d.mOnlyUpdateWhenVisible)
{
}

void ParticleEffect::Begin(const ParticleRequest& request)
{
    mRequest = request;
    mPosition = request.mPosition;
    mDirection = request.mDirection;
    Follow(request.mNode);
    mTotalTime = request.mDuration + request.mGrow + request.mFade;
    if (mTotalTime <= 0) {
        mTotalTime = kMilliseconds * (mEmitter->mEmissionEnd - mEmitter->mEmissionStart);
    }
}

void ParticleEffect::Reset()
{
    Follow(nullptr);
    mEmitter->Restart();
    mIsStarted = mIsSettled = false;
    mStartTime = mSimulatedTime = -1;
    mElapsedTime = 0;
}

void ParticleEffect::Start()
{
    BFParticleEmitter& emitter = *mEmitter;
    if (mRequest.mWidth > 0) {
        emitter.mSpawnBox.x = mRequest.mWidth;
    }
    if (mRequest.mLength > 0) {
        emitter.mSpawnBox.y = mRequest.mLength;
    }
    emitter.mSpawnBox *= mRequest.mScale;
    for (std::size_t i = 0; i < kGrowing.size(); ++i) {
        emitter.*kGrowing[i] *= i < kFirstScaled ? 1 : mRequest.mScale;
        mFullValues[i] = emitter.*kGrowing[i];
    }
    emitter.mIsAnimated = true;
    emitter.mIsPaused = false;
    emitter.mTiming.anchor = 0; // we count its time
    Place();
    emitter.Restart();
    emitter.Update(0); // else a burst that is shorter than a frame would lose its particles
    mIsStarted = true;
}

void ParticleEffect::Place()
{
    mEmitter->SetLocal(GetPlace());
    mEmitter->UpdateTransform();
}

void ParticleEffect::Fade()
{
    float strength = 1;
    if (!mRequest.mIsLooping && mTotalTime > 0) {
        const float time = std::fmod(mElapsedTime - mRequest.mDelay, mTotalTime);
        if (mRequest.mFade > 0 && time >= mTotalTime - mRequest.mFade) {
            strength = (mTotalTime - time) / mRequest.mFade;
        } else if (mRequest.mGrow > 0 && time <= mRequest.mGrow) {
            strength = time / mRequest.mGrow;
        }
    }
    for (std::size_t i = 0; i < kGrowing.size(); ++i) {
        *mEmitter.*kGrowing[i] = strength * mFullValues[i];
    }
}

bool ParticleEffect::Update(const BFCamera* camera, float now)
{
    if (mStartTime < 0) {
        mStartTime = now;
        mElapsedTime = 0;
    }
    const float step = now - mStartTime - mElapsedTime;
    mElapsedTime += step;
    if (mElapsedTime < mRequest.mDelay) {
        return true;
    }
    if (!mIsStarted) {
        Start();
    }
    if (mSimulatedTime < 0) {
        mSimulatedTime = mElapsedTime;
    }
    if (!mRequest.mIsLooping && mElapsedTime > mRequest.mDelay + mTotalTime) {
        return Respawn(now);
    }
    if (GetNode()) {
        Place();
    }
    Fade();
    if (mRequest.mOnlyUpdateWhenVisible && mIsSettled && camera && !IsInView(*camera)) {
        return true;
    }
    mSimulatedTime += step;
    const float age = std::max(mSimulatedTime - mRequest.mDelay, 0.0f) / kMilliseconds;
    mEmitter->Update(age);
    mIsSettled = mIsSettled || age >= mEmitter->mLifetime + mEmitter->mLifetimeVariation;
    return true;
}

bool ParticleEffect::Respawn(float now)
{
    if (mRequest.mRespawnCount <= 0) {
        return false;
    }
    --mRequest.mRespawnCount;
    mRequest.mDelay =
        BFRandom::GetShared().GetFloatInRange(mRequest.mRespawnMinTime, mRequest.mRespawnMaxTime);
    mStartTime = now;
    mElapsedTime = 0;
    mSimulatedTime = -1;
    return true;
}

bool ParticleEffect::IsInView(const BFCamera& camera) const
{
    return mIsStarted &&
           BFVector3::Distance(camera.mEye, mEmitter->GetWorld().position) <= mRequest.mMaxDrawDistance &&
           !camera.IsSphereCulled(mEmitter->GetWorldSphere());
}

void ParticleEffect::Draw(BFCamera& camera)
{
    constexpr int kEffects = 2; // the category
    if (IsInView(camera)) {
        mEmitter->Draw(camera, kEffects);
    }
}
