#include "common/code/scene/view/BFSceneCamera.h"

#include "common/code/scene/view/BFRenderer.h"

namespace {

constexpr std::size_t kSidePlanes = 4; // they come first in a frustum
constexpr float kMargin = 2;           // pixels, to make up for rounding

// A flat polygon that can be clipped by planes. Each plane adds one corner at most.
struct Polygon {
    std::array<BFVector3, 4 + kSidePlanes> corners;
    std::size_t count = 0;

    void Clip(const BFPlane& plane) // keeps what lies in front
    {
        Polygon rest;
        for (std::size_t i = 0; i < count; ++i) {
            const BFVector3& a = corners[i];
            const BFVector3& b = corners[(i + 1) % count];
            const float fromA = plane.GetDistance(a);
            const float fromB = plane.GetDistance(b);
            const bool isAInside = fromA >= -kBFTolerance;
            if (isAInside) {
                rest.Add(a);
            }
            if (isAInside != (fromB >= -kBFTolerance)) {
                rest.Add(a + (b - a) * (fromA / (fromA - fromB)));
            }
        }
        *this = rest;
    }

private:
    void Add(const BFVector3& corner)
    {
        if (count < corners.size()) { // rounding can make a plane cut more than two edges
            corners[count++] = corner;
        }
    }
};

const std::optional<BFMatrix>& GetBaseMatrix()
{
    static const std::optional<BFMatrix> kNone;
    const BFRenderer* renderer = BFRenderer::Get();
    return renderer ? renderer->GetBaseMatrix() : kNone;
}

} // namespace

std::optional<BFRect> BFSceneCamera::GetScreenRect(const std::array<BFVector3, 4>& corners) const
{
    const auto toWorld = [](const BFVector3& p) {
        return GetBaseMatrix() ? GetBaseMatrix()->TransformPoint(p) : p;
    };
    const auto getDepth = [&](const BFVector3& p) { return (toWorld(p) - mEye).Dot(GetView().forward); };
    if (std::ranges::all_of(corners, [&](const BFVector3& p) { return getDepth(p) < -kBFTolerance; })) {
        return std::nullopt;
    }
    Polygon polygon;
    std::ranges::copy(corners, polygon.corners.begin());
    polygon.count = corners.size();
    for (std::size_t i = 0; i < kSidePlanes; ++i) {
        polygon.Clip(GetPlanes().planes[i]);
    }
    if (polygon.count == 0) {
        return std::nullopt;
    }
    BFRect rect;
    for (std::size_t i = 0; i < polygon.count; ++i) {
        if (getDepth(polygon.corners[i]) <= kBFTolerance) {
            return mViewport; // the eye is in the opening
        }
        const BFVector4 p = ProjectToScreen(toWorld(polygon.corners[i]));
        rect.Add({p.x - kMargin, p.x + kMargin, p.y - kMargin, p.y + kMargin});
    }
    return rect.Intersect(mViewport) ? std::optional(rect) : std::nullopt;
}
