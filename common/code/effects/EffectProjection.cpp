#include "common/code/effects/EffectProjection.h"

#include "common/code/effects/EffectData.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"

ProjectionRequest::ProjectionRequest(const EffectProjectionData& d)
    : mType(d.mResourceIndex), mWidth(d.mWidth), mHeight(d.mHeight), mNear(d.mNearPlane), mFar(d.mFarPlane),
      mProjection(BFProjectorNode::Projection(std::clamp(d.mSettings[0], 0, 2))), mClips(d.mSettings[1] != 0),
      mFallsOnThings(d.mFlags[1]), mDelay(1000 * d.mDelay)
{
}

EffectProjection::~EffectProjection() = default;

void EffectProjection::Begin(const ProjectionRequest& request, const EffectFrames& frames)
{
    mType = request.mType;
    mRequest = request;
    mFrames = frames;
    if (request.mLifetime < 0) {
        constexpr float kOfOnePicture = 600;
        mRequest.mLifetime = frames.IsAnimated() ? frames.GetPeriod() : kOfOnePicture;
    }
    mDelay = request.mDelay;
    SetPlace(request.mPlace);
    mProjector.mProjection = request.mProjection;
    mProjector.mWidth = request.mWidth;
    mProjector.mHeight = request.mHeight;
    mProjector.mNear = request.mNear;
    mProjector.mFar = request.mFar;
    mProjector.mClips = request.mClips;
    mProjector.mFades = true;
}

void EffectProjection::DetachFromNode(BFXformObject& node)
{
    constexpr float kAfterglow = 1000;
    BaseEffect::DetachFromNode(node);
    mRequest.mLifetime = mAge + kAfterglow;
}

void EffectProjection::PlaceProjector()
{
    const BFTransform place = GetPlace();
    mProjector.SetPosition(place.position);
    mProjector.SetOrientation(BFCamera::LookRotation(place.rotation.r2, place.rotation.r0));
    mProjector.UpdateTransform();
}

void EffectProjection::ProjectOn(BFPolygonalModelBase& model)
{
    const BFRef<BFPolygonalModelBase> lit =
        BFProjectionClipper(mProjector).ProjectModel(model, BFProjectionClipper::kSolid, 0);
    if (!lit) {
        return;
    }
    lit->SetLocal(model.GetWorld());
    lit->ComputeLocalSphere();
    lit->SetSortedDraw(true, true);
    lit->UpdateTransform();
    lit->RefreshNoHook();
    mLitParts.push_back(lit);
}

void EffectProjection::Project()
{
    mLitParts.clear();
    if (auto* const walls = dynamic_cast<BFPolygonalModelBase*>(GetRoom()->GetModel())) {
        ProjectOn(*walls);
    }
    if (!mRequest.mFallsOnThings) {
        return;
    }
    std::vector<BFPolygonalModelBase*> things;
    for (const Actor* const actor : GetRoom()->GetActors()) {
        CollectReceivers(*actor, mProjector, things);
    }
    for (BFPolygonalModelBase* const thing : things) {
        ProjectOn(*thing);
    }
}

bool EffectProjection::Update(const BFCamera*, float now)
{
    const std::optional<float> age = GetAge(now);
    if (!age || !GetRoom()) {
        return GetRoom();
    }
    mAge = *age;
    if (mRequest.mLifetime > 0 && mAge > mRequest.mLifetime) {
        return false;
    }
    if (!mIsProjected || GetNode()) { // without a node, the projection never changes
        PlaceProjector();
        Project();
        mIsProjected = true;
    }
    BFPCPrimitive* const material = mFrames.GetAt(mAge);
    for (const BFRef<BFPolygonalModelBase>& part : mLitParts) {
        part->GetPart(0).SetMaterial(material);
    }
    return true;
}

void EffectProjection::Draw(BFCamera& camera)
{
    if (IsRoomVisible()) {
        for (const BFRef<BFPolygonalModelBase>& part : mLitParts) {
            part->Draw(camera, kEffectCategory);
        }
    }
}
