// What people do besides walking and shooting: they are hit and fall, wave, and use things.
#include "code/simulation/DamageInfo.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>

namespace {

using namespace MotionHandlers;

struct Fall { // by the bone that was hit: from ahead, behind, the left and the right
    std::array<HumanBone, 2> bones;
    std::array<std::uint16_t, 4> standing, crouched;
};
using B = HumanBone;
constexpr Fall kFalls[] = {
    // the first is for all others too
    {{B::Stomach, B::Stomach}, {256, 257, 258, 259}, {404, 405, 406, 407}},
    {{B::Pelvis, B::Pelvis}, {260, 261, 262, 263}, {408, 409, 410, 411}},
    {{B::LeftThigh, B::LeftCalf}, {268, 270, 272, 272}, {416, 418, 420, 420}},
    {{B::RightThigh, B::RightCalf}, {269, 271, 273, 273}, {417, 419, 421, 421}},
    {{B::LeftUpperarm, B::LeftForearm}, {264, 266, 0, 0}, {412, 414, 0, 0}},
    {{B::RightUpperarm, B::RightForearm}, {265, 267, 0, 0}, {413, 415, 0, 0}},
};

std::uint16_t ChooseFall(const MotionFacts& facts, bool isCrouched)
{
    const Fall* fall = std::ranges::find_if(
        kFalls, [&facts](const Fall& row) { return std::ranges::count(row.bones, facts.mHitBone) > 0; });
    fall = fall == std::end(kFalls) ? kFalls : fall;
    const auto& motions = isCrouched ? fall->crouched : fall->standing;
    const std::uint16_t motion = motions[std::size_t(facts.mHitSide)];
    return motion != 0 ? motion : motions[facts.mIsHitFromBehind ? 1 : 0];
}

void PlayFall(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kBurning = 274, kChoking = 450, kCrouched = 134;
    const MotionFacts& facts = mixer.GetFacts();
    const std::uint16_t motion = (facts.mHarmKind & kBurnDamage) != 0 ? kBurning
                                 : (facts.mHarmKind & kGasDamage) != 0
                                     ? kChoking
                                     : ChooseFall(facts, handler.number == kCrouched);
    MotionBlendRequest request = handler.MakeRequest(mixer, motion, false);
    if (motion == kBurning) {
        request.loops = request.countsLoops = true;
        request.loopCount = std::uint8_t(BFRandom::GetShared().GetIntInRange(2, 3));
        request.stopFrame = MotionBlendRequest::kNoStop;
    }
    mixer.PlayMotion(handler, slot, motion, request);
}

// Down again from where it has come to.
void PlayLower(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    const auto [motion, source, unused, unusedToo] = handler.motions;
    MotionManager& manager = mixer.GetManager();
    MotionBlendRequest request = handler.MakeRequest(mixer, motion, false);
    if (const MotionState* const up = manager.GetPlayingState(handler.layer, source)) {
        const float part = up->frame / std::max(manager.GetMotionLastFrame(source), 1.0f);
        request.startFrame = (1 - part) * manager.GetMotionLastFrame(motion);
    }
    mixer.PlayMotion(handler, slot, motion, request);
}

constexpr std::uint8_t kStopsWalking = MotionStateHandler::kStopsWalking;
constexpr More kFallsDown = {.priority = 2, .staysAtEnd = true, .blocks = kStopsBoth, .play = PlayFall};
constexpr More kHit = {.priority = 2, .blocks = kStopsWalking};
constexpr More kStunned = {.startsAnywhere = true, .blocks = kStopsWalking};
constexpr More kPlaces = {.priority = 2, .blocks = kStopsBoth};
constexpr More kFirst = {.priority = 1}, kSecond = {.priority = 2};

constexpr MotionStateHandler kHandlers[] = {
    // harm: the falls of the dead, hits, and who is dazed
    {133, kHarmLayer, 10, kOnce, kNoAxis, Only, {}, kFallsDown},
    {134, kHarmLayer, 10, kOnce, kNoAxis, Only, {}, kFallsDown},
    {17, kHarmLayer, 5, kOnce, kFlat, ByHitSide, {248, 249, 250, 251}, kHit},
    {18, kHarmLayer, 5, kOnce, kNoAxis, ByHitSide, {422, 423, 424, 425}, kHit},
    {135, kHarmLayer, 5, kOnce, kFlat, ByHitSide, {252, 253, 254, 255}, kHit},
    {136, kHarmLayer, 5, kOnce, kNoAxis, ByHitSide, {426, 427, 428, 429}, kHit},
    {19, kHarmLayer, 30, kOn, kNoAxis, Only, {283}, kStunned},
    {20, kHarmLayer, 30, kOn, kNoAxis, Only, {436}, kStunned},
    {137, kHarmLayer, 30, kOn, kNoAxis, Only, {285}, kStunned},
    {138, kHarmLayer, 30, kOn, kNoAxis, Only, {284}, kStunned},
    {139, kHarmLayer, 30, kOn, kNoAxis, Only, {437}, kStunned},
    {274, kHarmLayer, 30, kOn, kNoAxis, Only, {286}, kStunned},
    {275, kHarmLayer, 30, kOn, kNoAxis, Only, {438}, kStunned},

    // gestures: hand signals of soldiers, fidgets, flinching, bracing, peeking
    {36, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {212}},
    {37, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {176}},
    {38, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {177}},
    {39, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {178}},
    {40, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {171}},
    {41, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {172}},
    {42, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {173}},
    {43, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {174}},
    {45, kBodyLayer, 10, kOnce, kNoAxis, Only, {8}, kFirst},
    {46, kBodyLayer, 10, kOnce, kNoAxis, Only, {9}, kFirst},
    {47, kBodyLayer, 10, kOnce, kNoAxis, Only, {294}, kFirst},
    {48, kBodyLayer, 10, kOnce, kNoAxis, Only, {295}, kFirst},
    {49, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {278}},
    {50, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {279}},
    {51, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {432}},
    {52, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {433}},
    {53, kBodyLayer, 10, kOnce, kNoAxis, Only, {282}, kFirst},
    {54, kBodyLayer, 10, kOnce, kNoAxis, Only, {179}, kFirst},
    {55, kBodyLayer, 10, kOnce, kNoAxis, Only, {180}, kFirst},
    // those of others
    {148, kBodyLayer, 10, kOnce, kNoAxis, Only, {11}, kFirst},
    {149, kBodyLayer, 10, kOnce, kNoAxis, Only, {13}, kFirst},
    {150, kBodyLayer, 10, kOnce, kNoAxis, Only, {15}, kFirst},
    {151, kBodyLayer, 10, kOnce, kNoAxis, Only, {297}, kFirst},
    {152, kBodyLayer, 10, kOnce, kNoAxis, Only, {306}, kFirst},
    {153, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {213}},
    {154, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {280}},
    {155, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {281}},
    {156, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {434}},
    {157, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {435}},
    {158, kBodyLayer, 10, kOnce, kNoAxis, Only, {451}},
    {159, kBodyLayer, 10, kOnce, kNoAxis, Only, {452}},
    {160, kBodyLayer, 10, kOnce, kNoAxis, Only, {453}},
    {161, kBodyLayer, 10, kOnce, kNoAxis, Only, {454}},
    {162, kBodyLayer, 10, kOnce, kNoAxis, Only, {456}},
    {163, kBodyLayer, 10, kOnce, kNoAxis, Only, {457}},
    {164, kBodyLayer, 10, kOnce, kNoAxis, Only, {455}},
    {280, kBodyLayer, 10, kOnce, kNoAxis, Only, {17}, kFirst},
    {281, kBodyLayer, 10, kOnce, kNoAxis, Only, {19}, kFirst},
    {282, kBodyLayer, 10, kOnce, kNoAxis, Only, {302}, kFirst},
    {283, kBodyLayer, 10, kOnce, kNoAxis, Only, {304}, kFirst},

    // items: the ram, devices up and down, throws, charges, setting them off
    {102, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {163}, kPlaces},
    {103, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {208}, {.priority = 2, .staysAtEnd = true}},
    {104, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {446, 208}, {.priority = 2, .play = PlayLower}},
    {105, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {210}, {.priority = 2, .staysAtEnd = true}},
    {106, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {447, 210}, {.priority = 2, .play = PlayLower}},
    {107, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfThrowsFar, {199, 200}, kFirst},
    {108, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {198, 197}, kFirst},
    {109, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {401, 400}, kFirst},
    {110, kBodyLayer, 10, kOnce, kNoAxis, IfCrouched, {376, 169}, kPlaces},
    {111, kBodyLayer, 10, kOnce, kNoAxis, IfCrouched, {375, 164}, kPlaces},
    {112, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {226}},
    {203, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfThrowsFar, {201, 202}, kFirst},
    {204, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {204, 203}, kFirst},
    {205, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {403, 402}, kFirst},

    // things in the world: to begin, to go on and to end
    {21, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {161}, kSecond},
    {22, kBodyLayer, 10, kOnce, kNoAxis, Only, {165}, kSecond},
    {23, kBodyLayer, 0, kOn, kNoAxis, Only, {166}, kSecond},
    {24, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {165}, kSecond},
    {25, kBodyLayer, 10, kOnce, kNoAxis, Only, {372}, kSecond},
    {26, kBodyLayer, 0, kOn, kNoAxis, Only, {373}, kSecond},
    {27, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {372}, kSecond},
    {28, kBodyLayer, 10, kOnce, kNoAxis, Only, {157}, kSecond},
    {29, kBodyLayer, 0, kOn, kNoAxis, Only, {158}, kSecond},
    {30, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {157}, kSecond},
    {31, kBodyLayer, 10, kOnce, kNoAxis, Only, {167}, kSecond},
    {32, kBodyLayer, 0, kOn, kNoAxis, Only, {168}, kSecond},
    {33, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {167}, kSecond},
    {34, kBodyLayer, 10, kOnce, kNoAxis, Only, {170}, kSecond},
    {35, kBodyLayer, 10, kOnce, kNoAxis, Only, {377}, kSecond},
    {261, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {159}, kSecond},
    {306, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {160}, kSecond},
};

} // namespace

std::span<const MotionStateHandler> GetActMotionHandlers()
{
    return kHandlers;
}
