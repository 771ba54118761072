#include "tools/makedata/LevelPanels.h"

#include <cmath>

namespace {

constexpr float kLongestPiece = 0.5f; // light changes from corner to corner

// Is there something in the way from a point to a light? The distance is in lengths of the direction.
bool IsInWay(const BFBox& box, const BFVector3& point, const BFVector3& direction, float distance)
{
    float first = 0.01f, last = distance;
    const auto clip = [&](float from, float way, float low, float high) {
        if (std::abs(way) < 0.0001f) {
            last = from < low || from > high ? -1 : last;
        } else {
            const float a = (low - from) / way, b = (high - from) / way;
            first = std::max(first, std::min(a, b));
            last = std::min(last, std::max(a, b));
        }
    };
    clip(point.x, direction.x, box.min.x, box.max.x);
    clip(point.y, direction.y, box.min.y, box.max.y);
    clip(point.z, direction.z, box.min.z, box.max.z);
    return first < last;
}

// The light on all surfaces of a room.
class RoomLight {
public:
    RoomLight(const Level& level, const LevelRoom& room) : mRoom(room), mBlocks(level.GetBlocks(room))
    {
        for (const LevelLight& light : level.mLights) {
            if (light.mRoom == room.mName) {
                mLights.push_back(light);
            }
        }
    }

    BFColor operator()(const BFVector3& position, const BFVector3& normal) const
    {
        constexpr BFColor kSky = {0.42f, 0.48f, 0.6f, 1}, kRoom = {0.38f, 0.37f, 0.36f, 1};
        BFColor sum = GetOpenness(position, normal) * (mRoom.mIsOutdoor ? kSky : kRoom);
        const BFVector3 start = position + normal * 0.02f;
        for (const LevelLight& light : mLights) {
            const BFVector3 way = light.mIsSun ? light.mAt * 100 : light.mAt - start;
            const float slope = way.GetNormalized().Dot(normal);
            const float strength = light.mIsSun ? 1.1f : 1.5f * (1 - way.Length() / light.mRange);
            if (slope > 0 && strength > 0 && !IsShaded(start, way, light.mIsSun)) {
                sum.AddRGB(slope * strength * light.GetColour());
            }
        }
        sum.alpha = 1;
        return sum;
    }

private:
    // Less light gets into corners.
    float GetOpenness(const BFVector3& position, const BFVector3& normal) const
    {
        constexpr float kReach = 0.7f, kDepth = 0.45f;
        float openness = 1;
        const auto approach = [&](float distance) { openness *= 1 - kDepth * std::exp(-distance / kReach); };
        const BFBox room = mRoom.GetBox();
        const BFVector3 low = position - room.min, high = room.max - position;
        if (std::abs(normal.x) < 0.5f) {
            approach(low.x), approach(high.x);
        }
        if (std::abs(normal.y) < 0.5f) {
            approach(low.y), approach(high.y);
        }
        if (std::abs(normal.z) < 0.5f) {
            approach(low.z);
            approach(mRoom.mIsOutdoor ? 100.0f : high.z);
        }
        for (const LevelBlock& block : mBlocks) {
            const BFBox box = block.GetBox();
            const BFVector3 nearest = {std::clamp(position.x, box.min.x, box.max.x),
                                       std::clamp(position.y, box.min.y, box.max.y),
                                       std::clamp(position.z, box.min.z, box.max.z)};
            const float ahead = (nearest - position).Dot(normal);
            if (ahead > 0 || (ahead > -0.001f && position.z < box.max.z && normal.z > 0.5f)) {
                approach(BFVector3::Distance(nearest, position));
            }
        }
        return openness;
    }

    bool IsShaded(const BFVector3& start, const BFVector3& way, bool isSun) const
    {
        const BFBox room = mRoom.GetBox();
        if (isSun) { // it comes in above the walls
            const float x = way.x > 0 ? (room.max.x - start.x) / way.x : (room.min.x - start.x) / way.x;
            const float y = way.y > 0 ? (room.max.y - start.y) / way.y : (room.min.y - start.y) / way.y;
            if (start.z + std::min(x, y) * way.z < room.max.z) {
                return true;
            }
        }
        return std::ranges::any_of(
            mBlocks, [&](const LevelBlock& block) { return IsInWay(block.GetBox(), start, way, 1); });
    }

    const LevelRoom& mRoom;
    std::vector<LevelBlock> mBlocks;
    std::vector<LevelLight> mLights;
};

Mesh& GetMesh(ModelSource& model, const BFString& texture)
{
    const auto known = std::ranges::find(model.meshes, texture, &Mesh::texture);
    if (known != model.meshes.end()) {
        return *known;
    }
    Mesh& mesh = model.meshes.emplace_back();
    mesh.texture = texture;
    return mesh;
}

void AddLadder(ModelSource& model, const LevelLadder& ladder, const LevelSurface& surface)
{
    constexpr float kBar = 0.04f, kStep = 0.3f;
    constexpr BFColor kColour = {0.35f, 0.36f, 0.38f, 1};
    Mesh& mesh = GetMesh(model, surface.mTexture);
    const BFVector3 away = ladder.mNormal * 0.12f; // from the wall
    const auto add = [&](BFVector3 from, BFVector3 to) {
        BFBox box;
        box.SetFromPoints(from + away, to + away);
        box.min -= BFVector3(kBar, kBar, kBar) / 2;
        box.max += BFVector3(kBar, kBar, kBar) / 2;
        AddBox(mesh, box, kColour);
    };
    const BFVector3 from = ladder.mFrom, to = ladder.mTo;
    add(from, {from.x, from.y, to.z});
    add({to.x, to.y, from.z}, to);
    for (float height = from.z + kStep; height < to.z; height += kStep) {
        add({from.x, from.y, height}, {to.x, to.y, height});
    }
}

} // namespace

ModelSource MakeRoomModel(const Level& level, const LevelRoom& room)
{
    ModelSource model = {room.mName, {}, {}};
    const RoomLight light(level, room);
    for (const RoomPanel& each : GetPanels(level, room)) {
        AddPanel(
            GetMesh(model, each.surface->mTexture), each.panel,
            each.GetCuts(each.panel.across, kLongestPiece), each.GetCuts(each.panel.up, kLongestPiece),
            [&](const BFVector3& middle) { return each.IsHole(middle); }, light);
    }
    for (const LevelLadder& ladder : level.GetLadders(room)) {
        AddLadder(model, ladder, level.GetSurface(ladder.mSurface));
    }
    return model;
}

BFBox GetDoorLeaf(const LevelOpening& opening)
{
    constexpr float kHalfThickness = 0.04f;
    const BFVector3 along = opening.GetAlong();
    const BFVector3 across = BFVector3(along.y, along.x, 0) * kHalfThickness;
    return {-across, across + along * opening.mWidth + BFVector3(0, 0, opening.mHeight)};
}

ModelSource MakeDoorModel(const Level& level, const LevelOpening& opening)
{
    constexpr BFColor kColour = {0.9f, 0.9f, 0.9f, 1};
    ModelSource model = {"door_" + opening.mName, {}, {}};
    Mesh& mesh = GetMesh(model, level.GetSurface(opening.mDoor).mTexture);
    for (Panel side : GetSides(GetDoorLeaf(opening))) {
        side.textureStart = {0, 1};
        if (side.across.Dot(opening.GetAlong()) < 0) { // the handle is on the same edge from both sides
            side.textureStart.x = 1;
            side.textureSize.x = -1;
        }
        AddPanel(mesh, side, kColour);
    }
    return model;
}
