#include "tools/makedata/Level.h"

#include <algorithm>

namespace {

constexpr float kMargin = 0.35f; // people are this far from walls, measured to their middle

// What lies this near to walls and blocks is no place to stand, but for the way through an opening.
bool CanStand(const Level& level, const LevelRoom& room, const BFVector3& point)
{
    const BFVector3 margin = {kMargin, kMargin, 0};
    if (!room.GetBox().Contains2D(point)) {
        return false;
    }
    for (const LevelBlock& block : level.GetBlocks(room)) {
        if (BFBox{block.mFrom - margin, block.mTo + margin}.Contains2D(point)) {
            return false;
        }
    }
    if (BFBox{room.mFrom + margin, room.mTo - margin}.Contains2D(point)) {
        return true;
    }
    return std::ranges::any_of(level.GetOpenings(room), [&](const LevelOpening& opening) {
        const BFVector3 along = opening.GetAlong();
        const BFVector3 half =
            along * (opening.mWidth / 2 - kMargin) + BFVector3(along.y, along.x, 0) * kMargin;
        return BFBox{opening.mAt - half, opening.mAt + half}.Contains2D(point);
    });
}

// Where anything in the level begins or ends on one axis. All rooms are cut there, so that their edges match.
std::vector<float> GetCuts(const Level& level, float BFVector3::*axis)
{
    std::vector<float> cuts;
    const auto add = [&](const BFVector3& from, const BFVector3& to) {
        cuts.insert(cuts.end(), {from.*axis - kMargin, from.*axis, from.*axis + kMargin, to.*axis - kMargin,
                                 to.*axis, to.*axis + kMargin});
    };
    for (const LevelRoom& room : level.mRooms) {
        add(room.mFrom, room.mTo);
    }
    for (const LevelBlock& block : level.mBlocks) {
        add(block.mFrom, block.mTo);
    }
    for (const LevelOpening& opening : level.mOpenings) {
        add(opening.GetStart(), opening.GetStart() + opening.GetAlong() * opening.mWidth);
    }
    std::ranges::sort(cuts);
    const auto isSame = [](float a, float b) { return b - a < 0.001f; };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), isSame), cuts.end());
    return cuts;
}

void AddRectangle(FloorMesh& floor, const BFVector3& from, const BFVector3& to)
{
    const auto add = [&](float x, float y) {
        const BFVector3 corner = {x, y, from.z};
        const auto known = std::ranges::find(floor.vertices, corner);
        if (known != floor.vertices.end()) {
            return std::uint16_t(known - floor.vertices.begin());
        }
        floor.vertices.push_back(corner);
        return std::uint16_t(floor.vertices.size() - 1);
    };
    const std::uint16_t a = add(from.x, from.y), b = add(to.x, from.y), c = add(to.x, to.y),
                        d = add(from.x, to.y);
    floor.indices.insert(floor.indices.end(), {a, b, c, a, c, d});
}

} // namespace

FloorMesh MakeFloor(const Level& level, const LevelRoom& room)
{
    FloorMesh floor;
    const std::vector<float> columns = GetCuts(level, &BFVector3::x), rows = GetCuts(level, &BFVector3::y);
    for (std::size_t row = 0; row + 1 < rows.size(); ++row) {
        for (std::size_t column = 0; column + 1 < columns.size(); ++column) {
            const BFVector3 from = {columns[column], rows[row], room.mFrom.z};
            const BFVector3 to = {columns[column + 1], rows[row + 1], room.mFrom.z};
            if (CanStand(level, room, (from + to) / 2)) {
                AddRectangle(floor, from, to);
            }
        }
    }
    const BFVector3 margin = {kMargin, kMargin, 0};
    for (const LevelBlock& block : level.GetBlocks(room)) {
        if (block.mIsWalkable) {
            AddRectangle(floor, BFVector3(block.mFrom.x, block.mFrom.y, block.mTo.z) + margin,
                         block.mTo - margin);
        }
    }
    return floor;
}
