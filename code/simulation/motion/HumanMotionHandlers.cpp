// How people stand, walk, lean and climb.
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"

#include <algorithm>
#include <cmath>

namespace {

using namespace MotionHandlers;
using enum HumanMotionSlot;

// Onto a ladder: at its foot, or over its upper end and down.
void PlayMount(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kFoot = 91, kOverEdge = 96, kDown = 97;
    const auto play = [&](std::uint16_t motion) {
        mixer.PlayMotion(handler, slot, motion, handler.MakeRequest(mixer, motion, false));
    };
    if (mixer.GetFacts().mClimbStep == kMountFoot) {
        play(kFoot);
    } else {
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

// He kneels down, and then stays so.
void PlayKneel(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kDown = 22;
    const std::uint16_t stay = handler.motions[0];
    if (mixer.GetMotionId(slot) == stay) {
        return;
    }
    MotionBlendRequest request = {.blendFrames = 10, .layer = kBodyLayer, .isImmediate = true};
    mixer.PlayMotion(handler, slot, kDown, request);
    request = {.layer = kBodyLayer, .loops = true, .movesRoot = false};
    mixer.PlayMotion(handler, slot, stay, request);
}

void GetUp(MotionControlMixer& mixer)
{
    constexpr std::uint16_t kDown = 22;
    mixer.GetManager().PlayMotion(kDown, {.blendFrames = 10,
                                          .startFrame = mixer.GetManager().GetMotionLastFrame(kDown),
                                          .layer = kBodyLayer,
                                          .isImmediate = true,
                                          .isForward = false});
}

// The way he went down: nothing else can take over before he stands.
void ComeUp(MotionControlMixer& mixer)
{
    constexpr std::uint16_t kMotions[] = {181, 182, 183, 184, 378, 379, 380, 381};
    for (const std::uint16_t lean : kMotions) {
        mixer.GetManager().RetargetStop(kBodyLayer, lean, false, MotionBlendRequest::kNoStop, false);
    }
}

// He stays at the end of the motion. Before he leans to the other side he comes up again.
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

// A turn on the spot; afterwards he stands as he did.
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
constexpr More kChanges = {.priority = 1};

constexpr MotionStateHandler kHandlers[] = {
    // standing, and turning on the spot
    {74, kBodyLayer, 10, kInPlace, kNoAxis, Only, {7}},
    {75, kBodyLayer, 10, kInPlace, kNoAxis, Only, {293}},
    {113, kBodyLayer, 10, kOn, kNoAxis, Only, {79}},
    {114, kBodyLayer, 10, kOn, kNoAxis, Only, {78}},
    {115, kBodyLayer, 10, kOn, kNoAxis, Only, {333}},
    {116, kBodyLayer, 10, kOn, kNoAxis, Only, {332}},
    {206, kBodyLayer, 10, kInPlace, kNoAxis, Only, {10}},
    {207, kBodyLayer, 10, kInPlace, kNoAxis, Only, {12}},
    {208, kBodyLayer, 10, kInPlace, kNoAxis, Only, {14}},
    {209, kBodyLayer, 10, kInPlace, kNoAxis, Only, {296}},
    {210, kBodyLayer, 10, kInPlace, kNoAxis, Only, {305}},
    {244, kBodyLayer, 10, kOn, kNoAxis, Only, {85}},
    {245, kBodyLayer, 10, kOn, kNoAxis, Only, {84}},
    {246, kBodyLayer, 10, kOn, kNoAxis, Only, {81}},
    {247, kBodyLayer, 10, kOn, kNoAxis, Only, {80}},
    {248, kBodyLayer, 10, kOn, kNoAxis, Only, {83}},
    {249, kBodyLayer, 10, kOn, kNoAxis, Only, {82}},
    {250, kBodyLayer, 10, kOn, kNoAxis, Only, {334}},
    {251, kBodyLayer, 10, kOn, kNoAxis, Only, {335}},
    {284, kBodyLayer, 10, kOn, kNoAxis, Only, {16}},
    {286, kBodyLayer, 10, kOn, kNoAxis, Only, {18}},
    {287, kBodyLayer, 10, kOn, kNoAxis, Only, {303}},
    {288, kBodyLayer, 10, kOn, kNoAxis, Only, {301}},
    {307, kBodyLayer, 10, kOn, kNoAxis, Only, {86}},
    {308, kBodyLayer, 10, kOn, kNoAxis, Only, {88}},
    {309, kBodyLayer, 10, kOn, kNoAxis, Only, {87}},
    {310, kBodyLayer, 10, kOn, kNoAxis, Only, {89}},
    {311, kBodyLayer, 10, kOn, kNoAxis, Only, {336}},
    {312, kBodyLayer, 10, kOn, kNoAxis, Only, {337}},

    // forward and back
    {97, kWalkLayer, 10, kInStep, kAhead, ByPace, {34, 36, 32}, kPlayerPace},
    {98, kWalkLayer, 10, kInStep, kAhead, IfFast, {35, 33}, kPlayerPace},
    {99, kWalkLayer, 10, kInStep, kAhead, IfFast, {310, 308}, kPlayerCreep},
    {100, kWalkLayer, 10, kInStep, kAhead, IfFast, {311, 309}, kPlayerCreep},
    {234, kWalkLayer, 10, kOn, kAhead, IfFast, {43, 41}, kPace},
    {235, kWalkLayer, 10, kOn, kAhead, Only, {37}},
    {236, kWalkLayer, 10, kOn, kAhead, IfFast, {46, 39}, kPace},
    {237, kWalkLayer, 10, kOn, kAhead, IfFast, {45, 42}},
    {238, kWalkLayer, 10, kOn, kAhead, Only, {38}, kPace},
    {239, kWalkLayer, 10, kOn, kAhead, IfFast, {47, 40}, kPace},
    {240, kWalkLayer, 10, kOn, kAhead, IfFast, {314, 312}, kCreep},
    {241, kWalkLayer, 10, kOn, kAhead, IfFast, {315, 313}, kCreep},
    {242, kWalkLayer, 10, kOn, kAhead, Only, {44}},
    {298, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 48}},
    {299, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 52}},
    {300, kWalkLayer, 10, kInStep, kAhead, IfFast, {54, 50}},
    {301, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 49}},
    {302, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 53}},
    {303, kWalkLayer, 10, kInStep, kAhead, IfFast, {55, 51}},
    {304, kWalkLayer, 10, kInStep, kAhead, IfFast, {318, 316}, {.speed = Speed::Crouched}},
    {305, kWalkLayer, 10, kInStep, kAhead, IfFast, {319, 317}, {.speed = Speed::Crouched}},

    // aside: right and left
    {93, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {58, 56, 59, 57}, kPlayerPace},
    {94, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {59, 57, 58, 56}, kPlayerPace},
    {95, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {322, 320, 323, 321}, kPlayerCreep},
    {96, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {323, 321, 322, 320}, kPlayerCreep},
    {226, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {67, 65, 66, 64}, kPace},
    {227, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {61, 61, 60, 60}, kPace},
    {228, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {69, 63, 68, 62}, kPace},
    {229, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {66, 64, 67, 65}, kPace},
    {230, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {60, 60, 61, 61}, kPace},
    {231, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {68, 62, 69, 63}, kPace},
    {232, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {327, 325, 326, 324}, kCreep},
    {233, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {326, 324, 327, 325}, kCreep},
    {290, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 71, 76, 70}, kPace},
    {291, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 75, 76, 74}, kPace},
    {292, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {77, 73, 76, 72}, kPace},
    {293, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 70, 77, 71}, kPace},
    {294, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 74, 77, 75}, kPace},
    {295, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {76, 72, 77, 73}, kPace},
    {296, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {331, 329, 330, 328}, kCreep},
    {297, kStrafeLayer, 10, kInStep, kAside, IfBackwards, {330, 328, 331, 329}, kCreep},

    // leaning round a corner
    {76, kBodyLayer, 8, kOnce, kNoAxis, Only, {181, 182, 378, 379}, kSoldierLeans},
    {214, kBodyLayer, 8, kOnce, kNoAxis, Only, {183, 184, 380, 381}, kLeans},

    // on the knees, with hands up
    {211, kBodyLayer, 10, kOnce, kNoAxis, Only, {298}, kKneels},
    {212, kBodyLayer, 10, kOnce, kNoAxis, Only, {299}, kKneels},
    {213, kBodyLayer, 10, kOnce, kNoAxis, Only, {300}, kKneels},

    // changes on the spot: quick turns, then of stance and alertness
    {117, kBodyLayer, 10, kOnce, kAhead, Only, {275, 7}, kSoldierTurns},
    {118, kBodyLayer, 10, kOnce, kAhead, Only, {430, 293}, kSoldierTurns},
    {252, kBodyLayer, 10, kOnce, kAhead, Only, {276, 12}, kTurns},
    {253, kBodyLayer, 10, kOnce, kAhead, Only, {277, 14}, kTurns},
    {254, kBodyLayer, 10, kOnce, kAhead, Only, {431, 296}, kTurns},
    {131, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {20}, kChanges},
    {132, kBodyLayer, 10, kOnce, kNoAxis, Only, {20}, kChanges},
    {140, kBodyLayer, 10, kOnce, kNoAxis, Only, {23}, kChanges},
    {141, kBodyLayer, 10, kOnce, kNoAxis, Only, {27}, kChanges},
    {142, kBodyLayer, 10, kOnce, kNoAxis, Only, {24}, kChanges},
    {143, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {24}, kChanges},
    {144, kBodyLayer, 10, kOnce, kNoAxis, Only, {21}, kChanges},
    {145, kBodyLayer, 10, kOnce, kNoAxis, Only, {26}, kChanges},
    {146, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {21}, kChanges},
    {147, kBodyLayer, 10, kOnce, kNoAxis, Only, {25}, kChanges},
    {276, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {28}, kChanges},
    {277, kBodyLayer, 10, kOnce, kNoAxis, Only, {28}, kChanges},
    {278, kBodyLayer, 10, kOnce, kNoAxis, Only, {307}, kChanges},
    {279, kBodyLayer, 10, kOnce, kNoAxis, Only, {29}, kChanges},

    // ladders: onto it, up, down, sliding, over its upper and lower end, letting go. Then ropes
    {8, kBodyLayer, 0, kAfterwards, kEveryWay, Only, {91, 96, 97}, kMounts},
    {9, kBodyLayer, 5, kOn, kUpwards, Only, {92}, kClimbs},
    {10, kBodyLayer, 5, kOnBack, kUpwards, Only, {92}, kClimbs},
    {11, kBodyLayer, 5, kOnce, kUpwards, Only, {93, 94}, kSlides},
    {12, kBodyLayer, 0, kOnceBack, kEveryWay, Only, {90}, kClimbs},
    {13, kBodyLayer, 0, kOnceBack, kEveryWay, Only, {91}, kClimbs},
    {14, kBodyLayer, 10, kOnce, kEveryWay, Only, {95}, kClimbs},
    {15, kBodyLayer, 0, kOn, kUpwards, Only, {235}, kClimbs},
    {16, kBodyLayer, 0, kOnce, kEveryWay, Only, {241}, kClimbs},
};

} // namespace

std::span<const MotionStateHandler> GetBodyMotionHandlers()
{
    return kHandlers;
}
