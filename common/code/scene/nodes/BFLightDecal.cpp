/*
 * Loads a light decal and shows it as a textured copy of the room's walls. ReadBin fills the
 * fields; Build passes them to a temporary projector, clips the walls against it and keeps the
 * result in mModel, which Draw shows. Until Build has succeeded, Draw does nothing. Build also
 * stores the projected texture coordinates in mCoordinates, and AnimateProjection computes the
 * turned ones from these.
 */
#include "common/code/scene/nodes/BFLightDecal.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/view/OverlayMaterial.h"

bool BFLightDecal::ReadBin(std::istream& in)
{
    const auto version = ReadBytes<std::uint32_t>(in);
    ReadBytes(in, mWord);
    const auto projection = ReadBytes<std::uint32_t>(in);
    // Numbers other than kParallel and kCube become kPerspective, so an unknown value is never
    // cast to the enum.
    mProjection = projection == kParallel || projection == kCube ? Projection(projection) : kPerspective;
    ReadBytes(in, mPosition);
    ReadBytes(in, mOrientation);
    ReadBytes(in, mColour);
    ReadBytes(in, mBrightness);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    ReadBytes(in, mRange);
    ReadBytes(in, mOther);
    mTextureName.ReadBin(in);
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
    // Cleared first, so that Draw has nothing to show if this build fails.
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
    mCoordinates = mModel->GetSubMesh(0)->Get<kTextureSets>()[0];
    mModel->SetLocal(walls->GetWorld());
    mModel->GetPart(0).SetMaterial(CreateOverlayMaterial(mTextureName, true).Get());
    mModel->ComputeLocalSphere();
    mModel->UpdateTransform();
    mModel->RefreshNoHook();
    return true;
}

void BFLightDecal::Draw(BFCamera& camera, std::uint32_t now)
{
    constexpr int kEffect = 2;
    if (mEnabled && mModel) {
        if (mRotationSpeed != 0) {
            AnimateProjection(now);
        }
        mModel->Draw(camera, kEffect);
    }
}

// The pattern turns about its middle.
void BFLightDecal::AnimateProjection(std::uint32_t now)
{
    // Length of one turn in the unit of now: a speed of 10 gives 6000. The upper limit keeps the
    // cast in range for tiny speeds; Draw keeps out a speed of 0.
    const auto period = std::uint32_t(std::min(std::abs(60000 / mRotationSpeed), 1e9f));
    // With a period of 6000 and now at 7500, 1500 remain, a quarter turn: the angle is -pi/2 and
    // (1, 0.5) moves to (0.5, 0). Speeds above 60000 truncate the period to 0, which must not
    // reach the modulo.
    const auto [sin, cos] = SinCos(period == 0 ? 0 : -2 * kBFPi * float(now % period) / float(period));
    BFGeometry& part = *mModel->GetSubMesh(0);
    for (std::uint32_t i = 0; i < mCoordinates.size(); ++i) {
        const float u = mCoordinates[i].x - 0.5f, v = mCoordinates[i].y - 0.5f;
        part.SetVertexUV(i, {u * cos - v * sin + 0.5f, u * sin + v * cos + 0.5f});
    }
    part.MarkChanged(kTextureSets);
}
