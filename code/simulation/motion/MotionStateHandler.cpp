#include "code/simulation/motion/MotionStateHandler.h"

#include "code/simulation/human/HumanControls.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeGameConstants.h"

#include <algorithm>
#include <bit>

void MotionStateHandler::Start(MotionControlMixer& mixer, std::size_t slot) const
{
    if (more.play) {
        more.play(*this, mixer, slot);
        return;
    }
    bool playsBackward = false;
    if (const std::uint16_t motion = Choose(mixer.GetFacts(), playsBackward); motion != 0) {
        mixer.PlayMotion(*this, slot, motion, MakeRequest(mixer, motion, playsBackward));
    }
}

std::uint16_t MotionStateHandler::Choose(const MotionFacts& facts, bool& playsBackward) const
{
    playsBackward = (flags & kIsForward) == 0;
    const auto firstIf = [this](bool condition) { return motions[condition ? 0 : 1]; };
    switch (choice) {
    case Choice::Only:
        return motions[0];
    case Choice::IfFast:
        return firstIf(facts.IsFast());
    case Choice::ByPace:
        return motions[facts.Has(kSpeedRun) ? 0 : facts.Has(kSpeedFast) ? 1 : 2];
    case Choice::IfCreeping:
        return firstIf(facts.IsCrouched() && facts.IsMoving());
    case Choice::IfBackwards:
        playsBackward = facts.Has(kKeyBackward);
        return motions[(playsBackward ? 0u : 2u) + (facts.IsFast() ? 0u : 1u)];
    case Choice::IfCrouched:
        return firstIf(facts.IsCrouched());
    case Choice::IfLeaningRight:
        return firstIf(facts.IsLeaningRight());
    case Choice::IfEmpty:
        return firstIf(facts.mRounds == 0);
    case Choice::IfThrowsFar:
        return firstIf(facts.mThrowsFar);
    case Choice::ByHitSide:
        return motions[std::size_t(facts.mHitSide)];
    }
    return 0;
}

float MotionStateHandler::GetSpeed(const MotionFacts& facts) const
{
    constexpr float kCrouched = 0.7f, kFast = 3;
    const Speed speed = more.speed;
    float rate = speed == Speed::CrouchedFactor || speed == Speed::Crouched ? kCrouched
                 : speed == Speed::PlayersFast && facts.mIsPlayer           ? kFast
                                                                            : 1;
    if (speed == Speed::Factor || speed == Speed::CrouchedFactor) {
        rate *= facts.mSpeedFactor;
    }
    if (more.takesRates && facts.mIsPlayer) {
        const OzeGameConstants& constants = OzeGameConstants::Get();
        rate *= facts.IsFast() ? constants.mRunRate : constants.mWalkRate;
    }
    return rate;
}

MotionBlendRequest MotionStateHandler::MakeRequest(const MotionControlMixer& mixer, std::uint16_t motion,
                                                   bool playsBackward) const
{
    const auto has = [this](Flag flag) { return (flags & flag) != 0; };
    const MotionManager& manager = mixer.GetManager();
    const auto row = std::size_t(more.rows == 0 ? 0 : std::countr_zero(more.rows));
    const float last = manager.GetMotionLastFrame(motion, row);
    MotionBlendRequest request = {.blendFrames = blend,
                                  .startFrame = playsBackward ? last : 0,
                                  .speed = GetSpeed(mixer.GetFacts()),
                                  .axisMask = axes,
                                  .layer = layer,
                                  .priority = more.priority,
                                  .loops = has(kLoops),
                                  .isImmediate = has(kIsImmediate),
                                  .isForward = !playsBackward,
                                  .syncsPhase = has(kSyncsPhase),
                                  .movesRoot = has(kMovesRoot),
                                  .updatesInPlace = more.turnsBack};
    if (more.staysAtEnd) {
        request.stopFrame = playsBackward ? 0 : last;
    }
    if (more.startsAnywhere) {
        request.startFrame = BFRandom::GetShared().GetFloatInRange(0, last);
    }
    if (more.keepsRoot) {
        request.axisOverride = manager.GetMotionBaseTranslation(motion);
    }
    return request;
}

const MotionStateHandler* FindMotionHandler(std::uint16_t number)
{
    constexpr std::size_t kNumberCount = kFrontReload + 1;
    static const auto kByNumber = [] {
        std::array<const MotionStateHandler*, kNumberCount> handlers{};
        for (const auto table : {GetBodyMotionHandlers(), GetActMotionHandlers(), GetWeaponMotionHandlers(),
                                 GetViewMotionHandlers()}) {
            for (const MotionStateHandler& handler : table) {
                handlers[handler.number] = &handler;
            }
        }
        return handlers;
    }();
    return number < kNumberCount ? kByNumber[number] : nullptr;
}

const MotionStateHandler* FindHandlerOfMotion(std::uint16_t motion, std::uint8_t layer,
                                              std::span<const std::uint16_t> likely)
{
    const auto plays = [&](std::uint16_t number) {
        const MotionStateHandler* const handler = FindMotionHandler(number);
        return handler && handler->layer == layer && handler->more.rows == 0 && motion != 0 &&
               std::ranges::count(handler->motions, motion) > 0;
    };
    if (const auto found = std::ranges::find_if(likely, plays); found != likely.end()) {
        return FindMotionHandler(*found);
    }
    for (std::uint16_t number = 1; number <= kFrontReload; ++number) {
        if (plays(number)) {
            return FindMotionHandler(number);
        }
    }
    return nullptr;
}
