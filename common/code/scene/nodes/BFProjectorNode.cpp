#include "common/code/scene/nodes/BFProjectorNode.h"

namespace {

// Returns the plane through one point that has the other point in front.
BFPlane MakeSide(const BFVector3& direction, const BFVector3& through, const BFVector3& inside)
{
    const BFVector3 normal = direction.GetNormalized();
    const BFPlane plane(normal, -normal.Dot(through));
    return plane.GetDistance(inside) < 0 ? BFPlane(-normal, -plane.d) : plane;
}

// Builds a matrix from its columns, which yield x, y, z and w of a point.
BFMatrix FromColumns(const BFVector4& x, const BFVector4& y, const BFVector4& z, const BFVector4& w)
{
    return BFMatrix{x, y, z, w}.Transpose();
}

BFVector4 MakeRow(const BFVector3& axis, float constant)
{
    return {axis.x, axis.y, axis.z, constant};
}

} // namespace

void BFProjectorNode::UpdateViewSize()
{
    mWidth = 2 * std::tan(mFieldOfView / 2);
    mHeight = mWidth * mAspect;
}

void BFProjectorNode::SetIntensityByte(float intensity)
{
    mIntensityByte = std::uint8_t(std::lrint(std::clamp(intensity, 0.0f, 1.0f) * 255));
}

BFProjectorNode::Frame BFProjectorNode::GetWorldFrame() const
{
    const BFTransform& world = GetWorld();
    return {world.position, world.rotation.r0, world.rotation.r1, world.rotation.r2, mWidth, mHeight, 1};
}

void BFProjectorNode::ComputeWorldTransform()
{
    BFLightNode::ComputeWorldTransform();
    if (mProjection != kSpherical) {
        mPlanes = BuildPlanes(GetWorldFrame());
    }
}

float BFProjectorNode::AttenuationAt(const BFVector3& point) const
{
    if (mKind != kProjected) {
        return BFLightNode::AttenuationAt(point);
    }
    const float strength = mIntensity * mDiffuseScale;
    return mProjection == kOrthographic
               ? strength
               : strength / std::max(BFVector3::Distance(GetWorld().position, point), kBFTolerance);
}

bool BFProjectorNode::IsSphereCulled(const BFSphere& sphere) const
{
    if (mProjection == kSpherical) {
        const float reach = mWidth / 2 + sphere.radius;
        return BFVector3::DistanceSquared(GetWorld().position, sphere.center) > reach * reach;
    }
    return std::ranges::any_of(mPlanes.planes, [&](const BFPlane& plane) {
        return plane.GetDistance(sphere.center) <= -2 * sphere.radius; // generous, as light may bleed over
    });
}

BFFrustumPlanes BFProjectorNode::BuildPlanes(const Frame& frame) const
{
    const BFVector3 look = frame.eye + frame.forward / frame.scale;
    const BFVector3 right = frame.side * (frame.width / 2);
    const BFVector3 top = frame.up * (frame.height / 2);
    // Each side contains one axis of the texture and, in perspective, the eye; otherwise the forward axis.
    const auto makeSide = [&](const BFVector3& toEdge, const BFVector3& axis) {
        const BFVector3 edge = look + toEdge;
        const BFVector3 sight = mProjection == kPerspective ? edge - frame.eye : frame.forward;
        return MakeSide(sight.Cross(axis), edge, look);
    };
    const BFVector3 nearest = frame.eye + frame.forward * (mNear / frame.scale);
    const BFVector3 farthest = frame.eye + frame.forward * (mFar / frame.scale);
    return {{makeSide(-right, frame.up), makeSide(right, frame.up), makeSide(top, frame.side),
             makeSide(-top, frame.side), BFPlane(frame.forward, -frame.forward.Dot(nearest)),
             BFPlane(-frame.forward, frame.forward.Dot(farthest))}};
}

void BFProjectorNode::PrepareForModel(const BFTransform& model)
{
    const Frame world = GetWorldFrame();
    mModel = {model.ToLocalPoint(world.eye),
              model.ToLocalVector(world.forward),
              model.ToLocalVector(world.up),
              model.ToLocalVector(world.side),
              world.width / model.scale,
              world.height / model.scale,
              model.scale};
}

BFVector3 BFProjectorNode::ProjectPoint(const BFVector3& point) const
{
    if (mProjection == kSpherical) {
        const BFVector3 d = point - mPlaneCenter;
        return {0.5f + d.Dot(mPlaneU) / mModel.width, 0.5f - d.Dot(mPlaneV) / mModel.height, 0};
    }
    const BFVector3 d = point - mModel.eye;
    const float across = d.Dot(mModel.side);
    const float up = d.Dot(mModel.up);
    if (mProjection == kOrthographic) {
        return {0.5f + across / mModel.width, 0.5f - up / mModel.height, 0};
    }
    // In perspective, the texture is mirrored horizontally.
    const float depth = d.Dot(mModel.forward);
    return {0.5f - across / (mWidth * depth), 0.5f - up / (mHeight * depth), -depth};
}

bool BFProjectorNode::ProjectOnPlane(const BFPlane& plane, BFColor& colour)
{
    const float distance = plane.GetDistance(mModel.eye);
    const float reach = mModel.width / 2;
    if (mClips && (distance <= 0.01f || distance > reach)) {
        return false;
    }
    mPlaneCenter = mModel.eye - distance * plane.normal;
    if (mFades) {
        const float light = distance < 0 ? 0 : std::clamp(1 - distance / reach, 0.0f, 1.0f);
        colour = {light, light, light, colour.alpha};
    }
    const float x = std::abs(plane.normal.x);
    const float y = std::abs(plane.normal.y);
    const float z = std::abs(plane.normal.z);
    const bool isWall = (x > y && x > z) || (y >= x && y >= z);
    const BFVector3 reference = isWall ? BFVector3{0, 0, 1} : BFVector3{1, 0, 0};
    mPlaneU = (-plane.normal).Cross(reference).GetNormalized();
    mPlaneV = (-plane.normal).Cross(mPlaneU).GetNormalized();
    return true;
}

BFMatrix BFProjectorNode::BuildDeviceTextureMatrix() const
{
    const Frame frame = GetWorldFrame();
    const auto makeRow = [&](const BFVector3& axis, float scale) {
        return MakeRow(axis * scale, -frame.eye.Dot(axis) * scale);
    };
    const BFVector4 depth = makeRow(frame.forward, 1);
    const BFVector4 one = {0, 0, 0, 1};
    if (mCubeTexture || mProjection == kSpherical) { // coordinates are directions
        float x = 1, y = 1;
        if (mProjection == kPerspective) {
            x = std::tan((kBFPi - mFieldOfView) / 2);
            y = x * mAspect;
        } else if (mProjection == kOrthographic) {
            x = mWidth / 2;
            y = mHeight / 2;
        }
        return FromColumns(makeRow(frame.side, x), makeRow(frame.up, y), depth, one);
    }
    // Yields the same u and v as ProjectPoint.
    const float range = mFar - mNear;
    if (mProjection == kOrthographic) {
        return FromColumns(makeRow(frame.side, 1 / mWidth) + 0.5f * one,
                           makeRow(frame.up, -1 / mHeight) + 0.5f * one, 1 / range * (depth + -mNear * one),
                           one);
    }
    return FromColumns(makeRow(frame.side, -1 / mWidth) + 0.5f * depth,
                       makeRow(frame.up, -1 / mHeight) + 0.5f * depth, mFar / range * (depth + -mNear * one),
                       depth);
}
