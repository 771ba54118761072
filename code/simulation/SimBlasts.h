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

// Explosions. They spread through their room and, through openings within range, into the rooms beyond. Each
// object checks for itself whether something shields it.
class SimBlasts {
public:
    // The categories that a blast's rays pass through on their way to objects and to parts of a body.
    enum Ray : std::uint32_t { kBlastRay = 0xC8CB, kBodyBlastRay = 0x404B };

    struct Blast {
        const ExplosionData& type;
        const OzeSimController* source = nullptr; // the exploding object, which is spared
        OzeSimController* cause = nullptr;        // held responsible for the damage
        const OzeSimController* core = nullptr;   // what the source is attached to or has hit; never shielded
    };
    void ExplodeFrom(const BFVector3& point, BFSimRoom& room, const BFQuaternion& orientation,
                     const Blast& blast);
    // Explodes an object. People nearby hear it and learn who caused it.
    void ApplyExplosion(OzeSimController& exploding, const ExplosionData& type, std::int32_t instigator,
                        std::int32_t core);

    // Explosions without an item, by their index in OzeDataMgr::kExplosions. They go off in a later update.
    void QueueExplosion(BFSimRoom& room, const BFVector3& position, const BFVector3& direction,
                        std::uint32_t index, float delay = 0);
    void CreateGeneralExplosion(const BFString& text, BFSimRoom& room, const BFVector3& position);
    // Plays an explosion's effects and sound on all machines, but does no damage.
    static void SendExplosionEvent(const BFVector3& position, const BFVector3& direction, std::uint8_t kind,
                                   std::uint16_t room);

    using Cone = std::array<BFPlane, 5>; // points inside are in front of all planes
    static Cone BuildExplosionCone(const BFVector3& point, const BFVector3& direction,
                                   const ExplosionData& type);

protected:
    SimBlasts() = default;
    void RegisterBlastHandlers();
    void UpdateExplosions();
    void ClearExplosions() { mPending.clear(); }
    void WriteExplosions(std::ostream& out) const;
    void ReadExplosions(std::istream& in); // loaded explosions go off at once

private:
    struct Pending {
        float time; // when it goes off, in game time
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
