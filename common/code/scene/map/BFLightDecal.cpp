/*
 * Cuts a mesh out of a room's model where a pattern of light falls and draws it over the walls.
 * Build sets up a temporary projector from the fields, clips the model with it and, if the pattern
 * rotates, creates the effect that turns it. Draw then works with what Build has left, so a new
 * position, size or texture needs another Build, while mEnabled counts at once.
 */
#include "common/code/scene/map/BFLightDecal.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"
#include "common/code/scene/map/AnimatedDecalEffect.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/OverlayMaterial.h"

BFLightDecal::BFLightDecal() = default;

// Defined here, where AnimatedDecalEffect is complete, because unique_ptr has to destroy it.
BFLightDecal::~BFLightDecal() = default;

bool BFLightDecal::ReadBin(std::istream& in)
{
    const auto version = ReadBytes<std::uint32_t>(in);
    ReadBytes<std::uint32_t>(in);
    const auto projection = ReadBytes<std::uint32_t>(in);
    // Unknown values become kPerspective, so mProjection always gets one of its enumerators.
    mProjection = projection == kParallel || projection == kCube ? Projection(projection) : kPerspective;
    ReadBytes(in, mPosition);
    ReadBytes(in, mOrientation);
    ReadBytes(in, mColour);
    ReadBytes(in, mBrightness);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    ReadBytes(in, mRange);
    // Not kept, but read so that the texture name starts at the right place.
    ReadBytes<std::array<float, 3>>(in);
    mTextureName.ReadBin(in);
    // Older records end with the name and leave the speed as it was.
    if (version >= 2) {
        ReadBytes(in, mRotationSpeed);
    }
    return bool(in);
}

void BFLightDecal::PrepareProjector(BFProjectorNode& projector) const
{
    projector.SetPosition(mPosition);
    projector.SetOrientation(mOrientation);
    projector.mWidth = mWidth;
    projector.mHeight = mHeight;
    projector.mNear = 0;
    projector.mFar = mRange;
    projector.mProjection = mProjection == kCube       ? BFProjectorNode::kSpherical
                            : mProjection == kParallel ? BFProjectorNode::kOrthographic
                                                       : BFProjectorNode::kPerspective;
    projector.mClips = true;
    projector.mDiffuse = mColour;
    projector.mDiffuseScale = mBrightness;
    projector.UpdateTransform();
}

bool BFLightDecal::Build(const BFRoom& room)
{
    // The effect points into the model's mesh, so it goes first. After a failed build both are
    // null and Draw does nothing.
    mTurn.reset();
    mModel = {};
    auto* walls = dynamic_cast<BFPolygonalModelBase*>(room.GetModel());
    if (!walls || mTextureName.IsEmpty()) {
        return false;
    }
    BFProjectorNode projector;
    PrepareProjector(projector);
    mModel = BFProjectionClipper(projector).ProjectModel(*walls, BFProjectionClipper::kSolid, 0);
    if (!mModel) {
        return false;
    }
    if (mRotationSpeed != 0) {
        // The effect copies the texture coordinates now, while they are still unrotated.
        mTurn = std::make_unique<AnimatedDecalEffect>(*mModel->GetSubMesh(0));
    }
    // The clipped mesh takes over the world transform of the walls it was cut from.
    mModel->SetLocal(walls->GetWorld());
    mModel->GetPart(0).SetMaterial(CreateOverlayMaterial(mTextureName, true).Get());
    mModel->ComputeLocalSphere();
    mModel->UpdateTransform();
    mModel->RefreshNoHook();
    return true;
}

void BFLightDecal::Draw(BFCamera& camera, std::uint32_t now)
{
    if (mEnabled && mModel) {
        AnimateProjection(now);
        mModel->Draw(camera, kEffectCategory);
    }
}

void BFLightDecal::AnimateProjection(std::uint32_t now)
{
    // A speed set to 0 after Build stops the pattern at its last angle.
    if (mTurn && mRotationSpeed != 0) {
        mTurn->Update(mRotationSpeed, now);
    }
}
