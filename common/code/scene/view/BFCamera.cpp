/*
 * Turns a camera's position, direction and lens settings into matrices and frustum planes, and
 * uses them to cull spheres and boxes and to project points. SetLookAt only stores values;
 * UpdateMatrices derives the view, the combined matrix and the planes, and has to run before
 * culling, projecting or Apply can see a change. The renderer's base matrix, when there is one,
 * enters the planes and the scene's eye and view. Drawing can also go through an optional sorted
 * queue or batch list, which begins with a reset and ends with a flush.
 */
#include "common/code/scene/view/BFCamera.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/map/BFOccluder.h"
#include "common/code/scene/nodes/BFTransform.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"

namespace {

constexpr std::size_t kMostOccluders = 200;

// Scales the plane so that its normal has length 1, because the sphere tests compare distances
// with radii. (0, 0, 2, 6) becomes the normal (0, 0, 1) with 3.
BFPlane MakePlane(const BFVector4& v)
{
    const float scale = 1 / std::sqrt(v.XYZ().LengthSquared());
    return {v.XYZ() * scale, v.w * scale};
}

} // namespace

void BFCamera::SetLookAt(const BFVector3& eye, const BFVector3& target, const BFVector3& up)
{
    // UpdateMatrices turns both the look direction and up by the orientation, so an old rotation
    // would be added to the new target.
    mOrientation = {};
    mEye = eye;
    mLookDirection = target - eye;
    mUp = up;
}

void BFCamera::UpdateMatrices()
{
    mView.eye = mEye;
    mView.nearDistance = mNear;
    mView.farDistance = mFar;
    mView.viewport = mViewport;
    mView.fieldOfView = mFieldOfView;
    mView.aspect = mAspect;

    // Normalizing removes the size of mLookDistance, but a negative one would still reverse the
    // view, and 0 would leave no direction.
    const BFVector3 f = (mOrientation.TransformVector(mLookDirection) * mLookDistance).GetNormalized();
    const BFVector3 worldUp = mOrientation.TransformVector(mUp);
    // Takes out the part of up that points along f, to make the axes perpendicular. Nothing
    // remains if the two are parallel.
    const BFVector3 u = (worldUp - worldUp.Dot(f) * f).GetNormalized();
    const BFVector3 s = f.Cross(u).GetNormalized();
    mView.forward = f;
    mView.up = u;
    mView.side = s;
    mView.target = mEye + f;
    mView.view = {{s.x, u.x, f.x, 0},
                  {s.y, u.y, f.y, 0},
                  {s.z, u.z, f.z, 0},
                  {-mEye.Dot(s), -mEye.Dot(u), -mEye.Dot(f), 1}};

    const float range = mFar - mNear;
    if (mProjection == kOrthographic) {
        // Here the field of view is a height in scene units rather than an angle.
        mView.projection = {{2 / (mAspect * mFieldOfView), 0, 0, 0},
                            {0, 2 / mFieldOfView, 0, 0},
                            {0, 0, 1 / range, 0},
                            {0, 0, -mNear / range, 1}};
    } else {
        // The angle is horizontal. At 90 degrees and an aspect of 2, t is 1 and the top is 0.5.
        // Depth runs from 0 at the near distance to 1 at the far one.
        const float t = std::tan(mFieldOfView / 2);
        mView.left = -t;
        mView.right = t;
        mView.top = t / mAspect;
        mView.bottom = -t / mAspect;
        mView.projection = {{1 / t, 0, 0, 0},
                            {0, mAspect / t, 0, 0},
                            {0, 0, mFar / range, 1},
                            {0, 0, -mNear * mFar / range, 0}};
    }
    // Stretches a part of the image, given as fractions from the top left, over the whole
    // viewport. For x from 0.5 to 1 the scale is 2 and the offset -1, so clip positions 0 to 1
    // become -1 to 1. The part must not be empty.
    const float width = mPart.maxX - mPart.minX, height = mPart.maxY - mPart.minY;
    mView.projection = mView.projection * BFMatrix{{1 / width, 0, 0, 0},
                                                   {0, 1 / height, 0, 0},
                                                   {0, 0, 1, 0},
                                                   {(1 - mPart.minX - mPart.maxX) / width,
                                                    (mPart.minY + mPart.maxY - 1) / height, 0, 1}};
    mViewProjection = mView.view * mView.projection;
    UpdateFrustum();
}

void BFCamera::UpdateFrustum()
{
    mPlanes = GetPlanesThrough(mViewport);
}

