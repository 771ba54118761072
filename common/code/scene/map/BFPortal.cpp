#include "common/code/scene/map/BFPortal.h"

#include "common/code/scene/view/BFSceneCamera.h"

void BFPortal::SetCorners(const std::array<BFVector3, 4>& corners)
{
    mCorners = corners;
    mPlane.SetFromPoints(corners[0], corners[1], corners[2]);
    BuildEdgePlanes();
    UpdateBoundingSphere();
}

void BFPortal::BuildEdgePlanes()
{
    for (std::size_t i = 0; i < mCorners.size(); ++i) {
        const BFVector3& next = mCorners[(i + 1) % mCorners.size()];
        mEdgePlanes[i].SetFromPoints(mCorners[i], next, next + mPlane.normal);
    }
}

void BFPortal::UpdateBoundingSphere()
{
    mBoundingSphere.SetFromPoints(mCorners.data(), mCorners.size());
}

bool BFPortal::IsPointInside(const BFVector3& point) const
{
    bool isInFront = false, isBehind = false; // which side is inside depends on the order of the corners
    for (const BFPlane& plane : mEdgePlanes) {
        const float distance = plane.GetDistance(point);
        isInFront |= distance > 0;
        isBehind |= distance < 0;
    }
    return !(isInFront && isBehind);
}

BFVector3 BFPortal::NearestPoint(const BFVector3& point) const
{
    const BFVector3 foot = mPlane.ProjectPoint(point);
    if (IsPointInside(foot)) {
        return foot;
    }
    std::array<BFVector3, 4> nearest;
    for (std::size_t i = 0; i < nearest.size(); ++i) {
        nearest[i] = ClosestPointOnSegment({mCorners[i], mCorners[(i + 1) % mCorners.size()]}, point);
    }
    return *std::ranges::min_element(
        nearest, {}, [&](const BFVector3& p) { return BFVector3::DistanceSquared(p, point); });
}

std::optional<BFPortal::Contact> BFPortal::SphereTouches(const BFSphere& sphere) const
{
    if (!mBoundingSphere.Intersects(sphere)) {
        return std::nullopt;
    }
    const BFVector3 nearest = NearestPoint(sphere.center);
    const float distance = BFVector3::Distance(nearest, sphere.center);
    return distance <= sphere.radius ? std::optional<Contact>({nearest, distance}) : std::nullopt;
}

bool BFPortal::RayHits(const BFRay& ray) const
{
    const std::optional<float> t = RayPlaneIntersect(ray, mPlane);
    return t && *t >= 0 && IsPointInside(ray.At(*t));
}

std::size_t BFPortal::AddAttachedActor(Actor& actor)
{
    const auto place = std::ranges::find(mAttachedActors, &actor);
    const auto index = std::size_t(place - mAttachedActors.begin());
    if (place == mAttachedActors.end()) {
        mAttachedActors.push_back(&actor);
    }
    return index;
}

bool BFPortal::CameraInside(const BFSceneCamera& camera) const
{
    constexpr float kDepth = 0.05f;
    const BFVector3 eye = camera.GetSceneEye();
    return std::abs(mPlane.GetDistance(eye)) < kDepth && IsPointInside(mPlane.ProjectPoint(eye));
}

bool BFPortal::CameraSees(const BFSceneCamera& camera, const BFRoom* room) const
{
    const BFPlane::Side side = mPlane.Classify(camera.GetSceneEye());
    return room == mRooms[0] ? side != BFPlane::kFront : room != mRooms[1] || side != BFPlane::kBehind;
}

bool BFPortal::ComputeScreenRect(const BFSceneCamera& camera)
{
    const std::optional<BFRect> rect = camera.GetScreenRect(mCorners);
    if (rect) {
        mScreenRect = *rect;
    }
    return rect.has_value();
}
