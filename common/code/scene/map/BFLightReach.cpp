/*
 * Decides by the kind of a light what it can reach, and adds up its light at a point. A portal is
 * tested by its triangles or corners, geometry by its world sphere alone. Square spots share
 * GetSquareVolume, of which the sphere and point tests use the four sides and the portal test also
 * the near end. The reach follows from the light's own fields, but AccumulateAt takes the colour
 * from mNode, so CreateNodes must come first.
 */
#include "common/code/core/BFIntersect.h"
#include "common/code/scene/geometry/BFGeometry.h"
#include "common/code/scene/map/BFLight.h"
#include "common/code/scene/map/BFPortal.h"

namespace {

constexpr std::size_t kSides = 4; // side planes of a square light; its near end comes next

} // namespace

BFLight::SquareVolume BFLight::GetSquareVolume() const
{
    // The light looks along its local x axis and the corners lie at a distance of 1, so the half
    // sizes are tangents: 0.5 opens the light by about 27 degrees to each side.
    const BFVector3 middle = mPosition + mOrientation.Rotate({1, 0, 0});
    const BFVector3 w = mOrientation.Rotate({0, mSquareHalfWidth, 0});
    const BFVector3 h = mOrientation.Rotate({0, 0, mSquareHalfHeight});
    const std::array corners = {middle + w + h, middle + w - h, middle - w - h, middle - w + h};
    // The order of the points decides which way a plane faces, and the sides must come first, as
    // callers stop after kSides.
    return {BFPlane(mPosition, corners[0], corners[1]), BFPlane(mPosition, corners[3], corners[0]),
            BFPlane(mPosition, corners[2], corners[3]), BFPlane(mPosition, corners[1], corners[2]),
            BFPlane(corners[2], corners[3], corners[0])};
}

bool BFLight::ReachesPortal(const BFPortal& portal) const
{
    const auto& c = portal.GetCorners();
    const std::array<BFTriangle, 2> triangles = {{{c[0], c[1], c[2]}, {c[0], c[2], c[3]}}};
    switch (mKind) {
    case kDirectional:
    case kSun:
        return true;
    case kAttenuatedPoint:
    case kPoint:
        return std::ranges::any_of(triangles, [&](const BFTriangle& triangle) {
            return SphereTouchesTriangle(triangle, portal.GetPlane(), {mPosition, mRange}).has_value();
        });
    case kSpot:
        return std::ranges::any_of(triangles, [&](const BFTriangle& triangle) {
            return ConeTouchesTriangle(triangle, {mPosition, mDirection, GetConeRadians() / 2, mRange});
        });
    case kSquareSpot:
        // The portal is ruled out only if all its corners are behind the same plane. One that
        // passes a corner of the volume may still count as reached, which costs some work but
        // loses no light.
        return portal.GetBoundingSphere().Contains(mPosition, mRange) &&
               std::ranges::none_of(GetSquareVolume(), [&](const BFPlane& plane) {
                   return std::ranges::all_of(c,
                                              [&](const BFVector3& p) { return plane.GetDistance(p) < 0; });
               });
    default:
        return false;
    }
}

bool BFLight::ReachesPrimitive(BFGeometry& geometry) const
{
    // Geometry lists the light's node, so without one there is nothing to reach it with.
    return mNode && ReachesSphere(geometry.GetWorldSphere());
}

bool BFLight::ReachesSphere(const BFSphere& sphere) const
{
    switch (mKind) {
    case kDirectional:
    case kSun:
        return true;
    case kAttenuatedPoint:
    case kPoint:
        return sphere.Contains(mPosition, mRange);
    case kSpot: {
        // The sphere touches the cone if its centre lies in a cone enlarged by the sphere's radius.
        const auto [sin, cos] = SinCos(GetConeRadians());
        const BFVector3 toSphere = sphere.center - mPosition;
        // Moving the tip back by radius / sin shifts the cone's surface outwards by the radius: a
        // radius of 1 and a sine of 0.5 move it by 2.
        const BFVector3 fromWide = toSphere + mDirection * (sphere.radius / sin);
        const float ahead = mDirection.Dot(fromWide);
        // Comparing squares saves a root but loses the sign, so centres behind the moved tip have
        // to be excluded first.
        if (ahead <= 0 || fromWide.LengthSquared() * cos * cos > ahead * ahead) {
            return false;
        }
        const float behind = -mDirection.Dot(toSphere);
        const float squared = toSphere.LengthSquared();
        // Behind the real tip the enlarged cone reaches too far. There the tip is the nearest
        // point of the light, so the sphere has to contain it.
        const bool isBehindTip = behind > 0 && sin * sin * squared <= behind * behind;
        return !isBehindTip || squared <= sphere.radius * sphere.radius;
    }
    case kSquareSpot: {
        const SquareVolume volume = GetSquareVolume();
        return sphere.Contains(mPosition, mRange) &&
               std::all_of(volume.begin(), volume.begin() + kSides, [&](const BFPlane& side) {
                   // The centre may be outside by less than the radius: with a radius of 2, a
                   // distance of -1.5 passes and -2 fails. The near end isn't tested, so geometry
                   // closer than 1 counts too.
                   return side.GetDistance(sphere.center) > -sphere.radius;
               });
    }
    default:
        return false;
    }
}

void BFLight::AccumulateAt(BFColor& sum, const BFVector3& point) const
{
    switch (mKind) {
    case kProjected:
        return;
    case kAttenuatedPoint:
        mNode->AddPointContribution(sum, point, false);
        return;
    case kSquareSpot: {
        const SquareVolume volume = GetSquareVolume();
        // A point exactly on a side plane gets no light.
        if (std::all_of(volume.begin(), volume.begin() + kSides,
                        [&](const BFPlane& side) { return side.GetDistance(point) > 0; })) {
            mNode->AddPointContribution(sum, point, false);
        }
        return;
    }
    default:
        sum.AddRGB(mNode->LightPoint(point).colour);
        return;
    }
}
