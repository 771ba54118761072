// Handlers for hits and falls, gestures, and the use of items and objects.
#include "code/simulation/DamageInfo.h"
#include "code/simulation/motion/MotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>

namespace {

using namespace MotionHandlers;

struct Fall { // motions by the bone that was hit: from the front, back, left and right
    std::array<HumanBone, 2> bones;
    std::array<std::uint16_t, 4> standing, crouched;
};
using B = HumanBone;
constexpr Fall kFalls[] = {
    // the first also serves all other bones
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

// Lowers the item again, starting from the height it has reached.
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

constexpr More kFallsDown = {.priority = 2, .staysAtEnd = true, .blocks = kStopsBoth, .play = PlayFall};
// People who are hit can still turn to defend themselves.
constexpr More kHit = {.priority = 2, .blocks = MotionStateHandler::kStopsWalking};
constexpr More kStunned = {.startsAnywhere = true, .blocks = kStopsBoth};
constexpr More kBatters = {.priority = 2, .blocks = kStopsBoth};
constexpr More kWorks = {.priority = 2, .blocks = kStopsBoth | MotionStateHandler::kShowsHim};
constexpr More kFirst = {.priority = 1}, kSecond = {.priority = 2};
constexpr More kPushes = {.priority = 2, .speed = Speed::PlayersFast};
constexpr More kLifts = {.priority = 2, .staysAtEnd = true};
constexpr More kLowers = {.priority = 2, .play = PlayLower};

constexpr MotionStateHandler kHandlers[] = {
    // injuries: deaths, hits and stuns
    {133, kHarmLayer, 10, kOnce, kNoAxis, Only, {}, kFallsDown},                 // death
    {134, kHarmLayer, 10, kOnce, kNoAxis, Only, {}, kFallsDown},                 // death, crouched
    {17, kHarmLayer, 5, kOnce, kFlat, ByHitSide, {248, 249, 250, 251}, kHit},    // soldier hit
    {18, kHarmLayer, 5, kOnce, kNoAxis, ByHitSide, {422, 423, 424, 425}, kHit},  // soldier hit, crouched
    {135, kHarmLayer, 5, kOnce, kFlat, ByHitSide, {252, 253, 254, 255}, kHit},   // others hit
    {136, kHarmLayer, 5, kOnce, kNoAxis, ByHitSide, {426, 427, 428, 429}, kHit}, // others hit, crouched
    {19, kHarmLayer, 30, kOn, kNoAxis, Only, {283}, kStunned},                   // soldier stunned
    {20, kHarmLayer, 30, kOn, kNoAxis, Only, {436}, kStunned},                   // soldier stunned, crouched
    {137, kHarmLayer, 30, kOn, kNoAxis, Only, {285}, kStunned},                  // mob stunned
    {138, kHarmLayer, 30, kOn, kNoAxis, Only, {284}, kStunned},                  // others stunned
    {139, kHarmLayer, 30, kOn, kNoAxis, Only, {437}, kStunned},                  // others stunned, crouched
    {274, kHarmLayer, 30, kOn, kNoAxis, Only, {286}, kStunned},                  // civilian stunned
    {275, kHarmLayer, 30, kOn, kNoAxis, Only, {438}, kStunned},                  // civilian stunned, crouched

    // gestures: hand signals of soldiers, fidgets, flinching, bracing, peeking
    {36, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {212}},  // signals
    {37, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {176}},  // stack up
    {38, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {177}},  // all clear
    {39, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {178}},  // contact
    {40, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {171}},  // fourth sign
    {41, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {172}},  // fifth sign
    {42, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {173}},  // sixth sign
    {43, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {174}},  // seventh sign
    {45, kBodyLayer, 10, kOnce, kNoAxis, Only, {8}, kFirst},   // fidgets
    {46, kBodyLayer, 10, kOnce, kNoAxis, Only, {9}, kFirst},   // fidgets
    {47, kBodyLayer, 10, kOnce, kNoAxis, Only, {294}, kFirst}, // fidgets, crouched
    {48, kBodyLayer, 10, kOnce, kNoAxis, Only, {295}, kFirst}, // fidgets, crouched
    {49, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {278}},  // flinches
    {50, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {279}},  // flinches
    {51, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {432}},  // flinches, crouched
    {52, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {433}},  // flinches, crouched
    {53, kBodyLayer, 10, kOnce, kNoAxis, Only, {282}, kFirst}, // braces
    {54, kBodyLayer, 10, kOnce, kNoAxis, Only, {179}, kFirst}, // peeks left
    {55, kBodyLayer, 10, kOnce, kNoAxis, Only, {180}, kFirst}, // peeks right
    // gestures of other people
    {148, kBodyLayer, 10, kOnce, kNoAxis, Only, {11}, kFirst},  // at ease
    {149, kBodyLayer, 10, kOnce, kNoAxis, Only, {13}, kFirst},  // wary
    {150, kBodyLayer, 10, kOnce, kNoAxis, Only, {15}, kFirst},  // fighting
    {151, kBodyLayer, 10, kOnce, kNoAxis, Only, {297}, kFirst}, // crouched
    {152, kBodyLayer, 10, kOnce, kNoAxis, Only, {306}, kFirst}, // under fire
    {153, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {213}},  // signals
    {154, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {280}},  // flinches
    {155, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {281}},  // flinches
    {156, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {434}},  // flinches, crouched
    {157, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {435}},  // flinches, crouched
    {158, kBodyLayer, 10, kOnce, kNoAxis, Only, {451}},         // stack up
    {159, kBodyLayer, 10, kOnce, kNoAxis, Only, {452}},         // all clear
    {160, kBodyLayer, 10, kOnce, kNoAxis, Only, {453}},         // contact
    {161, kBodyLayer, 10, kOnce, kNoAxis, Only, {454}},         // fourth sign
    {162, kBodyLayer, 10, kOnce, kNoAxis, Only, {456}},         // fifth sign
    {163, kBodyLayer, 10, kOnce, kNoAxis, Only, {457}},         // sixth sign
    {164, kBodyLayer, 10, kOnce, kNoAxis, Only, {455}},         // seventh sign
    {280, kBodyLayer, 10, kOnce, kNoAxis, Only, {17}, kFirst},  // civilian calm
    {281, kBodyLayer, 10, kOnce, kNoAxis, Only, {19}, kFirst},  // civilian afraid
    {282, kBodyLayer, 10, kOnce, kNoAxis, Only, {302}, kFirst}, // civilian, crouched
    {283, kBodyLayer, 10, kOnce, kNoAxis, Only, {304}, kFirst}, // civilian, crouched

    // items: ram, devices, throws, and placing and detonating charges
    {102, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {163}, kBatters},             // ram
    {103, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {208}, kLifts},               // sensor
    {104, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {446, 208}, kLowers},         // sensor, lowered
    {105, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {210}, kLifts},               // PDA
    {106, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {447, 210}, kLowers},         // PDA, lowered
    {107, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfThrowsFar, {199, 200}, kFirst},    // throws
    {108, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {198, 197}, kFirst}, // leaning
    {109, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {401, 400}, kFirst}, // leaning, crouched
    {110, kBodyLayer, 10, kOnce, kNoAxis, IfCrouched, {376, 169}, kWorks},           // charge on the floor
    {111, kBodyLayer, 10, kOnce, kNoAxis, IfCrouched, {375, 164}, kWorks},           // charge on a wall
    {112, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {226}},                       // detonates a charge
    {203, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfThrowsFar, {201, 202}, kFirst},    // others throw
    {204, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {204, 203}, kFirst}, // leaning
    {205, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfLeaningRight, {403, 402}, kFirst}, // leaning, crouched

    // objects in the world: beginning, middle and end of the work
    {21, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {161}, kPushes},  // door
    {22, kBodyLayer, 10, kOnce, kNoAxis, Only, {165}, kWorks},          // charge
    {23, kBodyLayer, 0, kOn, kNoAxis, Only, {166}, kWorks},             // charge
    {24, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {165}, kWorks},       // charge
    {25, kBodyLayer, 10, kOnce, kNoAxis, Only, {372}, kWorks},          // person
    {26, kBodyLayer, 0, kOn, kNoAxis, Only, {373}, kWorks},             // person
    {27, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {372}, kWorks},       // person
    {28, kBodyLayer, 10, kOnce, kNoAxis, Only, {157}, kWorks},          // switch
    {29, kBodyLayer, 0, kOn, kNoAxis, Only, {158}, kWorks},             // switch
    {30, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {157}, kWorks},       // switch
    {31, kBodyLayer, 10, kOnce, kNoAxis, Only, {167}, kWorks},          // computer
    {32, kBodyLayer, 0, kOn, kNoAxis, Only, {168}, kWorks},             // computer
    {33, kBodyLayer, 0, kOnceBack, kNoAxis, Only, {167}, kWorks},       // computer
    {34, kBodyLayer, 10, kOnce, kNoAxis, Only, {170}, kWorks},          // picks up
    {35, kBodyLayer, 10, kOnce, kNoAxis, Only, {377}, kWorks},          // picks up, crouched
    {261, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {159}, kSecond}, // door, others
    {306, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {160}, kSecond}, // door, civilian
};

} // namespace

std::span<const MotionStateHandler> GetActMotionHandlers()
{
    return kHandlers;
}
