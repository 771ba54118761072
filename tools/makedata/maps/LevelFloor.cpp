#include "tools/makedata/maps/Level.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kMargin = 0.35f;  // least distance from a person's centre to a wall
constexpr float kHeadroom = 2.2f; // people can walk under anything higher

using Axis = float BFVector3::*;

// Where obstacles keep out the centre of a person. The boxes of things are rounded outwards, so that they add
// few cuts to the floor.
std::vector<BFBox> GetOccupied(const Level& level, const LevelRoom& room)
{
    const BFVector3 margin = {kMargin, kMargin, 0};
    std::vector<BFBox> occupied;
    for (const LevelBlock& block : level.GetBlocks(room)) {
        if (block.mIsSolid) {
            occupied.push_back({block.mFrom - margin, block.mTo + margin});
        }
    }
    std::vector<LevelPlace> places = level.GetPlaces(room);
    for (const LevelProp& prop : level.GetProps(room)) {
        if (!prop.mThing.IsEmpty()) {
            places.push_back(prop.GetLooks().front());
        }
    }
    for (const LevelPlace& place : places) {
        const LevelThing& thing = level.GetThing(place);
        if (thing.IsSolid()) {
            const BFBox box = place.Place(BFBox{thing.mFrom - margin, thing.mTo + margin});
            constexpr float kSteps = 2; // per unit
            const auto low = [](float at) { return std::floor(at * kSteps) / kSteps; };
            const auto high = [](float at) { return std::ceil(at * kSteps) / kSteps; };
            occupied.push_back(
                {{low(box.min.x), low(box.min.y), box.min.z}, {high(box.max.x), high(box.max.y), box.max.z}});
        }
    }
    std::erase_if(occupied, [&](const BFBox& box) { return box.min.z > room.mFrom.z + kHeadroom; });
    return occupied;
}

std::vector<LevelOpening> GetPassages(const Level& level, const LevelRoom& room) // without windows
{
    std::vector<LevelOpening> passages = level.GetOpenings(room);
    std::erase_if(passages, [&room](const LevelOpening& each) { return each.mAt.z > room.mFrom.z; });
    return passages;
}

// The area through which people pass an opening.
BFBox GetWay(const LevelOpening& opening)
{
    const BFVector3 along = opening.GetAlong();
    const BFVector3 half = along * (opening.mWidth / 2 - kMargin) + BFVector3(along.y, along.x, 0) * kMargin;
    return {opening.mAt - half, opening.mAt + half};
}

bool CanStand(const Level& level, const LevelRoom& room, const BFVector3& point)
{
    const BFVector3 margin = {kMargin, kMargin, 0};
    const auto isIn = [&](const BFBox& box) { return box.Contains2D(point); };
    if (!isIn(room.GetBox()) || std::ranges::any_of(GetOccupied(level, room), isIn)) {
        return false;
    }
    return isIn({room.mFrom + margin, room.mTo - margin}) ||
           std::ranges::any_of(GetPassages(level, room),
                               [&](const LevelOpening& opening) { return isIn(GetWay(opening)); });
}

// Coordinates at which anything in a room begins or ends.
std::vector<float> GetOwnCuts(const Level& level, const LevelRoom& room, Axis axis)
{
    std::vector<float> cuts = {room.mFrom.*axis, room.mFrom.*axis + kMargin, room.mTo.*axis - kMargin,
                               room.mTo.*axis};
    for (const LevelOpening& opening : GetPassages(level, room)) {
        cuts.insert(cuts.end(), {GetWay(opening).min.*axis, GetWay(opening).max.*axis});
    }
    for (const BFBox& box : GetOccupied(level, room)) {
        cuts.insert(cuts.end(), {box.min.*axis, box.max.*axis});
    }
    return cuts;
}

// Includes the cuts of other rooms within the openings of this one, so that the edges match there.
std::vector<float> GetCuts(const Level& level, const LevelRoom& room, Axis axis)
{
    std::vector<float> cuts = GetOwnCuts(level, room, axis);
    for (const LevelRoom& other : level.mRooms) {
        for (const float cut : GetOwnCuts(level, other, axis)) {
            if (std::ranges::any_of(GetPassages(level, room), [&](const LevelOpening& opening) {
                    return GetWay(opening).min.*axis < cut && cut < GetWay(opening).max.*axis;
                })) {
                cuts.push_back(cut);
            }
        }
    }
    TidyCuts(cuts);
    return cuts;
}

void AddRectangle(FloorMesh& floor, const BFVector3& from, const BFVector3& to)
{
    const auto add = [&](float x, float y) {
        return std::uint16_t(floor.vertices.AddUnique({x, y, from.z}));
    };
    const std::uint16_t a = add(from.x, from.y), b = add(to.x, from.y), c = add(to.x, to.y),
                        d = add(from.x, to.y);
    floor.indices.insert(floor.indices.end(), {a, b, c, a, c, d});
}

} // namespace

FloorMesh MakeFloor(const Level& level, const LevelRoom& room)
{
    FloorMesh floor;
    const std::vector<float> columns = GetCuts(level, room, &BFVector3::x),
                             rows = GetCuts(level, room, &BFVector3::y);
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
