// Reads and writes the mesh in the scene's cache.
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFString.h"
#include "common/code/simcore/NavMesh.h"

#include <algorithm>

namespace {

constexpr const char* kTag = "Begin NavMesh";
constexpr std::uint32_t kSmallestNode = 61, kLinkSize = 5;

template <class T> void WriteCount(std::ostream& out, const std::vector<T>& items)
{
    WriteBytes(out, std::uint32_t(items.size()));
}

} // namespace

void NavMeshNode::ReadBin(std::istream& in)
{
    ReadBytes(in, mNormal);
    mVertices.resize(ReadCount(in, sizeof(BFVector3)));
    ReadItems(in, std::span(mVertices));
    mLinks.resize(ReadCount(in, kLinkSize));
    for (NavMeshLink& link : mLinks) {
        ReadBytes(in, link.mNeighbour);
        link.mIsLadder = ReadBytes<std::uint8_t>(in) != 0;
    }
    mIsValid = ReadBytes<std::uint8_t>(in) != 0;
    ReadBytes(in, mBounds);
    ReadBytes(in, mCentroid);
    ReadBytes(in, mRoom);
}

void NavMeshNode::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mNormal);
    WriteCount(out, mVertices);
    for (const BFVector3& vertex : mVertices) {
        WriteBytes(out, vertex);
    }
    WriteCount(out, mLinks);
    for (const NavMeshLink& link : mLinks) {
        WriteBytes(out, link.mNeighbour);
        WriteBytes(out, std::uint8_t(link.mIsLadder));
    }
    WriteBytes(out, std::uint8_t(mIsValid));
    WriteBytes(out, mBounds);
    WriteBytes(out, mCentroid);
    WriteBytes(out, mRoom);
}

void NavMesh::ReadBin(std::istream& in, std::size_t roomCount)
{
    Clear();
    BFString tag;
    tag.ReadBin(in);
    mNodes.resize(ReadCount(in, kSmallestNode));
    for (NavMeshNode& node : mNodes) {
        node.ReadBin(in);
    }
    const auto isWrongLink = [this](const NavMeshLink& link) {
        return link.mNeighbour < kNoNavNode || link.mNeighbour >= std::int32_t(mNodes.size());
    };
    const auto isWrong = [&](const NavMeshNode& node) {
        return node.mVertices.size() < 3 || node.mLinks.size() != node.mVertices.size() || node.mRoom < 0 ||
               std::size_t(node.mRoom) >= roomCount || std::ranges::any_of(node.mLinks, isWrongLink);
    };
    if (!in || tag != kTag || std::ranges::any_of(mNodes, isWrong)) {
        Clear();
        in.setstate(std::ios::failbit);
    }
    IndexRooms();
}

void NavMesh::WriteBin(std::ostream& out) const
{
    BFString(kTag).WriteBin(out);
    WriteCount(out, mNodes);
    for (const NavMeshNode& node : mNodes) {
        node.WriteBin(out);
    }
}
