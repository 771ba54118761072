/*
 * Sorts surface materials into groups by number and gives each group the bullet holes it may show.
 * The tables are lists of inclusive ranges, and the functions just search them, with no state kept
 * between calls. GetHoleVariants doesn't ask TakesHoles, so material 1 gets the stone holes
 * although it takes none.
 */
#include "common/code/effects/DecalTables.h"

#include <algorithm>

namespace {

struct Range {
    std::uint32_t first, last;
};

template <std::size_t N> bool IsIn(std::uint32_t material, const Range (&ranges)[N])
{
    return std::ranges::any_of(
        ranges, [material](const Range& range) { return range.first <= material && material <= range.last; });
}

// The weights of each list add up to 100, here 75 and 25. Origins are multiples of kHoleCell, so
// four columns and two rows give eight cells, and each is used once.
constexpr HoleVariant kStone[] = {{75, {0, 0}, {0.1f, 0.15f}}, {25, {0.25f, 0}, {0.2f, 0.3f}}};
constexpr HoleVariant kWood[] = {{50, {0.5f, 0}, {0.1f, 0.15f}}, {50, {0.75f, 0}, {0.1f, 0.15f}}};
constexpr HoleVariant kMetal[] = {{100, {0, 0.5f}, {0.12f, 0.14f}}};
constexpr HoleVariant kTiles[] = {{100, {0.25f, 0.5f}, {0.12f, 0.18f}}};
constexpr HoleVariant kSoft[] = {{100, {0.5f, 0.5f}, {0.1f, 0.15f}}};
constexpr HoleVariant kSpecial[] = {{100, {0.75f, 0.5f}, {0.1f, 0.15f}}};

constexpr Range kWoods[] = {{22, 34}, {72, 72}};
constexpr Range kMetals[] = {{3, 21}, {69, 70}};
constexpr Range kTilesAndGlass[] = {{55, 60}, {73, 74}, {81, 81}};
constexpr Range kSoftOnes[] = {{0, 0}, {48, 49}, {61, 63}, {68, 68}, {71, 71}, {75, 80}};
constexpr std::uint32_t kSpecialOne = 44;

constexpr Range kWithoutHoles[] = {{1, 2}, {46, 47}, {50, 54}, {64, 67}};
constexpr Range kWithoutMarks[] = {{1, 2}, {54, 60}, {64, 67}, {73, 73}};

} // namespace

std::span<const HoleVariant> GetHoleVariants(std::uint32_t material)
{
    if (IsIn(material, kWoods)) {
        return kWood;
    }
    if (IsIn(material, kMetals)) {
        return kMetal;
    }
    if (IsIn(material, kTilesAndGlass)) {
        return kTiles;
    }
    if (IsIn(material, kSoftOnes)) {
        return kSoft;
    }
    // Arrays of one and two entries differ in type, so one branch must name the span for the other
    // to convert.
    return material == kSpecialOne ? std::span<const HoleVariant>(kSpecial) : kStone;
}

bool TakesHoles(std::uint32_t material)
{
    return !IsIn(material, kWithoutHoles);
}

bool TakesMarks(std::uint32_t material)
{
    return !IsIn(material, kWithoutMarks);
}
