#include "code/simulation/motion/MotionStateHandler.h"

#include "code/simulation/human/HumanControls.h"
#include "code/simulation/motion/MotionFacts.h"
#include "common/code/animation/MotionBlendRequest.h"
#include "common/code/framework/OzeGameConstants.h"

std::uint16_t MotionStateHandler::Choose(const MotionFacts& facts, bool& playsBackward) const
{
    playsBackward = (flags & kIsForward) == 0;
    switch (choice) {
    case Choice::Only:
        return motions[0];
    case Choice::IfFast:
        return motions[facts.IsFast() ? 0 : 1];
    case Choice::ByPace:
        return motions[facts.Has(kSpeedRun) ? 0 : facts.Has(kSpeedFast) ? 1 : 2];
    case Choice::IfCreeping:
        return motions[facts.IsCrouched() && facts.IsMoving() ? 0 : 1];
    case Choice::IfBackwards:
        playsBackward = facts.Has(kKeyBackward);
        return motions[(playsBackward ? 0u : 2u) + (facts.IsFast() ? 0u : 1u)];
    case Choice::ByHit:
        return motions[facts.mIsHitFromBehind ? 1 : 0];
    }
    return 0;
}

float MotionStateHandler::GetSpeed(const MotionFacts& facts) const
{
    constexpr float kCrouched = 0.7f;
    float rate = speed == Speed::CrouchedFactor || speed == Speed::Crouched ? kCrouched : 1;
    if (speed == Speed::Factor || speed == Speed::CrouchedFactor) {
        rate *= facts.mSpeedFactor;
    }
    if (takesRates && facts.mIsPlayer) {
        const OzeGameConstants& constants = OzeGameConstants::Get();
        rate *= facts.IsFast() ? constants.mRunRate : constants.mWalkRate;
    }
    return rate;
}

MotionBlendRequest MotionStateHandler::MakeRequest(const MotionFacts& facts, bool playsBackward,
                                                   float lastFrame) const
{
    const auto has = [this](Flag flag) { return (flags & flag) != 0; };
    return {.stopFrame = staysAtEnd ? lastFrame : MotionBlendRequest::kNoStop,
            .blendFrames = blend,
            .startFrame = playsBackward ? lastFrame : 0,
            .speed = GetSpeed(facts),
            .axisMask = axes,
            .layer = layer,
            .loops = has(kLoops),
            .isImmediate = has(kIsImmediate),
            .isForward = !playsBackward,
            .syncsPhase = has(kSyncsPhase),
            .movesRoot = has(kMovesRoot)};
}
