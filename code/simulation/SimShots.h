#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFGameMessage;
class Firearm;
class OzeSimController;
struct BFRayCastResult;

// Where bullets go, and who is told what they have met.
class SimShots {
public:
    enum ImpactFlag : std::uint32_t { // above the room and the material
        kHasSurface = 0x10000,        // which takes a hole
        kIsThin = 0x20000,            // with another one behind
        kLastTrace = 0x40000          // of a shot
    };
    static std::uint32_t GetImpactFlags(const BFRayCastResult& hit);
    struct Shot {
        OzeSimController& shooter;
        std::uint8_t slot; // of the weapon
        BFVector3 muzzle, direction;
    };
    // What somebody has in that slot; null when it is no gun, or he has gone.
    static const Firearm* FindGun(OzeSimController* shooter, std::uint8_t slot);
    // Behind something that it went through. The further it has come and the more it has lost, the more it
    // strays.
    void ContinueBullet(const Shot& shot, float travelled, const OzeSimController* ignored, float power,
                        float left);

protected:
    SimShots() = default;
    void RegisterShotHandlers();

private:
    void HandleFireRequest(const BFGameMessage& message);
    void HandleKillObject(const BFGameMessage& message);
    void HandleHitReport(const BFGameMessage& message);

    // In SimShotsRelays.cpp: the authority tells the others.
    void RegisterRelayHandlers();
    void HandleStartFire(const BFGameMessage& message);
    void HandleWeaponEvent(const BFGameMessage& message);
    void HandleShotHit(const BFGameMessage& message);
    void HandleImpact(const BFGameMessage& message);
    void HandleMiss(const BFGameMessage& message);
    void HandleShotNotice(const BFGameMessage& message);
    static void ShowTracer(const OzeSimController& shooter, const BFVector3& direction, float length);
    static void NotifyNearMiss(const OzeSimController& shooter, const BFVector3& muzzle,
                               const BFVector3& direction, float length);
    static void SendDecal(const BFVector3& point, const BFVector3& normal, std::uint32_t flags);

    void FireBullet(const Shot& shot, const Firearm& gun);
    void FirePellets(const Shot& shot, const Firearm& gun);
    // Tells what one trace has met; answers how far it went. Only hits on people that count are in the
    // shooter's record.
    static float Resolve(const Shot& shot, const BFRayCastResult* hit, float range, bool isLast, bool counts);
};
