// Chooses the handlers of the first-person arms and weapon.
#include "code/simulation/motion/MotionFacts.h"
#include "code/simulation/motion/MotionStyle.h"

MotionController::Handlers ChooseMotionHandlers(ViewMotionSlot slot, const MotionFacts& facts)
{
    using Number = std::uint16_t;
    const bool isAimed = facts.mIsAiming, isPistol = facts.HasPistol();
    const bool isLauncher = facts.mWeapon == WeaponClass::GrenadeLauncher;
    const auto ifAimed = [isAimed](Number aimed, Number held) {
        return MotionController::Handlers{isAimed ? aimed : held};
    };
    switch (slot) {
    case ViewMotionSlot::kToSight:
        return {339};
    case ViewMotionSlot::kFromSight:
        return {340};
    case ViewMotionSlot::kHolster:
        return {329};
    case ViewMotionSlot::kDraw:
        return {328};
    case ViewMotionSlot::kReload:
        return facts.mReload == ReloadClass::SingleShell ? ifAimed(316, 315) : ifAimed(314, 313);
    case ViewMotionSlot::kLower:
        return {331};
    case ViewMotionSlot::kRaiseRam:
        return {335};
    case ViewMotionSlot::kUseRam:
        return {336};
    case ViewMotionSlot::kLowerRam:
        return {332};
    case ViewMotionSlot::kReady: // throws
        return {Number(facts.IsLeaning() ? 338 : 337)};
    case ViewMotionSlot::kRaise:
        return {334};
    case ViewMotionSlot::kFireOn:
        return isLauncher ? MotionController::Handlers{} : ifAimed(323, 322);
    case ViewMotionSlot::kFireBurst:
        return isLauncher || (isPistol && !isAimed) ? MotionController::Handlers{} : ifAimed(321, 320);
    case ViewMotionSlot::kFire:
        return ifAimed(319, isPistol ? 317 : 318);
    case ViewMotionSlot::kMove:
        return ifAimed(327, 326);
    case ViewMotionSlot::kIdle:
        return ifAimed(325, 324);
    }
    return {};
}
