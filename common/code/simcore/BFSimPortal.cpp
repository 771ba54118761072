#include "common/code/simcore/BFSimPortal.h"

#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimSettings.h"

#include <cmath>

namespace {

constexpr float kFlat = 1e-6f;

// The sign tells on which side of the line through a and b the point c lies.
float GetSide(const BFVector2& a, const BFVector2& b, const BFVector2& c)
{
    return (b - a).Cross(c - a);
}

} // namespace

BFSimPortal::BFSimPortal(const BFString& name, BFPortal& portal) : mName(name), mPortal(portal)
{
    const std::string_view letters = name.View().substr(0, name.View().find('_'));
    if (letters.size() == name.View().size()) {
        return; // only names with an underscore begin with letters
    }
    const auto has = [letters](char letter) { return letters.find(letter) != letters.npos; };
    mIsDoor = has('d');
    mIsWindow = !mIsDoor && has('w');
    mIsOpen = has('o');
    mHasPhantom = !mIsWindow && !has('t');
}

void BFSimPortal::SetGeometry(const std::array<BFVector3, 4>& corners, const BFVector3& centre)
{
    mCorners = corners;
    mCentre = centre;
    if (BFPlane plane; plane.SetFromPoints(corners[0], corners[1], corners[2])) {
        mNormal = plane.normal;
    }
    const BFBox box = GetBox();
    mGround = {box.min.XY(), box.max.XY()};
    if (mNormal.x * mNormal.y < 0) {
        std::swap(mGround[0].x, mGround[1].x);
    }
    if (std::abs(mNormal.x) > kFlat || std::abs(mNormal.y) > kFlat) {
        const BFVector2 along = mNormal.Cross(BFSimSettings::kUp).GetNormalized().XY();
        const BFVector2 middle = (mGround[0] + mGround[1]) * 0.5f;
        const float half = std::sqrt((mGround[1] - mGround[0]).LengthSquared()) / 2;
        mGround = {middle - along * half, middle + along * half};
    }
}

BFBox BFSimPortal::GetBox() const
{
    BFBox box;
    box.SetFromPoints(mCorners);
    return box;
}

bool BFSimPortal::CrossesGround(const BFVector3& from, const BFVector3& to) const
{
    if (std::abs(mNormal.z) > kFlat) {
        return false;
    }
    const auto& [a, b] = mGround;
    const BFVector2 start = from.XY(), end = to.XY();
    return GetSide(a, b, start) * GetSide(a, b, end) <= 0 &&
           GetSide(start, end, a) * GetSide(start, end, b) <= 0;
}

bool BFSimPortal::IsCrossedBy(const BFVector3& from, const BFVector3& to, float maxDistance) const
{
    const BFVector3 way = to - from;
    const BFRay ray = {from, way};
    const std::optional<float> t = RayPlaneIntersect(ray, mPortal.GetPlane());
    return t && *t >= 0 && *t <= 1 && *t * way.Length() <= maxDistance && mPortal.IsPointInside(ray.At(*t));
}

bool BFSimPortal::IsWithin(const BFVector3& point, float radius) const
{
    return mPortal.SphereTouches({point, radius}).has_value();
}
