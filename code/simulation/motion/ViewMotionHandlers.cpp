// Handlers of the first-person view. Both arms and the item play the same number, each from its own set.
#include "code/simulation/motion/MotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"

#include <algorithm>

namespace {

using namespace MotionHandlers;

constexpr std::uint8_t kAll = 7, kLeftArm = 2; // bit masks of rows
constexpr std::uint16_t kSight = 17;           // motion that raises the weapon to the eye

// Queues three motions: the weapon comes down from the sight, is reloaded, and goes up again.
void PlayReload(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    const MotionFacts& facts = mixer.GetFacts();
    const auto [reload, reloadEmpty, insert, isAimed] = handler.motions;
    const bool isChain = facts.mReload == ReloadClass::Chain;
    const auto play = [&](std::uint16_t motion, MotionBlendRequest request) {
        mixer.PlayMotion(handler, slot, motion, request);
    };
    MotionBlendRequest request = handler.MakeRequest(mixer, reload, false);
    if (isAimed != 0) {
        MotionBlendRequest down = handler.MakeRequest(mixer, kSight, true);
        play(kSight, down);
    }
    if (insert != 0) {
        constexpr std::uint16_t kOpen = 9;
        play(kOpen, request);
        request.loops = request.countsLoops = true;
        request.loopCount = std::uint8_t(std::clamp(facts.mClipSize - facts.mRounds, 1, 100));
        play(insert, request);
        request.loops = request.countsLoops = false;
    }
    play(facts.mRounds != 0 || isChain ? reload : reloadEmpty, request);
    if (isAimed != 0) {
        play(kSight, request);
    }
}

void PlayFireOn(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    MotionBlendRequest request = handler.MakeRequest(mixer, handler.motions[0], false);
    request.loops = mixer.GetFacts().mIsAutomatic;
    mixer.PlayMotion(handler, slot, handler.motions[0], request);
}

constexpr More kFirst = {.priority = 1, .rows = kAll}, kPlain = {.rows = kAll};
constexpr More kAims = {.turnsBack = true, .rows = kAll};
constexpr More kLowers = {.priority = 1, .turnsBack = true, .rows = kAll};
constexpr More kStays = {.priority = 1, .staysAtEnd = true, .rows = kAll}; // until the next weapon is drawn
constexpr More kByLeftArm = {.priority = 1, .rows = kLeftArm};
constexpr More kReloads = {.priority = 1, .rows = kAll, .play = PlayReload};

constexpr MotionStateHandler kHandlers[] = {
    // to the sight and back; holstered and drawn; lowered and raised
    {339, 0, 0, kOnce, kNoAxis, Only, {kSight}, kAims},       // to the sight
    {340, 0, 0, kOnceBack, kNoAxis, Only, {kSight}, kLowers}, // from the sight
    {329, 0, 5, kOnce, kNoAxis, Only, {3}, kStays},           // holstered
    {328, 0, 0, kOnceBack, kNoAxis, Only, {3}, kFirst},       // drawn
    {331, 0, 5, kOnce, kNoAxis, Only, {3}, kFirst},           // lowered, perhaps from the sight
    {334, 0, 0, kOnceBack, kNoAxis, Only, {3}, kFirst},       // raised

    // reloads: a magazine and single shells, each also aimed
    {313, 0, 5, kOnce, kNoAxis, Only, {7, 8}, kReloads},                     // magazine
    {314, 0, 0, kAfterwards, kNoAxis, Only, {7, 8, 0, kSight}, kReloads},    // magazine, aimed
    {315, 0, 0, kAfterwards, kNoAxis, Only, {11, 12, 10}, kReloads},         // shells
    {316, 0, 0, kAfterwards, kNoAxis, Only, {11, 12, 10, kSight}, kReloads}, // shells, aimed

    // the ram, and throws
    {335, 1, 0, kOnce, kNoAxis, Only, {24}, kByLeftArm},               // ram raised
    {336, 1, 0, kOnce, kNoAxis, Only, {25}, kByLeftArm},               // ram used
    {332, 1, 0, kOnceBack, kNoAxis, Only, {24}, kByLeftArm},           // ram lowered
    {337, 1, 5, kOnce, kNoAxis, IfThrowsFar, {27, 28}, kByLeftArm},    // throws, perhaps from the sight
    {338, 1, 5, kOnce, kNoAxis, IfLeaningRight, {29, 30}, kByLeftArm}, // throws while leaning

    // shots: automatic, burst and single, each also aimed
    {322, 0, 5, kOnce, kNoAxis, Only, {15}, {.priority = 1, .rows = kAll, .play = PlayFireOn}}, // automatic
    {323, 0, 0, kOn, kNoAxis, Only, {21}, kFirst},                                              // aimed
    {320, 0, 5, kOnce, kNoAxis, Only, {14}, kFirst},                                            // burst
    {321, 0, 0, kOnce, kNoAxis, Only, {21}, kFirst},                                            // aimed
    {317, 0, 5, kOnce, kNoAxis, IfEmpty, {16, 13}, kFirst},                                     // pistol
    {318, 0, 5, kOnce, kNoAxis, Only, {13}, kFirst},                                            // single shot
    {319, 0, 0, kOnce, kNoAxis, Only, {20}, kFirst},                                            // aimed

    // walking and standing, each also aimed
    {326, 0, 5, kOn, kNoAxis, Only, {2}, kPlain},  // walks
    {327, 0, 5, kOn, kNoAxis, Only, {23}, kPlain}, // walks, aimed
    {324, 0, 5, kOn, kNoAxis, Only, {1}, kPlain},  // stands
    {325, 0, 5, kOn, kNoAxis, Only, {19}, kPlain}, // stands, aimed
};

} // namespace

std::span<const MotionStateHandler> GetViewMotionHandlers()
{
    return kHandlers;
}
