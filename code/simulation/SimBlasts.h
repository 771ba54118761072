#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFQuaternion.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class BFGameMessage;
class BFSimRoom;
class BFString;
class OzeSimController;
struct ExplosionData;

// Explosions. They reach what is in their room and, through openings within their range, in the rooms beyond.
// Whether something shields a thing, it finds out by itself.
class SimBlasts {
public:
    // What a blast passes on its way to a thing; and to a body, of which it looks for the parts in the open.
    enum Ray : std::uint32_t { kBlastRay = 0xC8CB, kBodyBlastRay = 0x404B };

    struct Blast {
        const ExplosionData& type;
        const OzeSimController* source = nullptr; // what explodes, and is spared
        OzeSimController* cause = nullptr;        // who gets the blame
        const OzeSimController* core = nullptr;   // what it hangs on or has hit: nothing shields that
    };
    void ExplodeFrom(const BFVector3& point, BFSimRoom& room, const BFQuaternion& orientation,
                     const Blast& blast);
    // An object goes off. People near it hear whose doing it is.
    void ApplyExplosion(OzeSimController& exploding, const ExplosionData& type, std::int32_t instigator,
                        std::int32_t core);

    // Those that belong to no item, by their number in the data. They go off with a later update.
    void QueueExplosion(BFSimRoom& room, const BFVector3& position, const BFVector3& direction,
                        std::uint32_t index, float delay = 0);
    void CreateGeneralExplosion(const BFString& text, BFSimRoom& room, const BFVector3& position);
    // What one sees and hears of it, on all machines.
    static void SendExplosionEvent(const BFVector3& position, const BFVector3& direction, std::uint8_t kind,
                                   std::uint16_t room);

    using Cone = std::array<BFPlane, 5>; // what is in it lies before all of them
    static Cone BuildExplosionCone(const BFVector3& point, const BFVector3& direction,
                                   const ExplosionData& type);

protected:
    SimBlasts() = default;
    void RegisterBlastHandlers();
    void UpdateExplosions();
    void ClearExplosions() { mPending.clear(); }
    void WriteExplosions(std::ostream& out) const;
    void ReadExplosions(std::istream& in); // they are due at once

private:
    struct Pending {
        float time; // of the game's clock
        std::uint32_t index;
        BFVector3 position, direction;
        BFSimRoom* room;
    };
    void HandleDetonateProjectile(const BFGameMessage& message);
    void HandleTriggerPlacedObject(const BFGameMessage& message);
    void HandleDetonateSmoke(const BFGameMessage& message);
    void PropagateExplosion(const BFVector3& point, BFSimRoom& room, std::span<const BFPlane> cone,
                            const Blast& blast);

    std::vector<Pending> mPending;
};
