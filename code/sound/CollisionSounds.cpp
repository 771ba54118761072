#include "code/sound/CollisionSounds.h"

#include "code/data/CollisionSoundDBFile.h"
#include "code/main/OzeDataMgr.h"

#include <algorithm>
#include <iterator>

namespace {

enum PhysicsMaterial : std::uint8_t {
    kNone,
    kMetal,
    kWood,
    kClay,
    kGlass,
    kPlastic,
    kStone,
    kEarth,
    kLiquid,
    kFlesh,
    kCardboard
};
struct Surfaces {
    std::uint32_t first, last; // surface materials
    PhysicsMaterial material;
};
constexpr Surfaces kSurfaces[] = {
    {1, 14, kMetal},  {16, 21, kMetal},   {69, 70, kMetal},     {22, 22, kWood},      {24, 34, kWood},
    {44, 44, kWood},  {72, 72, kWood},    {35, 43, kStone},     {45, 45, kStone},     {46, 53, kEarth},
    {61, 63, kEarth}, {68, 68, kEarth},   {55, 60, kGlass},     {73, 74, kGlass},     {64, 67, kLiquid},
    {78, 78, kClay},  {81, 81, kPlastic}, {75, 75, kCardboard}, {77, 77, kCardboard}, {82, 82, kFlesh},
};

std::uint8_t GetWeightClass(float mass)
{
    constexpr float kLight = 2.268f, kMedium = 22.68f;
    return mass == kImmovable ? 16 : mass <= kLight ? 2 : mass <= kMedium ? 4 : 8;
}

bool Fits(const CollisionSoundObject& object, std::uint8_t weight, std::uint8_t material)
{
    return (object.mClasses & weight) && std::ranges::count(object.mSurfaces, material) > 0;
}

// The more specific an entry is, the better it fits.
float GetScore(const CollisionSoundEntry& entry)
{
    const auto share = [](std::uint32_t count) { return count == 0 ? 0 : 1 / float(count); };
    return share(entry.mObjectA.mClassCount) + share(entry.mObjectB.mClassCount) + share(entry.mTypeCount) +
           share(entry.mObjectA.mSurfaces.GetSize()) + share(entry.mObjectB.mSurfaces.GetSize());
}

} // namespace

std::uint8_t GetPhysicsMaterial(std::uint32_t surfaceMaterial)
{
    const auto row = std::ranges::find_if(kSurfaces, [surfaceMaterial](const Surfaces& surfaces) {
        return surfaces.first <= surfaceMaterial && surfaceMaterial <= surfaces.last;
    });
    return row == std::end(kSurfaces) ? kNone : row->material;
}

std::int32_t FindCollisionSound(float massA, std::uint32_t materialA, float massB, std::uint32_t materialB,
                                CollisionKind kind)
{
    const std::uint8_t surfaceA = GetPhysicsMaterial(materialA), surfaceB = GetPhysicsMaterial(materialB);
    if (surfaceA == kNone || surfaceB == kNone) {
        return -1;
    }
    const std::uint8_t weightA = GetWeightClass(massA), weightB = GetWeightClass(massB);
    std::int32_t sound = -1;
    float best = 0;
    for (const CollisionSoundEntry& entry : OzeDataMgr::Get()->GetCollisionSounds().mEntries) {
        const bool fits = (entry.mTypes & kind) && Fits(entry.mObjectA, weightA, surfaceA) &&
                          Fits(entry.mObjectB, weightB, surfaceB);
        if (const float score = fits ? GetScore(entry) : 0; score > best) {
            best = score;
            sound = entry.mCollisionSoundID;
        }
    }
    return sound;
}
