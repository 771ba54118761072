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

// Muzzle flashes and ejected cases of guns.
class WeaponEffects {
public:
    void StartGunFlash(const SimHuman& human, const Firearm& gun);
    void StopGunFlash(const SimHuman& human); // after the current shot
    // These two also work for guns that nobody holds.
    void StartWeaponMuzzleFlash(BFGroupNode& gun, const BFMuzzleFlash::Burst& burst);
    void StopWeaponMuzzleFlash(const BFXformObject& gun, bool atOnce);
    std::span<const BrassCase> GetCases() const { return mCases; } // includes inactive ones

protected:
    WeaponEffects() = default;
    void RegisterWeaponHandlers();
    void UpdateWeaponEffects(float seconds);
    void FitFlashesToScreen(const BFCamera& camera); // once per view
    void ClearWeaponEffects();

private:
    void HandleShotNotice(const BFGameMessage& message);
    void EjectBrass(const SimHuman& human, const BFVector3& position, const BFVector3& direction);
    BFMuzzleFlash& GetFreeFlash();

    struct OwnFlash { // muzzle flash in the shooter's first-person view
        std::unique_ptr<BFMuzzleFlash> flash;
        const FPWMotionControlMixer* view = nullptr;
    };
    std::vector<std::unique_ptr<BFMuzzleFlash>> mFlashes; // free ones are reused
    std::array<OwnFlash, 2> mOwnFlashes;                  // one per player on this machine
    std::array<BrassCase, 20> mCases;
};
