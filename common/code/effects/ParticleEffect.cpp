#include "common/code/effects/ParticleEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/effects/EffectData.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"

namespace {

constexpr float kMilliseconds = 1000; // per second

using S = BFParticleSettings;
constexpr std::array kGrowing = {&S::mLifetime, &S::mLifetimeVariation, &S::mSize, &S::mSizeVariation,
                                 &S::mSpeed,    &S::mSpeedVariation};
constexpr std::size_t kFirstScaled = 2; // a larger effect doesn't last longer
constexpr std::array kColours = {&S::mMainColour, &S::mBirthColour, &S::mDeathColour};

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
    mType = request.mType;
    mRequest = request;
    mDelay = request.mDelay;
    SetPlace(request.mPlace);
    std::ranges::transform(kColours, mOwnColours.begin(), [this](auto colour) { return *mEmitter.*colour; });
    mColour = {};
    ComputeTotalTime();
}

void ParticleEffect::ComputeTotalTime()
{
    mTotalTime = mRequest.mDuration + mRequest.mGrow + mRequest.mFade;
    if (!(mTotalTime > 0)) {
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

void ParticleEffect::SetPosition(const BFVector3& position)
{
    mPosition = position;
    if (mIsStarted) {
        Place();
    }
}

void ParticleEffect::SetSpeed(float speed)
{
    constexpr std::size_t kSpeed = 4; // index in kGrowing
    mEmitter->mSpeed = mFullValues[kSpeed] = speed;
}

void ParticleEffect::SetColor(const BFColor& colour)
{
    mColour = colour;
    for (std::size_t i = 0; i < kColours.size(); ++i) {
        *mEmitter.*kColours[i] = mOwnColours[i];
    }
    mEmitter->TintColours(colour);
}

void ParticleEffect::LetRunOut(float time)
{
    mRequest.mIsLooping = false;
    mRequest.mRespawnCount = 0;
    mRequest.mGrow = mRequest.mFade = 0;
    mTotalTime = mElapsedTime - mDelay + time;
    mEmitter->mEmissionEnd = mEmitter->mEmissionStart;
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
    emitter.mTiming.anchor = 0; // this class keeps the emitter's time
    Place();
    emitter.Restart();
    emitter.Update(0); // else a burst that is shorter than a frame would lose its particles
    mIsStarted = true;
}

void ParticleEffect::Place()
{
    constexpr float kFar = 0.5f;
    mEmitter->SetLocal(GetPlace());
    mEmitter->UpdateTransform();
    const BFVector3& place = mEmitter->GetWorld().position;
    if (!mIsStarted || BFVector3::Distance(place, mWallPlace) > kFar) {
        mWallPlace = place;
        mEmitter->FindWalls();
    }
}

void ParticleEffect::Fade(float elapsed)
{
    float strength = 1;
    if (!mRequest.mIsLooping && mTotalTime > 0) {
        const float time = std::fmod(elapsed - mDelay, mTotalTime);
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
    if (mElapsedTime < mDelay) {
        return true;
    }
    if (!mIsStarted) {
        mDelay < 0 ? CatchUp() : Start();
    }
    if (mSimulatedTime < 0) {
        mSimulatedTime = mElapsedTime;
    }
    if (!mRequest.mIsLooping && mElapsedTime > mDelay + mTotalTime) {
        return Respawn(now);
    }
    if (GetNode()) {
        Place();
    }
    Fade(mElapsedTime);
    if (mRequest.mOnlyUpdateWhenVisible && mIsSettled && camera && !IsInView(*camera)) {
        return true;
    }
    mSimulatedTime += step;
    const float age = std::max(mSimulatedTime - mDelay, 0.0f) / kMilliseconds;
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
    mDelay = BFRandom::GetShared().GetFloatInRange(mRequest.mRespawnMinTime, mRequest.mRespawnMaxTime);
    mStartTime = now;
    mElapsedTime = 0;
    mSimulatedTime = -1;
    return true;
}

bool ParticleEffect::IsInView(const BFCamera& camera) const
{
    return mIsStarted && IsRoomVisible(mEmitter->GetWorldSphere()) &&
           GetDistanceScale(camera) *
                   BFVector3::Distance(camera.GetSceneEye(), mEmitter->GetWorld().position) <=
               mRequest.mMaxDrawDistance &&
           !camera.IsSphereCulled(mEmitter->GetWorldSphere());
}

void ParticleEffect::Draw(BFCamera& camera)
{
    if (mLightKind != kOnlyHotAir && IsInView(camera)) {
        mEmitter->Draw(camera, kEffectCategory);
    }
}

float ParticleEffect::GetSettleTime() const
{
    return kMilliseconds * (mEmitter->mLifetime + mEmitter->mLifetimeVariation);
}

void ParticleEffect::Settle()
{
    if (mRequest.mIsLooping) {
        mDelay = -GetSettleTime();
        CatchUp();
    }
}

// Simulates the time that has passed, with the steps of a low frame rate.
void ParticleEffect::CatchUp()
{
    constexpr float kStep = 1000.0f / 30;
    constexpr float kMostSteps = 2000;
    const float start = mRequest.mIsLooping ? std::max(mDelay, mElapsedTime - GetSettleTime()) : mDelay;
    const float span = mElapsedTime - start;
    Start();
    const float steps = std::min(std::ceil(span / kStep), kMostSteps);
    for (float step = 0; step < steps; ++step) {
        const float time = start + span * (step + 1) / steps;
        Fade(time);
        mEmitter->Update((time - mDelay) / kMilliseconds);
    }
    mSimulatedTime = mElapsedTime;
}

void ParticleEffect::WriteBin(std::ostream& out) const
{
    BaseEffect::WriteBin(out);
    const ParticleRequest& r = mRequest;
    WriteBytes(out, std::array{r.mScale, r.mWidth, r.mLength, r.mDuration, r.mGrow, r.mFade,
                               r.mRespawnMinTime, r.mRespawnMaxTime, r.mMaxDrawDistance});
    WriteBytes(out, std::array{r.mIsLooping, r.mOnlyUpdateWhenVisible, r.mKeepsOrientation});
    WriteBytes(out, std::int32_t(r.mRespawnCount));
    WriteBytes(out, mColour);
    WriteBytes(out, mElapsedTime);
}

void ParticleEffect::ReadBin(std::istream& in)
{
    BaseEffect::ReadBin(in);
    ParticleRequest& r = mRequest;
    for (float* const value : {&r.mScale, &r.mWidth, &r.mLength, &r.mDuration, &r.mGrow, &r.mFade,
                               &r.mRespawnMinTime, &r.mRespawnMaxTime, &r.mMaxDrawDistance}) {
        ReadBytes(in, *value);
    }
    for (bool* const value : {&r.mIsLooping, &r.mOnlyUpdateWhenVisible, &r.mKeepsOrientation}) {
        *value = ReadBytes<std::uint8_t>(in);
    }
    r.mRespawnCount = ReadBytes<std::int32_t>(in);
    SetColor(ReadBytes<BFColor>(in));
    ReadBytes(in, mElapsedTime);
    ComputeTotalTime();
    if (std::isfinite(mElapsedTime) && mElapsedTime >= mDelay) {
        CatchUp();
    }
}
