// Handlers for standing, walking, leaning and climbing.
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"

#include <algorithm>
#include <cmath>

namespace {

using namespace MotionHandlers;
using enum HumanMotionSlot;

// Gets onto a ladder at its foot, or over its upper end and down.
void PlayMount(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kFoot = 91, kOverEdge = 96, kDown = 97;
    const auto play = [&](std::uint16_t motion) {
        mixer.PlayMotion(handler, slot, motion, handler.MakeRequest(mixer, motion, false));
    };
    if (mixer.GetFacts().mClimbStep == kMountFoot) {
        play(kFoot);
    } else if (!mixer.GetManager().GetPlayingState(handler.layer, kDown)) { // else loaded halfway down
        play(kOverEdge);
        play(kDown);
    }
}

void PlaySlide(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kBegin = 93, kGoOn = 94;
    MotionBlendRequest request = handler.MakeRequest(mixer, kGoOn, false);
    mixer.PlayMotion(handler, slot, kBegin, request);
    request.isImmediate = false;
    request.loops = true;
    request.blendFrames = 0;
    mixer.PlayMotion(handler, slot, kGoOn, request);
}

// Kneels down once, then stays kneeling.
void PlayKneel(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kDown = 22;
    const std::uint16_t stay = handler.motions[0];
    if (mixer.GetMotionId(slot) == stay && mixer.GetPlayingState(slot)) { // else a shot has replaced it
        return;
    }
    MotionBlendRequest request = {.blendFrames = 10, .layer = kBodyLayer, .isImmediate = true};
    mixer.PlayMotion(handler, slot, kDown, request);
    request = {.blendFrames = 10, .layer = kBodyLayer, .loops = true, .movesRoot = false};
    mixer.PlayMotion(handler, slot, stay, request);
}

void GetUp(MotionControlMixer& mixer)
{
    constexpr std::uint16_t kDown = 22;
    if (mixer.GetFacts().IsMoving()) { // moving off skips getting up, and cuts kneeling down short
        mixer.GetManager().StopMotion(kBodyLayer, kDown, true, true);
        return;
    }
    mixer.GetManager().PlayMotion(kDown, {.blendFrames = 10,
                                          .startFrame = mixer.GetManager().GetMotionLastFrame(kDown),
                                          .layer = kBodyLayer,
                                          .isImmediate = true,
                                          .isForward = false});
}

// Reverses the lean. Nothing else can take over before the person is upright.
void ComeUp(MotionControlMixer& mixer)
{
    constexpr std::uint16_t kMotions[] = {181, 182, 183, 184, 378, 379, 380, 381};
    for (const std::uint16_t lean : kMotions) {
        mixer.GetManager().RetargetStop(kBodyLayer, lean, false, MotionBlendRequest::kNoStop, false);
    }
}

// Leans and stays at the end of the motion. Before a lean to the other side, the person comes up again.
void PlayLean(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    const MotionFacts& facts = mixer.GetFacts();
    const std::uint16_t motion =
        handler.motions[(facts.IsCrouched() ? 2u : 0u) + (facts.IsLeaningRight() ? 1u : 0u)];
    MotionBlendRequest request = handler.MakeRequest(mixer, motion, false);
    MotionManager& manager = mixer.GetManager();
    request.stopFrame = manager.GetMotionLastFrame(motion);
    request.updatesInPlace = true;
    const MotionLayer& layer = manager.GetLayer(kBodyLayer);
    const int top = layer.FindActiveTop();
    if (const std::uint16_t now = top < 0 ? motion : layer.GetMotion(top).mId;
        now != motion && std::ranges::find(handler.motions, now) != handler.motions.end()) {
        manager.RetargetStop(kBodyLayer, now, false, MotionBlendRequest::kNoStop, false);
        request.isImmediate = false;
    }
    mixer.PlayMotion(handler, slot, motion, request);
}

// Turns on the spot, then stands as before.
void PlayQuickTurn(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    const auto [turn, stand, unused, unusedToo] = handler.motions;
    mixer.PlayMotion(handler, slot, turn, handler.MakeRequest(mixer, turn, false));
    mixer.GetManager().PlayMotion(stand, {.layer = kBodyLayer, .loops = true});
}

constexpr std::uint8_t kStopsWalking = MotionStateHandler::kStopsWalking;
constexpr More kPace = {.speed = Speed::Factor}, kCreep = {.speed = Speed::CrouchedFactor};
constexpr More kPlayerPace = {.speed = Speed::Factor, .takesRates = true};
constexpr More kPlayerCreep = {.speed = Speed::CrouchedFactor, .takesRates = true};
constexpr More kSoldierLeans = {.priority = 1, .blocks = kStopsWalking, .play = PlayLean, .leave = ComeUp};
constexpr More kLeans = {.priority = 1, .play = PlayLean, .leave = ComeUp};
constexpr More kKneels = {.play = PlayKneel, .leave = GetUp};
constexpr More kSoldierTurns = {.priority = 2, .blocks = kStopsBoth, .play = PlayQuickTurn};
constexpr More kTurns = {.priority = 1, .blocks = kStopsBoth, .play = PlayQuickTurn};
constexpr More kMounts = {.priority = 1, .keepsRoot = true, .play = PlayMount};
constexpr More kSlides = {.priority = 1, .keepsRoot = true, .play = PlaySlide};
constexpr More kClimbs = {.priority = 1, .keepsRoot = true};
// On other machines, the person waits in the last pose until the owner's machine ends the climb.
constexpr More kGetsOff = {.priority = 1, .staysAtEnd = true, .keepsRoot = true};
constexpr More kChanges = {.priority = 1};

constexpr MotionStateHandler kHandlers[] = {
    // standing, and turning on the spot
    {74, kBodyLayer, 10, kInPlace, kNoAxis, Only, {7}},    // soldier
    {75, kBodyLayer, 10, kInPlace, kNoAxis, Only, {293}},  // soldier, crouched
    {113, kBodyLayer, 10, kOn, kNoAxis, Only, {79}},       // soldier right
    {114, kBodyLayer, 10, kOn, kNoAxis, Only, {78}},       // soldier left
    {115, kBodyLayer, 10, kOn, kNoAxis, Only, {333}},      // soldier, crouched right
    {116, kBodyLayer, 10, kOn, kNoAxis, Only, {332}},      // soldier, crouched left
    {206, kBodyLayer, 10, kInPlace, kNoAxis, Only, {10}},  // enemy at ease
    {207, kBodyLayer, 10, kInPlace, kNoAxis, Only, {12}},  // enemy wary
    {208, kBodyLayer, 10, kInPlace, kNoAxis, Only, {14}},  // enemy fighting
    {209, kBodyLayer, 10, kInPlace, kNoAxis, Only, {296}}, // enemy, crouched
    {210, kBodyLayer, 10, kInPlace, kNoAxis, Only, {305}}, // enemy under fire
    {244, kBodyLayer, 10, kOn, kNoAxis, Only, {85}},       // enemy fighting, right
    {245, kBodyLayer, 10, kOn, kNoAxis, Only, {84}},       // enemy fighting, left
    {246, kBodyLayer, 10, kOn, kNoAxis, Only, {81}},       // enemy at ease, right
    {247, kBodyLayer, 10, kOn, kNoAxis, Only, {80}},       // enemy at ease, left
    {248, kBodyLayer, 10, kOn, kNoAxis, Only, {83}},       // enemy wary, right
    {249, kBodyLayer, 10, kOn, kNoAxis, Only, {82}},       // enemy wary, left
    {250, kBodyLayer, 10, kOn, kNoAxis, Only, {334}},      // enemy, crouched left
    {251, kBodyLayer, 10, kOn, kNoAxis, Only, {335}},      // enemy, crouched right
    {284, kBodyLayer, 10, kOn, kNoAxis, Only, {16}},       // civilian calm
    {286, kBodyLayer, 10, kOn, kNoAxis, Only, {18}},       // civilian led or afraid
    {287, kBodyLayer, 10, kOn, kNoAxis, Only, {303}},      // civilian kneeling
    {288, kBodyLayer, 10, kOn, kNoAxis, Only, {301}},      // civilian, crouched
    {307, kBodyLayer, 10, kOn, kNoAxis, Only, {86}},       // civilian calm, left
    {308, kBodyLayer, 10, kOn, kNoAxis, Only, {88}},       // civilian afraid, left
    {309, kBodyLayer, 10, kOn, kNoAxis, Only, {87}},       // civilian calm, right
    {310, kBodyLayer, 10, kOn, kNoAxis, Only, {89}},       // civilian afraid, right
    {311, kBodyLayer, 10, kOn, kNoAxis, Only, {336}},      // civilian, crouched left
    {312, kBodyLayer, 10, kOn, kNoAxis, Only, {337}},      // civilian, crouched right

    // forward and back
    {97, kWalkLayer, 10, kInStep, kAhead, ByPace, {34, 36, 32}, kPlayerPace}, // soldier
    {98, kWalkLayer, 10, kInStep, kAhead, IfFast, {35, 33}, kPlayerPace},     // soldier back
    {99, kWalkLayer, 10, kInStep, kAhead, IfFast, {310, 308}, kPlayerCreep},  // soldier, crouched
    {100, kWalkLayer, 10, kInStep, kAhead, IfFast, {311, 309}, kPlayerCreep}, // soldier, crouched back
    {234, kWalkLayer, 10, kOn, kAhead, IfFast, {43, 41}, kPace},              // enemy fighting
    {235, kWalkLayer, 10, kOn, kAhead, Only, {37}},                           // enemy at ease
    {236, kWalkLayer, 10, kOn, kAhead, IfFast, {46, 39}, kPace},              // enemy wary
    {237, kWalkLayer, 10, kOn, kAhead, IfFast, {45, 42}},                     // enemy fighting, back
    {238, kWalkLayer, 10, kOn, kAhead, Only, {38}, kPace},                    // enemy at ease, back
    {239, kWalkLayer, 10, kOn, kAhead, IfFast, {47, 40}, kPace},              // enemy wary, back
    {240, kWalkLayer, 10, kOn, kAhead, IfFast, {314, 312}, kCreep},           // enemy, crouched
    {241, kWalkLayer, 10, kOn, kAhead, IfFast, {315, 313}, kCreep},           // enemy, crouched back
    {242, kWalkLayer, 10, kOn, kAhead, Only, {44}},                           // enemy who has given up
    {298, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 48}},                 // civilian calm
    {299, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 52}},                 // civilian afraid
    {300, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 50}},                 // civilian led
    {301, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 49}},                 // civilian calm, back
    {302, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 53}},                 // civilian afraid, back
    {303, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 51}},                 // civilian led, back
    {304, kWalkLayer, 10, kInStep, kAhead, IfFast, {318, 316}, {.speed = Speed::Crouched}}, // crouched
    {305, kWalkLayer, 10, kInStep, kAhead, IfFast, {319, 317}, {.speed = Speed::Crouched}}, // crouched back

    // strafing right and left
    {93, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {58, 56, 59, 57}, kPlayerPace},      // soldier right
    {94, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {59, 57, 58, 56}, kPlayerPace},      // soldier left
    {95, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {322, 320, 323, 321}, kPlayerCreep}, // low, right
    {96, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {323, 321, 322, 320}, kPlayerCreep}, // low, left
    {226, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {67, 65, 66, 64}, kPace},      // fighting, left
    {227, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {61, 61, 60, 60}, kPace},      // at ease, left
    {228, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {69, 63, 68, 62}, kPace},      // wary, left
    {229, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {66, 64, 67, 65}, kPace},      // fighting, right
    {230, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {60, 60, 61, 61}, kPace},      // at ease, right
    {231, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {68, 62, 69, 63}, kPace},      // wary, right
    {232, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {327, 325, 326, 324}, kCreep}, // crouched left
    {233, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {326, 324, 327, 325}, kCreep}, // crouched right
    {290, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 71, 76, 70}, kPace},      // calm, left
    {291, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 75, 76, 74}, kPace},      // afraid, left
    {292, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 73, 76, 72}, kPace},      // led, left
    {293, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 70, 77, 71}, kPace},      // calm, right
    {294, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 74, 77, 75}, kPace},      // afraid, right
    {295, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 72, 77, 73}, kPace},      // led, right
    {296, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {331, 329, 330, 328}, kCreep}, // crouched left
    {297, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {330, 328, 331, 329}, kCreep}, // crouched right

    // leaning round a corner
    {76, kBodyLayer, 8, kOnce, kNoAxis, Only, {181, 182, 378, 379}, kSoldierLeans}, // soldier
    {214, kBodyLayer, 8, kOnce, kNoAxis, Only, {183, 184, 380, 381}, kLeans},       // enemy

    // kneeling with hands up
    {211, kBodyLayer, 10, kOnce, kNoAxis, Only, {298}, kKneels}, // enemy
    {212, kBodyLayer, 10, kOnce, kNoAxis, Only, {299}, kKneels}, // unused
    {213, kBodyLayer, 10, kOnce, kNoAxis, Only, {300}, kKneels}, // unused

    // changes on the spot: quick turns, then stance and alertness
    {117, kBodyLayer, 10, kOnce, kAhead, Only, {275, 7}, kSoldierTurns},   // soldier turns
    {118, kBodyLayer, 10, kOnce, kAhead, Only, {430, 293}, kSoldierTurns}, // soldier turns, crouched
    {252, kBodyLayer, 10, kOnce, kAhead, Only, {276, 12}, kTurns},         // others turn
    {253, kBodyLayer, 10, kOnce, kAhead, Only, {277, 14}, kTurns},         // others turn, fighting
    {254, kBodyLayer, 10, kOnce, kAhead, Only, {431, 296}, kTurns},        // others turn, crouched
    {131, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {20}, kChanges},       // soldier gets up
    {132, kBodyLayer, 10, kOnce, kNoAxis, Only, {20}, kChanges},           // soldier crouches
    {140, kBodyLayer, 10, kOnce, kNoAxis, Only, {23}, kChanges},           // becomes wary
    {141, kBodyLayer, 10, kOnce, kNoAxis, Only, {27}, kChanges},           // is alarmed, was at ease
    {142, kBodyLayer, 10, kOnce, kNoAxis, Only, {24}, kChanges},           // is alarmed, was wary
    {143, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {24}, kChanges},       // calms down
    {144, kBodyLayer, 10, kOnce, kNoAxis, Only, {21}, kChanges},           // crouches
    {145, kBodyLayer, 10, kOnce, kNoAxis, Only, {26}, kChanges},           // gives up, crouched
    {146, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {21}, kChanges},       // gets up
    {147, kBodyLayer, 10, kOnce, kNoAxis, Only, {25}, kChanges},           // gives up
    {276, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {28}, kChanges},       // civilian gets up
    {277, kBodyLayer, 10, kOnce, kNoAxis, Only, {28}, kChanges},           // civilian crouches
    {278, kBodyLayer, 10, kOnce, kNoAxis, Only, {307}, kChanges},          // cowers, crouched
    {279, kBodyLayer, 10, kOnce, kNoAxis, Only, {29}, kChanges},           // cowers

    // ladders: getting on, up, down, sliding, off at the top and foot, letting go; then ropes
    {8, kBodyLayer, 0, kAfterwards, kEveryWay, Only, {91, 96, 97}, kMounts}, // gets on
    {9, kBodyLayer, 5, kOn, kUpwards, Only, {92}, kClimbs},                  // climbs up
    {10, kBodyLayer, 5, kOnBack, kUpwards, Only, {92}, kClimbs},             // climbs down
    {11, kBodyLayer, 5, kOnce, kUpwards, Only, {93, 94}, kSlides},           // slides
    {12, kBodyLayer, 0, kOnceBack, kEveryWay, Only, {90}, kGetsOff},         // off at the top
    {13, kBodyLayer, 0, kOnceBack, kEveryWay, Only, {91}, kGetsOff},         // off at the foot
    {14, kBodyLayer, 10, kOnce, kEveryWay, Only, {95}, kGetsOff},            // lets go
    {15, kBodyLayer, 0, kOn, kUpwards, Only, {235}, kClimbs},                // down a rope
    {16, kBodyLayer, 0, kOnce, kEveryWay, Only, {241}, kGetsOff},            // off the rope
};

} // namespace

std::span<const MotionStateHandler> GetBodyMotionHandlers()
{
    return kHandlers;
}
