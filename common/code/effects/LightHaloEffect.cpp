#include "common/code/effects/LightHaloEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/effects/EffectData.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/view/BFCamera.h"

LightHaloRequest::LightHaloRequest(const LightHaloEffectData& d)
    : mType(d.mResourceIndex), mBaseScale(d.mBaseScale), mMaxScale(d.mMaxScale), mColour(d.mColor),
      mDelay(1000 * d.mDelay)
{
}

void LightHaloEffect::Begin(const LightHaloRequest& request, const EffectFrames& frames)
{
    mType = request.mType;
    mFrames = frames;
    SetPlace(request.mPlace);
    mIsOriented = !request.mPlace.direction.IsZero();
    mBaseScale = request.mBaseScale;
    mMaxScale = request.mMaxScale;
    mColour = request.mColour;
    mDelay = request.mDelay;
}

bool LightHaloEffect::Update(const BFCamera*, float now)
{
    constexpr float kCheckPeriod = 200;
    if (!Has(kEnabled)) {
        return true;
    }
    if (const std::optional<float> age = GetAge(now)) {
        mSprite.SetMaterial(mFrames.GetAt(*age));
        mSprite.SetCount(1);
        if (*age - mLastCheck > kCheckPeriod) {
            mLastCheck = *age;
            for (Sight& sight : mSights) {
                sight.wantsCheck = true;
            }
        }
    }
    return true;
}

float LightHaloEffect::GetSizeFactor(const BFCamera& camera, const BFVector3& point) const
{
    constexpr float kNearest = 0.75f, kCone = kBFPi / 6;
    const float scale = GetDistanceScale(camera);
    float factor =
        std::sqrt(std::max(BFVector3::Distance(camera.GetSceneEye(), point) * scale - kNearest, 0.0f));
    if (mIsOriented) { // larger for viewers in the beam
        const BFVector3 shine = GetPlace().rotation.r2;
        const BFVector3 toEye = (camera.GetSceneEye() - point).GetNormalized();
        const float angle = std::acos(std::clamp(shine.Dot(toEye), -1.0f, 1.0f));
        if (angle <= kCone) {
            const float straight = std::abs(shine.Dot(camera.GetSceneView().forward));
            factor += factor * ((1 - angle / kCone) * 4 + 1) * (straight - 0.5f) * 10;
        }
    }
    return std::min(factor, mMaxScale);
}

void LightHaloEffect::Draw(BFCamera& camera, const VisibilityTest& test)
{
    const BFVector3 point = GetPlace().position;
    if (!Has(kEnabled) || mSprite.GetCount() == 0 || (!GetNode() && !IsRoomVisible()) ||
        BFVector3::Distance(camera.GetSceneEye(), point) > camera.mFar) {
        return;
    }
    const float factor = GetSizeFactor(camera, point);
    if (camera.IsSphereCulled({point, factor * mBaseScale})) {
        return;
    }
    Sight& sight = mSights[camera.mPlayer];
    if (test && std::exchange(sight.wantsCheck, false)) {
        sight.visibility = 1 - test(point);
    }
    if (const float size = factor * sight.visibility * mBaseScale; size > 0) {
        mSprite.SetSprite(0, point, size, mColour);
        mSprite.SetNormalVision(Has(kNormalVision));
        mSprite.Draw(camera);
    }
}

void LightHaloEffect::WriteBin(std::ostream& out) const
{
    BaseEffect::WriteBin(out);
    WriteBytes(out, mBaseScale);
    WriteBytes(out, mMaxScale);
    WriteBytes(out, mColour);
    WriteBytes(out, mIsOriented);
}

void LightHaloEffect::ReadBin(std::istream& in)
{
    BaseEffect::ReadBin(in);
    ReadBytes(in, mBaseScale);
    ReadBytes(in, mMaxScale);
    ReadBytes(in, mColour);
    mIsOriented = ReadBytes<std::uint8_t>(in);
    mLastCheck = -100;
}