BFFrustumPlanes BFCamera::GetPlanesThrough(const BFRect& pixels) const
{
    // In a viewport from 0 to 800, pixel 200 maps to -0.5. The results for y are negated because
    // pixel rows count downwards.
    const auto toClip = [](float pixel, float from, float to) {
        return 2 * (pixel - from) / (to - from) - 1;
    };
    const float left = toClip(pixels.minX, mViewport.minX, mViewport.maxX);
    const float right = toClip(pixels.maxX, mViewport.minX, mViewport.maxX);
    const float top = -toClip(pixels.minY, mViewport.minY, mViewport.maxY);
    const float bottom = -toClip(pixels.maxY, mViewport.minY, mViewport.maxY);
    const BFRenderer* renderer = BFRenderer::Get();
    // The planes are in the nodes' space, which the base matrix transforms first.
    const BFMatrix m = renderer && renderer->GetBaseMatrix() ? *renderer->GetBaseMatrix() * mViewProjection
                                                             : mViewProjection;
    // The columns give a point's clip coordinates as dot products, so a limit such as x >= left *
    // w becomes a plane with its positive side inside.
    const BFMatrix columns = m.Transpose();
    const BFVector4 &x = columns.r0, &y = columns.r1, &z = columns.r2, &w = columns.r3;
    BFFrustumPlanes seen = {{MakePlane(-left * w + x), MakePlane(right * w + -1 * x),
                             MakePlane(top * w + -1 * y), MakePlane(-bottom * w + y), MakePlane(w + z),
                             MakePlane(w + -1 * z)}};
    if (renderer && renderer->GetClipPlane()) {
        seen.planes[4] = *renderer->GetClipPlane();
    }
    return seen;
}

void BFCamera::Apply() const
{
    BFRenderer::Get()->SetView(mView);
}

BFVector3 BFCamera::GetSceneEye() const
{
    const BFRenderer* const renderer = BFRenderer::Get();
    const bool isMirrored = renderer && renderer->GetBaseMatrix();
    return isMirrored ? renderer->GetBaseMatrix()->TransformPoint(mEye) : mEye; // mirroring is self-inverse
}

BFView BFCamera::GetSceneView() const
{
    BFView view = mView;
    const BFRenderer* const renderer = BFRenderer::Get();
    if (renderer && renderer->GetBaseMatrix()) {
        const BFMatrix& mirror = *renderer->GetBaseMatrix();
        view.eye = mirror.TransformPoint(mView.eye);
        view.target = mirror.TransformPoint(mView.target);
        view.forward = mirror.TransformVector(mView.forward);
        view.up = mirror.TransformVector(mView.up);
        view.side = -mirror.TransformVector(mView.side); // a reflection swaps left and right
        // The limits swap and change sign: -1 to 3 would become -3 to 1.
        view.left = -mView.right;
        view.right = -mView.left;
    }
    return view;
}

BFVector4 BFCamera::ProjectToScreen(const BFVector3& point) const
{
    const BFVector4 p = mViewProjection.Transform({point.x, point.y, point.z, 1});
    const float scale = 1 / (IsNearlyZero(p.w) ? kBFTolerance : p.w); // avoids a division by 0
    // One pixel less, so that the right edge falls on the last pixel: in a viewport from 0 to 800,
    // a clip x of 1 lands on 799.
    const float halfWidth = (mViewport.maxX - mViewport.minX - 1) / 2;
    const float halfHeight = (mViewport.maxY - mViewport.minY - 1) / 2;
    return {mViewport.minX + halfWidth * (1 + p.x * scale), mViewport.minY + halfHeight * (1 - p.y * scale),
            std::clamp(p.z * scale, 0.0f, 1.0f), 1};
}

BFQuaternion BFCamera::LookRotation(const BFVector3& direction, const BFVector3& up)
{
    const BFVector3 x = direction.GetNormalized();
    const BFVector3 across = up.Cross(x);
    if (across.LengthSquared() <= kBFTolerance) { // straight up or down: any side will do
        return BFQuaternion().SetFromTwoVectors({1, 0, 0}, x);
    }
    // The rotation takes x to the direction and z as near to up as possible. Looking along x with
    // z up gives no rotation.
    const BFVector3 y = across.GetNormalized();
    return BFQuaternion::FromMatrix({x, y, x.Cross(y)});
}

// Drops planes that the sphere lies wholly inside, so later tests of things within the sphere can
// skip them. Dropped planes are added to mask, even if the sphere is then culled, and a caller
// needs mask to turn them on again. With radius 2, a distance of 5 drops the plane, 1 keeps it and
// -2 culls.
bool BFCamera::CullSphereMasked(const BFSphere& sphere, PlaneMask& mask)
{
    for (int i = 5; i >= 0; --i) { // far and near planes first: they cull most
        const PlaneMask bit = PlaneMask(1 << i);
        if (!(mActivePlanes & bit)) {
            continue;
        }
        const float distance = mPlanes.planes[std::size_t(i)].GetDistance(sphere.center);
        if (distance <= -sphere.radius) {
            return true;
        }
        if (distance >= sphere.radius) {
            mActivePlanes ^= bit;
            mask |= bit;
        }
    }
    return IsHidden(sphere);
}

