#include "common/code/simcore/BFSimCollisionFilter.h"

#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>
#include <initializer_list>

namespace {

// The layers, from 1 to 18, with which a layer does not collide.
struct Row {
    int layer;
    std::initializer_list<int> others;
};
const Row kRows[] = {
    {1, {2, 7, 9, 10, 11, 13, 15, 17, 18}},
    {2, {1, 2, 3, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18}},
    {3, {9, 11, 13, 16}},
    {4, {5, 6, 8, 9, 11, 12, 13, 16, 18}},
    {5, {8, 9, 11, 13, 16}},
    {6, {8, 9, 11, 12, 13, 16}},
    {7, {9, 10, 11, 13, 15, 16, 18}},
    {8, {9, 11, 12, 13, 16, 18}},
    {9, {9, 10, 11, 12, 15, 16, 17, 18}},
    {10, {10, 11, 13, 15, 16, 18}},
    {11, {11, 12, 13, 14, 15, 16, 17, 18}},
    {12, {13, 16, 18}},
    {13, {14, 15, 16, 17, 18}},
    {14, {16}},
    {15, {16, 18}},
    {16, {16, 17, 18}},
    {17, {17}},
};

// Room surfaces that let thrown objects through also let loose objects, debris and the dead through.
bool PassesRoom(std::uint32_t room, std::uint32_t thing)
{
    static constexpr std::array<std::uint32_t, 4> kPassing = {kThrownLayer, kLooseLayer, kDebrisLayer,
                                                              kDeadLayer};
    return GetLayer(room) == kRoomLayer && (room & kLetsThrownThingsThrough) &&
           std::ranges::count(kPassing, GetLayer(thing)) > 0;
}

} // namespace

BFSimCollisionFilter::BFSimCollisionFilter()
{
    for (const auto& [layer, others] : kRows) {
        for (const int other : others) {
            DisablePair(layer, other);
        }
    }
}

bool BFSimCollisionFilter::CanCollide(std::uint32_t a, std::uint32_t b) const
{
    return PhysGroupFilter::CanCollide(a, b) && !PassesRoom(a, b) && !PassesRoom(b, a);
}
