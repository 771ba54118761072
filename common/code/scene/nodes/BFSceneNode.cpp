#include "common/code/scene/nodes/BFSceneNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

BFSceneNode::BFSceneNode(BFNodeType type) : BFSceneObject(type) {}

BFSceneNode::BFSceneNode(const BFSceneNode& other)
    : BFSceneObject(other), mFlags(other.mFlags), mWorldSphereStale(other.mWorldSphereStale),
      mWorldSphere(other.mWorldSphere), mLocalSphere(other.mLocalSphere), mMaterial(other.mMaterial),
      mCategory(other.mCategory)
{
    if (mMaterial && mMaterial->IsPrivate()) {
        mMaterial = BFRenderer::Get()->ShareMaterial(*mMaterial);
    }
}

BFSceneNode::~BFSceneNode()
{
    if (mDeviceData) {
        mDeviceData->mOwner = nullptr;
    }
}

void BFSceneNode::CopyNode(const BFSceneNode& source)
{
    mFlags = source.mFlags;
    mWorldSphereStale = source.mWorldSphereStale;
    mWorldSphere = source.mWorldSphere;
    mLocalSphere = source.mLocalSphere;
}

bool BFSceneNode::ReadBinary(std::istream& in)
{
    if (!BFSceneObject::ReadBinary(in)) {
        return false;
    }
    ReadBytes(in, mFlags);
    if (ReadBytes<std::uint8_t>(in)) {
        BFRenderer* renderer = BFRenderer::Get();
        if (!renderer) {
            return false; // only the renderer knows the length of the description
        }
        SetMaterial(renderer->ReadMaterial(in).Get());
    }
    ReadBytes(in, mLocalSphere);
    SetWorldSphere(ReadBytes<BFSphere>(in));
    return bool(in);
}

bool BFSceneNode::WriteBinary(std::ostream& out)
{
    if (!BFSceneObject::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, mFlags);
    WriteBytes(out, std::uint8_t(bool(mMaterial)));
    if (mMaterial) {
        BFRenderer::Get()->WriteMaterial(out, *mMaterial);
    }
    WriteBytes(out, mLocalSphere);
    WriteBytes(out, GetWorldSphere());
    return bool(out);
}

std::uint32_t BFSceneNode::SetSortedDraw(bool on, bool)
{
    return ChangeFlags(kSortedDraw, on ? kSortedDraw : 0);
}

std::uint32_t BFSceneNode::SetBatchedDraw(bool on, bool)
{
    return ChangeFlags(kBatchedDraw, on ? kBatchedDraw : 0);
}

std::uint32_t BFSceneNode::SetDrawGroup(std::uint32_t group, bool)
{
    return ChangeFlags(kDrawGroupMask, group << kDrawGroupShift);
}

void BFSceneNode::Draw(BFCamera&, int) {}

void BFSceneNode::DrawImmediate(BFCamera&, int) {}

void BFSceneNode::Refresh(int argument)
{
    RefreshMaterial();
    UpdateTransform();
    OnRefresh(argument);
}

void BFSceneNode::RefreshNoHook()
{
    RefreshMaterial();
    UpdateTransform();
}

bool BFSceneNode::IntersectRay(const BFRay&, BFRayPick&)
{
    return false;
}

bool BFSceneNode::RayHitsSphere(const BFRay& ray, const BFSphere& sphere)
{
    const BFVector3 toOrigin = ray.origin - sphere.center;
    const float c = toOrigin.LengthSquared() - sphere.radius * sphere.radius;
    if (c <= 0) {
        return true; // starts inside
    }
    const float b = 2 * ray.direction.Dot(toOrigin);
    return b < 0 && 4 * c * ray.direction.LengthSquared() <= b * b;
}

void BFSceneNode::SetMaterial(BFPCPrimitive* material)
{
    if (material != mMaterial.Get()) {
        mMaterial = material;
        RefreshMaterial();
    }
}

void BFSceneNode::RemovePassEntry(const BFLightNode& light)
{
    const auto entry = std::ranges::find(mPassEntries, &light, &BFPassEntry::light);
    if (entry != mPassEntries.end()) {
        mPassEntries.erase(entry);
    }
}

void BFSceneNode::PushLights(BFCamera& camera) const
{
    for (const BFPassEntry& entry : mPassEntries) {
        camera.PushLight(entry);
    }
}

void BFSceneNode::PopLights(BFCamera& camera) const
{
    for (std::size_t i = 0; i < mPassEntries.size(); ++i) {
        camera.PopLight();
    }
}

void BFSceneNode::CountStatistics(int category)
{
    if (mCategory == kNotCounted) {
        mCategory = category;
        BFRenderer::Get()->AddMemory(category, mStatistics);
    }
}
