#include "common/code/simcore/BFSimRoom.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/map/BFRoom.h"

#include <algorithm>

BFSimRoom::BFSimRoom(BFRoom& room) : mRoom(&room)
{
    mBox.SetFromPoints(std::span<const BFVector3>());
}

const BFString& BFSimRoom::GetName() const
{
    return mRoom->GetName();
}

bool BFSimRoom::IsPointInBox(const BFVector3& point) const
{
    return point.x >= mBox.min.x && point.y >= mBox.min.y && point.z >= mBox.min.z && point.x <= mBox.max.x &&
           point.y <= mBox.max.y && point.z <= mBox.max.z;
}

void BFSimRoom::SetOutdoor(bool on)
{
    mIsOutdoor = on;
    mRoom->mIsOutdoor = on;
}

void BFSimRoom::ReadMapRoom(std::istream& in, std::uint32_t version)
{
    constexpr float kOpenSky = 10; // the box of an outdoor room always includes this height
    constexpr std::uint32_t kLastWithFloor = 6;
    ReadBytes<std::uint32_t>(in);
    SetOutdoor(ReadBytes<std::uint8_t>(in) != 0);
    ReadBytes(in, mBox.min);
    ReadBytes(in, mBox.max);
    if (mIsOutdoor) {
        mBox.min.z = std::min(mBox.min.z, kOpenSky);
        mBox.max.z = std::max(mBox.max.z, kOpenSky);
    }
    mLadders.resize(ReadCount(in, 3 * sizeof(BFVector3)));
    for (std::size_t i = 0; i < mLadders.size(); ++i) {
        std::array<BFVector3, 3> record; // foot, head, normal
        ReadBytes(in, record);
        mLadders[i].SetPlace(record[0], record[1], record[2]);
        mLadders[i].mIndex = std::uint32_t(i);
    }
    if (version <= kLastWithFloor) {
        ReadNavFloor(in);
    }
}

void BFSimRoom::ReadNavFloor(std::istream& in)
{
    std::vector<BFVector3> vertices = mFloorVertices; // keeps the map's own floor unless the data is valid
    std::vector<std::uint16_t> indices = mFloorIndices;
    if (const std::uint32_t count = ReadCount(in, sizeof(BFVector3))) {
        vertices.resize(count);
        ReadItems(in, std::span(vertices));
    }
    if (const std::uint32_t count = ReadCount(in, sizeof(std::uint16_t))) {
        indices.resize(count);
        ReadItems(in, std::span(indices));
    }
    const auto isWrong = [&vertices](std::uint16_t index) { return index >= vertices.size(); };
    if (!in || indices.size() % 3 != 0 || std::ranges::any_of(indices, isWrong)) {
        in.setstate(std::ios::failbit);
        return;
    }
    mFloorVertices = std::move(vertices);
    mFloorIndices = std::move(indices);
}

void BFSimRoom::AttachPortal(BFSimPortal& portal)
{
    mPortals.push_back(&portal);
    BFSimRoom* const other = portal.GetOtherRoom(this);
    if (other && std::ranges::count(mNeighbours, other) == 0) {
        mNeighbours.push_back(other);
    }
}

bool BFSimRoom::FindPortalCrossing(const BFVector3& from, const BFVector3& to) const
{
    return FindFirstPortalCrossing(from, to, std::numeric_limits<float>::max());
}

BFSimPortal* BFSimRoom::FindFirstPortalCrossing(const BFVector3& from, const BFVector3& to,
                                                float maxDistance) const
{
    const auto found = std::ranges::find_if(
        mPortals, [&](const BFSimPortal* portal) { return portal->IsCrossedBy(from, to, maxDistance); });
    return found == mPortals.end() ? nullptr : *found;
}

BFSimPortal* BFSimRoom::FindPortalNear(const BFVector3& point, float radius) const
{
    const auto found = std::ranges::find_if(
        mPortals, [&](const BFSimPortal* portal) { return portal->IsWithin(point, radius); });
    return found == mPortals.end() ? nullptr : *found;
}

BFSimPortal* BFSimRoom::FindPortalAround(const BFVector3& point, float radius) const
{
    BFSimPortal* last = nullptr;
    for (BFSimPortal* const portal : mPortals) {
        if (BFVector3::DistanceSquared(portal->mCentre, point) <= radius * radius) {
            last = portal;
        }
    }
    return last;
}

// Includes neighbouring rooms, as a ladder may lead from one room to another.
BFSimLadder* BFSimRoom::FindLadderNear(const BFVector3& point, float radius, float height)
{
    const auto findIn = [&](BFSimRoom& room) -> BFSimLadder* {
        const auto found = std::ranges::find_if(
            room.mLadders, [&](const BFSimLadder& ladder) { return ladder.IsNear(point, radius, height); });
        return found == room.mLadders.end() ? nullptr : &*found;
    };
    BFSimLadder* ladder = findIn(*this);
    for (std::size_t i = 0; !ladder && i < mNeighbours.size(); ++i) {
        ladder = findIn(*mNeighbours[i]);
    }
    return ladder;
}
