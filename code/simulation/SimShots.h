#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFGameMessage;
class Firearm;
class OzeSimController;
class SimHuman;
struct BFRayCastResult;

// Traces bullets and reports what they hit.
class SimShots {
public:
    enum ImpactFlag : std::uint32_t { // stored above the bits of the room and the material
        kHasSurface = 0x10000,        // can show a bullet hole
        kIsThin = 0x20000,            // the other side shows a hole, too
        kLastTrace = 0x40000          // the last trace of a shot
    };
    static std::uint32_t GetImpactFlags(const BFRayCastResult& hit);
    struct Shot {
        OzeSimController& shooter;
        std::uint8_t slot; // the weapon's inventory slot
        BFVector3 muzzle, direction;
    };
    // The gun in that slot; null if there is none, or if the shooter is gone.
    static const Firearm* FindGun(OzeSimController* shooter, std::uint8_t slot);
    // Continues a bullet behind an object that it went through. It is deflected more if it lost more power.
    void ContinueBullet(const Shot& shot, float travelled, const OzeSimController* ignored, float power,
                        float left);

protected:
    SimShots() = default;
    void RegisterShotHandlers();

private:
    void HandleFireRequest(const BFGameMessage& message);
    void HandleKillObject(const BFGameMessage& message);
    void HandleHitReport(const BFGameMessage& message);

    // In SimShotsRelays.cpp: the authority relays shots to the other machines.
    void RegisterRelayHandlers();
    void HandleStartFire(const BFGameMessage& message);
    void HandleWeaponEvent(const BFGameMessage& message);
    void HandleShotHit(const BFGameMessage& message);
    void HandleImpact(const BFGameMessage& message);
    void HandleMiss(const BFGameMessage& message);
    void HandleShotNotice(const BFGameMessage& message);
    static void ShowTracer(const SimHuman& shooter, const BFVector3& direction, float length);
    static void NotifyNearMiss(const OzeSimController& shooter, const BFVector3& muzzle,
                               const BFVector3& direction, float length);
    static void SendDecal(const BFVector3& point, const BFVector3& normal, std::uint32_t flags);

    void FireBullet(const Shot& shot, const Firearm& gun);
    void FirePellets(const Shot& shot, const Firearm& gun);
    // Reports what one trace hits and returns its length. A hit on a person enters the statistics if it
    // `counts`.
    static float Resolve(const Shot& shot, const BFRayCastResult* hit, float range, bool isLast, bool counts);
};
