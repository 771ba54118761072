#pragma once

#include "code/effects/BFMuzzleFlash.h"
#include "code/effects/BrassCase.h"

#include <array>
#include <memory>
#include <span>

class BFGameMessage;
class Firearm;
class FPWMotionControlMixer;
class SimHuman;

// What one sees of a gun that fires: the fire at its muzzle and the cases that it throws out.
class WeaponEffects {
public:
    void StartGunFlash(const SimHuman& human, const Firearm& gun);
    void StopGunFlash(const SimHuman& human); // with the shot that is on its way
    // Of guns that nobody holds.
    void StartWeaponMuzzleFlash(BFGroupNode& gun, const BFMuzzleFlash::Burst& burst);
    void StopWeaponMuzzleFlash(const BFXformObject& gun, bool atOnce);
    std::span<const BrassCase> GetCases() const { return mCases; } // also those that lie in no room

protected:
    WeaponEffects() = default;
    void RegisterWeaponHandlers();
    void UpdateWeaponEffects(float seconds, const BFCamera& camera);
    void ClearWeaponEffects();

private:
    void HandleShotNotice(const BFGameMessage& message);
    void EjectBrass(const SimHuman& human, const BFVector3& position, const BFVector3& direction);
    BFMuzzleFlash& GetFreeFlash();

    struct OwnFlash { // in the view of who fires
        std::unique_ptr<BFMuzzleFlash> flash;
        const FPWMotionControlMixer* view = nullptr;
    };
    std::vector<std::unique_ptr<BFMuzzleFlash>> mFlashes; // as many as there are guns that fire
    std::array<OwnFlash, 2> mOwnFlashes;                  // of the players of this machine
    std::array<BrassCase, 20> mCases;
};
