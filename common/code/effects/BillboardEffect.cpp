#include "common/code/effects/BillboardEffect.h"

#include "common/code/core/BFMath.h"
#include "common/code/effects/EffectData.h"
#include "common/code/scene/nodes/BFDrawCategory.h"

BillboardRequest::BillboardRequest(const BillboardEffectData& d)
    : mType(d.mResourceIndex), mScale(d.mScale), mDelay(1000 * d.mDelay)
{
}

BillboardEffect::BillboardEffect(BFRef<BFModelNode> model) : mModel(std::move(model))
{
    mModel->SetOrientation(BFQuaternion().SetFromAxisAngle({1, 0, 0}, -kBFPi / 2));
    mModel->SetSortedDraw(true, true);
    mHolder->AddChild(BFRef<BFXformObject>(mModel.Get()));
}

void BillboardEffect::Begin(const BillboardRequest& request, const EffectFrames& frames)
{
    mType = request.mType;
    mFrames = frames;
    SetPlace(request.mPlace);
    mDelay = request.mDelay;
    mHolder->SetScale(request.mScale);
}

void BillboardEffect::Reset()
{
    Follow(nullptr);
    ResetTime();
    mIsStarted = false;
}

bool BillboardEffect::Update(const BFCamera*, float now)
{
    const std::optional<float> age = GetAge(now);
    if (!age) {
        return true;
    }
    if (*age > mFrames.GetPeriod()) {
        return false;
    }
    if (!mIsStarted) { // the billboard stays where it started, even if the node moves on
        mIsStarted = true;
        mHolder->SetPosition(GetPlace().position);
        mHolder->UpdateTransform();
    }
    for (std::uint32_t i = 0; i < mModel->GetSubMeshCount(); ++i) {
        mModel->GetSubMesh(i)->SetMaterial(mFrames.GetAt(*age));
    }
    return true;
}

void BillboardEffect::Draw(BFCamera& camera)
{
    if (mIsStarted) {
        mHolder->Draw(camera, kEffectCategory);
    }
}
