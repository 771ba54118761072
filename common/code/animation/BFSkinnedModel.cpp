#include "common/code/animation/BFSkinnedModel.h"

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/view/BFCamera.h"

#include <algorithm>

namespace {

const BFModelKind kKind(BFModelNode::kSkinned, []() -> BFRef<BFModelNode> {
    return BFRef<BFSkinnedModel>::Take(new BFSkinnedModel);
});

} // namespace

bool BFSkin::ReadBin(std::istream& in, std::uint32_t version)
{
    if (version >= 27) {
        positions.resize(ReadCount(in, sizeof(Position)));
        ReadItems(in, std::span(positions));
    } else {
        positions.resize(ReadCount(in, sizeof(BFVector3)));
        for (Position& position : positions) {
            position = ToFixed(ReadBytes<BFVector3>(in));
        }
    }
    bones.resize(positions.size());
    weights.resize(positions.size());
    if (!in || CountBytesLeft(in) == 0) {
        return bool(in);
    }
    BFString unused;
    unused.ReadBin(in);
    if (ReadBytes<std::uint32_t>(in) == 4) {
        ReadBytes<std::uint32_t>(in);
    }
    unused.ReadBin(in);
    if (ReadCount(in, sizeof(Bones) + sizeof(BFVector3)) != positions.size()) {
        return false;
    }
    ReadItems(in, std::span(bones));
    ReadItems(in, std::span(weights));
    return in && std::ranges::all_of(bones, [](const Bones& vertex) { return vertex.count <= 3; });
}

void BFSkin::Scale(float scale)
{
    for (Position& position : positions) {
        for (std::int16_t& part : position) {
            part = std::int16_t(std::clamp(scale * float(part), -32767.0f, 32767.0f));
        }
    }
}

BFRef<BFGeometryNode> BFSkinnedModel::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFSkinnedModel>::Take(new BFSkinnedModel);
    copy->mSkin = mSkin; // immutable, so copies share them
    copy->mAttachmentPoints = mAttachmentPoints;
    copy->mMorphTargets = mMorphTargets;
    // The positions may move with the bones, so each copy has its own.
    copy->CopyPolygonalModel(*this, shareMask & ~(1u << kPoolLink));
    return copy;
}

BFRef<BFSkinnedModel> BFSkinnedModel::CloneSkinned()
{
    return static_cast<BFSkinnedModel*>(Clone(kShareAll).Get());
}

BFRef<BFGeometry> BFSkinnedModel::NewGeometry() const
{
    return BFRef<BFGeometry>::Take(new BFSkinnedGeometry);
}

bool BFSkinnedModel::ReadBinary(std::istream& in)
{
    BFString name;
    name.ReadBin(in);
    SetName(name);
    return BFPolygonalModel::ReadBinary(in);
}

bool BFSkinnedModel::WriteBinary(std::ostream& out)
{
    GetName().WriteBin(out);
    return BFPolygonalModel::WriteBinary(out);
}

void BFSkinnedModel::SetSkin(BFSkin skin)
{
    SetVertexPoolSize(std::uint32_t(skin.positions.size()));
    std::ranges::transform(skin.positions, GetPositions().begin(), ToVector);
    mSkin = std::make_shared<const BFSkin>(std::move(skin));
}

bool BFSkinnedModel::SetSkeleton(std::shared_ptr<SkeletonInstance> skeleton)
{
    const std::size_t count = skeleton ? skeleton->GetBones().size() : 0;
    const auto fits = [count](const auto& bones, std::size_t used) {
        return std::all_of(bones.begin(), bones.begin() + used,
                           [count](std::uint8_t bone) { return bone < count; });
    };
    if (skeleton &&
        !(std::ranges::all_of(mSkin->bones, [&](const auto& one) { return fits(one.bones, one.count); }) &&
          std::ranges::all_of(*mAttachmentPoints,
                              [&](const auto& one) { return fits(one.bones, one.boneCount); }))) {
        return false;
    }
    mSkeleton = std::move(skeleton);
    return true;
}

void BFSkinnedModel::SetBounds(const BFSphere& bounds)
{
    SetLocalSphere(bounds);
    MarkWorldSphereStale();
    for (const BFRef<BFGeometry>& part : mSubMeshes) {
        part->SetLocalSphere(bounds);
        part->OnOwnerMoved();
    }
}

// A person's bounding sphere may reach into view when the body doesn't, so culling tests the joints too.
void BFSkinnedModel::Draw(BFCamera& camera, int category)
{
    std::vector<BFVector3> joints;
    for (const BoneTreeNode& bone : mSkeleton ? mSkeleton->GetBones() : std::span<BoneTreeNode>()) {
        joints.push_back(GetWorld().TransformPoint(bone.world.translation));
    }
    const float rim = SkeletonInstance::kRim * GetWorld().scale;
    const bool isBeside = std::ranges::any_of(camera.GetPlanes().planes, [&](const BFPlane& plane) {
        return std::ranges::all_of(joints, [&](const BFVector3& p) { return plane.GetDistance(p) < -rim; });
    });
    if (!camera.mCulling || joints.empty() || !isBeside) {
        BFPolygonalModel::Draw(camera, category);
    }
}

void BFSkinnedModel::SetAttachmentPoints(AttachmentPoints points)
{
    mAttachmentPoints = std::make_shared<const AttachmentPoints>(std::move(points));
}

int BFSkinnedModel::FindMorphTarget(std::string_view name) const
{
    const auto found =
        std::ranges::find(*mMorphTargets, name, [](const MorphTarget& target) { return target.name.View(); });
    return found == mMorphTargets->end() ? -1 : int(found - mMorphTargets->begin());
}

void BFSkinnedModel::SetMorphTargets(MorphTargets targets)
{
    mMorphTargets = std::make_shared<const MorphTargets>(std::move(targets));
}

void BFSkinnedModel::SetMorph(std::vector<MorphDelta> deltas)
{
    mMorph = std::move(deltas);
    ++mMorphRevision;
}
