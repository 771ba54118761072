#include "code/simulation/objects/SurfaceMaterials.h"

#include "platform/physics/PhysHit.h"
#include "platform/physics/PhysMesh.h"

#include <algorithm>
#include <iterator>

namespace {

struct MaterialWord {
    std::string_view word;
    std::uint32_t material, ofDoor;
};
constexpr MaterialWord kWords[] = {
    {"hollowThinWood", 31, 32},
    {"solidThinWood", 31, 32},
    {"hollowThickWood", 30, 33},
    {"solidThickWood", 30, 33},
    {"hollowThinMetal", 5, 17},
    {"solidThinMetal", 6, kThinMetalDoor},
    {"hollowThickMetal", 21, kThickMetalDoor},
    {"solidThickMetal", 21, kThickMetalDoor},
    {"standardGlass", 55, 59},
    {"safetyGlass", kSafetyGlass, kSafetyGlass},
    {"bulletResistantGlass", kBulletproofGlass, kBulletproofGlass},
    {"heavyBulletResistantGlass", kBulletproofGlass, kBulletproofGlass},
    {"concrete", 42, 42},
};

int GetResistance(std::uint32_t material) // 0: stops all shots
{
    switch (material) {
    case 55:
    case 56:
    case 60:
    case 71:
    case 75:
    case 76:
    case 77:
    case 78:
    case 81:
        return 1;
    case 9:
    case 30:
    case 31:
    case 57:
    case 59:
    case 73:
        return 2;
    case 68:
        return 3;
    case 7:
        return 4;
    default:
        return 0;
    }
}

} // namespace

std::uint32_t MaterialFromWord(std::string_view word, bool isDoor)
{
    const auto row = std::ranges::find(kWords, word, &MaterialWord::word);
    return row == std::end(kWords) ? kNoMaterial : isDoor ? row->ofDoor : row->material;
}

float GetRemainingShot(std::uint32_t material, int power, float remaining)
{
    const int resistance = GetResistance(material);
    return resistance == 0 || resistance >= power ? 0 : remaining - float(resistance) / float(power);
}

std::uint32_t GetContactSurfaceMaterial(const PhysHit& hit)
{
    const std::uint16_t word = hit.subpart >= 0
                                   ? static_cast<const PhysMesh*>(hit.leaf)->GetSurfaceWord(hit.subpart, 1)
                                   : hit.leaf->GetUserValue();
    return word & 0xFFu;
}
