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
    struct Shot {
        OzeSimController& shooter;
        std::uint8_t slot; // of the weapon
        BFVector3 muzzle, direction;
    };
    // Behind something that it went through. The further it has come and the more it has lost, the more it
    // strays.
    void ContinueBullet(const Shot& shot, float travelled, const OzeSimController* ignored, float power,
                        float left);

protected:
    SimShots() = default;
    void RegisterShotHandlers();

private:
    void HandleFireRequest(const BFGameMessage& message);
    void HandleShotHit(const BFGameMessage& message);
    void HandleKillObject(const BFGameMessage& message);
    void HandleImpact(const BFGameMessage& message);
    void FireBullet(const Shot& shot, const Firearm& gun);
    void FirePellets(const Shot& shot, const Firearm& gun);
    // Tells what one trace has met; answers how far it went. Only hits on people that count are in the
    // shooter's record.
    static float Resolve(const Shot& shot, const BFRayCastResult* hit, float range, bool isLast, bool counts);
};