bool BFCamera::IsSphereCulled(const BFSphere& sphere) const
{
    for (std::size_t i = 0; i < mPlanes.planes.size(); ++i) {
        if (mActivePlanes >> i & 1 && mPlanes.planes[i].GetDistance(sphere.center) <= -sphere.radius) {
            return true;
        }
    }
    return IsHidden(sphere);
}

bool BFCamera::IsBoxCulled(const std::array<BFVector3, 8>& corners) const
{
    // All eight corners have to be outside the same plane, so a box beyond a corner of the frustum
    // may still pass.
    for (std::size_t i = 0; i < mPlanes.planes.size(); ++i) {
        const auto isOutside = [&](const BFVector3& p) { return mPlanes.planes[i].GetDistance(p) < 0; };
        if (mActivePlanes >> i & 1 && std::ranges::all_of(corners, isOutside)) {
            return true;
        }
    }
    return std::ranges::any_of(mOccluders, [&](const BFOccluder* o) { return o->OccludesBox(corners); });
}

bool BFCamera::IsHidden(const BFSphere& sphere) const
{
    return std::ranges::any_of(mOccluders, [&](const BFOccluder* o) { return o->OccludesSphere(sphere); });
}

bool BFCamera::AddOccluder(const BFOccluder& occluder)
{
    // Only the address is kept, so an occluder must outlive its place in the list. The limit also
    // bounds the work of each cull test, which may go through the whole list.
    if (mOccluders.size() == kMostOccluders) {
        return false;
    }
    mOccluders.push_back(&occluder);
    return true;
}

void BFCamera::PushLight(const BFPassEntry& entry)
{
    // Lights form a stack: PopLight releases the latest one. The entry's option gives way to 0
    // when the renderer allows no secondary lights.
    mLights.push_back(entry);
    BFRenderer& renderer = *BFRenderer::Get();
    renderer.GetLightRegistry().Activate(*entry.light, renderer.AllowsSecondaryLights() ? entry.option : 0);
}

void BFCamera::PopLight()
{
    if (!mLights.empty()) {
        // Released first, because the call reads the entry that pop_back destroys.
        BFRenderer::Get()->GetLightRegistry().Release(*mLights.back().light);
        mLights.pop_back();
    }
}

void BFCamera::BeginListener()
{
    if (mQueue) {
        mQueue->Reset();
    }
}

void BFCamera::EndListener()
{
    if (mQueue) {
        mQueue->Flush(*this);
    }
}

bool BFCamera::DrawThroughListener(BFSceneNode& part, BFXformObject& node, int category)
{
    // Without a queue, false tells the caller that the part was not taken.
    if (!mQueue) {
        return false;
    }
    mQueue->Add(*this, part, node, category);
    return true;
}

void BFCamera::BeginCollect()
{
    if (mBatchList) {
        mBatchList->Reset();
    }
}

void BFCamera::EndCollect()
{
    if (mBatchList) {
        mBatchList->FlushBatches(*this);
    }
}

void BFCamera::CollectNode(BFSceneNode& part, BFXformObject& node, bool second, int category)
{
    if (mBatchList) {
        mBatchList->AddInstance(*this, part, node, second, category);
    }
}

void BFCamera::CollectPart(BFSceneNode& part, BFSceneNode* card, BFXformObject& node, const BFBatchKey& key,
                           int category)
{
    if (mBatchList) {
        mBatchList->AddOverlay(part, card, node, key, category);
    }
}

// Reads in the order in which WriteBinary writes. Matrices and planes are not stored, so
// UpdateMatrices has to follow.
bool BFCamera::ReadBinary(std::istream& in)
{
    mSortedDraw = ReadBytes<std::uint8_t>(in);
    mBatching = ReadBytes<std::uint8_t>(in);
    mCulling = ReadBytes<std::uint8_t>(in);
    ReadBytes(in, mEye);
    mOrientation = ReadRotation(in);
    ReadBytes(in, mLookDistance);
    mProjection = ReadBytes<std::uint32_t>(in) ? kOrthographic : kPerspective;
    for (BFVector3* v : {&mUp, &mLookDirection}) {
        ReadBytes(in, *v);
    }
    for (float* f : {&mFieldOfView, &mAspect, &mNear, &mFar}) {
        ReadBytes(in, *f);
    }
    ReadBytes(in, mViewport);
    return bool(in);
}

// The part of the image, the lights and the occluders are not written.
bool BFCamera::WriteBinary(std::ostream& out) const
{
    for (const bool on : {mSortedDraw, mBatching, mCulling}) {
        WriteBytes(out, std::uint8_t(on));
    }
    WriteBytes(out, mEye);
    WriteRotation(out, mOrientation);
    WriteBytes(out, mLookDistance);
    WriteBytes(out, std::uint32_t(mProjection));
    for (const BFVector3& v : {mUp, mLookDirection}) {
        WriteBytes(out, v);
    }
    for (const float f : {mFieldOfView, mAspect, mNear, mFar}) {
        WriteBytes(out, f);
    }
    WriteBytes(out, mViewport);
    return bool(out);
}
