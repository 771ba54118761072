#include "code/simulation/senses/SoundPortal.h"

#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimGlass.h"
#include "common/code/simcore/BFSimPortal.h"

#include <algorithm>

namespace {

constexpr int kShutDoorLoss = 2400, kShutGlassLoss = 1200;
constexpr float kBrokenGlassLoss = 80, kOpenDoorLoss = 40, kSmallGapLoss = 30; // for medium-sized openings
constexpr float kSmallArea = 2.5f, kLargeArea = 3.5f;

float GetArea(const BFSimPortal& portal)
{
    const BFBox box = portal.GetBox();
    const BFVector3 size = box.max - box.min;
    return std::max(size.x, size.y) * std::max(std::min(size.x, size.y), size.z);
}

bool IsOpenDoor(const BFSimEntity* object)
{
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    return door && door->IsPassage();
}

template <class T> const T* FindFilling(const BFSimPortal& portal)
{
    for (const BFSimEntity* const object : portal.mObjects) {
        if (const auto* const filling = dynamic_cast<const T*>(object)) {
            return filling;
        }
    }
    return nullptr;
}

} // namespace

int GetMaterialLoss(std::uint32_t material)
{
    struct Range {
        std::uint32_t first, last;
        int loss;
    };
    static constexpr Range kLosses[] = {{1, 21, 2400},  {22, 34, 1200}, {35, 43, 3600}, {44, 68, 600},
                                        {69, 70, 2400}, {71, 71, 600},  {72, 72, 1200}, {73, 82, 600}};
    for (const Range& range : kLosses) {
        if (material >= range.first && material <= range.last) {
            return range.loss;
        }
    }
    return 0;
}

Openness GetPortalOpenness(const BFSimPortal* portal)
{
    if (!portal) {
        return Openness::None;
    }
    if (FindFilling<SimDoor>(*portal)) { // one open leaf of a double door is enough
        return std::ranges::any_of(portal->mObjects, IsOpenDoor) ? Openness::OpenDoor : Openness::ShutDoor;
    }
    if (const SimGlass* const pane = FindFilling<SimGlass>(*portal)) {
        return pane->HasFlag(SimDynamic::kDestroyed) || !pane->IsInWorld() ? Openness::BrokenGlass
                                                                           : Openness::ShutGlass;
    }
    return GetArea(*portal) > kSmallArea ? Openness::LargeGap : Openness::SmallGap;
}

int GetPortalCost(const BFSimPortal* portal)
{
    const auto scale = [portal](float loss) {
        const float area = GetArea(*portal);
        return int(loss * (area < kSmallArea ? 2 : area > kLargeArea ? 0.5f : 1));
    };
    switch (GetPortalOpenness(portal)) {
    case Openness::ShutGlass:
        return std::max(kShutGlassLoss, GetMaterialLoss(FindFilling<SimGlass>(*portal)->GetMaterial()));
    case Openness::ShutDoor:
        return std::max(kShutDoorLoss, GetMaterialLoss(FindFilling<SimDoor>(*portal)->GetMaterial()));
    case Openness::BrokenGlass:
        return scale(kBrokenGlassLoss);
    case Openness::OpenDoor:
        return scale(kOpenDoorLoss);
    case Openness::SmallGap:
        return scale(kSmallGapLoss);
    case Openness::LargeGap:
        return 0;
    case Openness::None:
        break;
    }
    return kInaudibleLoss;
}
