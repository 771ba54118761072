#include "code/sound/DoorEmitter.h"

#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/simcore/BFSimPortal.h"
#include "common/code/sound/SndEmitter.h"

#include <utility>

std::int32_t GetDoorSoundEvent(std::uint32_t material, DoorEmitter::State state)
{
    constexpr std::uint32_t kSheetMetalDoor = 17;
    using Sounds = std::array<std::int32_t, 4>; // indexed by State
    static constexpr Sounds kWood = {-1, 0x60005, 0x60006, 0x60007}, kMetal = {-1, 0x60000, 0x60003, 0x60004},
                            kThickMetal = {-1, 0x60000, 0x60001, 0x60002};
    const Sounds& sounds = material == kThickMetalDoor                                 ? kThickMetal
                           : material == kThinMetalDoor || material == kSheetMetalDoor ? kMetal
                                                                                       : kWood;
    return sounds[state];
}

void DoorEmitter::Enter(State state, std::uint32_t material, const BFSimPortal* opening,
                        const BFVector3& place)
{
    constexpr float kBeside = 0.25f;
    if (std::exchange(mState, state) == state && state != kMoves) { // a moving door may turn back
        return;
    }
    if (!opening) {
        BFErrorRecord("DoorEmitter::SetupEmitter", 313) << "No portal associated with this DoorEmitter.\n";
        return;
    }
    Sides& sides = state == kUnlatches ? mLatch : mLeaf;
    BFVector3 way = opening->mNormal * kBeside;
    for (SndEmitterRef& side : sides) {
        side.Play(GetDoorSoundEvent(material, state), place + way); // no sound for kSilent
        if (side) {
            side->SetFlags(SndEmitter::kAutoRelease, true);
        }
        way = -way;
    }
}
