/*
 * Reads a bone tree by recursion, adding each bone before its children. This keeps parents ahead
 * of their children and each subtree in one unbroken run, as Skeleton needs. After a failure the
 * bones read so far remain.
 */
#include "common/code/animation/SkeletonFileReader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMath.h"
#include "platform/os/Files.h"

#include <fstream>

namespace {

constexpr std::uint32_t kBoneTag = 37;

float Snap(float value)
{
    return IsNearlyZero(value) ? 0 : value;
}

} // namespace

bool SkeletonFileReader::ReadFile(const BFString& path)
{
    std::ifstream in(FindRealPath(path.GetText()), std::ios::binary);
    ReadBytes<std::uint64_t>(in);
    return in && ReadBone(in);
}

bool SkeletonFileReader::ReadBone(std::istream& in, std::uint8_t parent)
{
    constexpr std::uint32_t kSmallestBone = 48;
    const auto tag = ReadBytes<std::uint32_t>(in);
    BFString unused, name;
    unused.ReadBin(in);
    ReadBytes<std::uint32_t>(in);
    name.ReadBin(in);
    name.MakeLower();
    const auto place = ReadBytes<BFVector3>(in);
    auto rotation = ReadBytes<BFQuaternion>(in);
    const std::uint32_t children = ReadCount(in, kSmallestBone);
    const std::size_t number = mSkeleton.bones.size();
    // The limit also keeps bone numbers within the 8 bits of `parent` and `end`, and bounds the
    // recursion.
    if (!in || tag != kBoneTag || number == Skeleton::kMostBones) {
        return false;
    }
    rotation.Normalize();
    BoneTreeNode bone;
    bone.name = name;
    bone.parent = parent;
    bone.bind = {{Snap(place.x), Snap(place.y), Snap(place.z)}, rotation};
    mSkeleton.bones.push_back(bone);
    for (std::uint32_t i = 0; i < children; ++i) {
        if (!ReadBone(in, std::uint8_t(number))) {
            return false;
        }
    }
    // Looked up again because adding children may have moved the bones. Bone 3 with the leaves 4
    // and 5 gets 6, one past its last descendant.
    mSkeleton.bones[number].end = std::uint8_t(mSkeleton.bones.size());
    return true;
}
