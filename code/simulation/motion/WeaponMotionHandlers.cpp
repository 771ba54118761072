// What the arms do with weapons.
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"

#include <algorithm>

namespace {

using namespace MotionHandlers;

// The weapon kicks for as long as it fires, and rests in between.
void PlayFireOn(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    bool playsBackward = false;
    const std::uint16_t motion = handler.Choose(mixer.GetFacts(), playsBackward);
    mixer.PlayMotion(handler, slot, motion, handler.MakeRequest(mixer, motion, playsBackward));
    if (static_cast<HumanMotionControlMixer&>(mixer).IsTriggerReleased()) {
        mixer.HoldMotion(slot);
    } else {
        mixer.ResumeMotion(slot, true, MotionBlendRequest::kNoStop, false);
    }
}

// The first motion opens the weapon, the second puts a shell in for each that is missing, the last closes it.
void PlayShells(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    const MotionFacts& facts = mixer.GetFacts();
    const auto [closeEmpty, close, open, insert] = handler.motions;
    const std::uint16_t last = facts.mRounds == 0 ? closeEmpty : close;
    MotionBlendRequest request = handler.MakeRequest(mixer, open, false);
    mixer.PlayMotion(handler, slot, open, request);
    request.blendFrames = 0;
    request.loops = request.countsLoops = true;
    request.loopCount = std::uint8_t(std::clamp(facts.mClipSize - facts.mRounds, 1, 100));
    mixer.PlayMotion(handler, slot, insert, request);
    request.loops = request.countsLoops = false;
    mixer.PlayMotion(handler, slot, last, request);
}

// A large magazine takes longer.
void PlayFrontReload(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kLarge = 448;
    const MotionFacts& facts = mixer.GetFacts();
    const std::uint16_t motion = facts.mHasLargeMagazine
                                     ? std::uint16_t(kLarge + (facts.mRounds == 0 ? 1 : 0))
                                     : handler.motions[facts.mRounds == 0 ? 0 : 1];
    mixer.PlayMotion(handler, slot, motion, handler.MakeRequest(mixer, motion, false));
}

constexpr More kFirst = {.priority = 1};
constexpr More kAtWall = {.staysAtEnd = true};
constexpr More kRaises = {.priority = 1};
constexpr More kShootsOn = {.play = PlayFireOn}, kShoots = {.staysAtEnd = true};
constexpr More kComesOut = {.priority = 1, .staysAtEnd = true, .blocks = MotionStateHandler::kStopsWalking};
constexpr More kStays = {.staysAtEnd = true};
constexpr More kReloadsFront = {.priority = 1, .play = PlayFrontReload};
constexpr More kReloadsShells = {.priority = 1, .play = PlayShells};

constexpr MotionStateHandler kHandlers[] = {
    // soldiers hold a weapon: relaxed, before the eyes, and before a wall
    {77, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {348, 1}},
    {78, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {362, 104}},
    {79, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {356, 109}},
    {80, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {371, 132}},
    {81, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {352, 129}},
    {82, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {366, 130}},
    {83, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {360, 113}},
    {84, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {368, 114}, kAtWall},
    {85, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {370, 116}, kAtWall},
    {86, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {369, 115}, kAtWall},
    // others: at ease and fighting, by what they hold
    {215, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 4}},
    {216, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 3}},
    {217, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 118}},
    {218, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 120}},
    {219, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 123}},
    {220, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 125}},
    {221, kArmsLayer, 10, kOn, kNoAxis, Only, {121}},
    {222, kArmsLayer, 10, kOn, kNoAxis, Only, {122}},
    {223, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {345, 126}, kAtWall},
    {224, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {346, 127}, kAtWall},
    {225, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {347, 128}, kAtWall},

    // up before the eyes, and down again; then the same to the sight
    {119, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {351, 101}, kRaises},
    {120, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {351, 101}, kRaises},
    {121, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {365, 107}, kRaises},
    {122, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {365, 107}, kRaises},
    {123, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {359, 112}, kRaises},
    {124, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {359, 112}, kRaises},
    {125, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {443, 440}, kRaises},
    {126, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {443, 440}, kRaises},
    {127, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {445, 442}, kRaises},
    {128, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {445, 442}, kRaises},
    {129, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {444, 441}, kRaises},
    {130, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {444, 441}, kRaises},

    // shots of soldiers: those that go on wait for the trigger, the others kick once
    {58, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {350, 98}, kShootsOn},
    {64, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {358, 111}, kShootsOn},
    {70, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {353, 102}, kShootsOn},
    {72, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {361, 131}, kShootsOn},
    {57, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {350, 98}, kShoots},
    {60, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {354, 99}, kShoots},
    {61, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {355, 103}, kShoots},
    {63, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {358, 111}, kShoots},
    {67, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {364, 105}, kShoots},
    {69, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {353, 102}, kShoots},
    {71, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {361, 131}, kShoots},
    {73, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {367, 108}, kShoots},
    // of others
    {166, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {339, 117}, kShootsOn},
    {168, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {341, 119}, kShootsOn},
    {165, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {339, 117}, kShoots},
    {167, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {341, 119}, kShoots},
    {169, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {343, 124}, kShoots},
    // over cover and round a corner: the weapon comes out, fires, and goes back
    {172, kBodyLayer, 10, kOn, kNoAxis, Only, {395}, kShootsOn},
    {176, kBodyLayer, 10, kOn, kNoAxis, Only, {399}, kShootsOn},
    {171, kBodyLayer, 10, kOnce, kNoAxis, Only, {395}, kShoots},
    {175, kBodyLayer, 10, kOnce, kNoAxis, Only, {399}, kShoots},
    {179, kBodyLayer, 10, kOnce, kNoAxis, Only, {397}, kShoots},
    {183, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {188, 186}, kShootsOn},
    {187, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {385, 383}, kShootsOn},
    {197, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {196, 194}, kShootsOn},
    {201, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {393, 391}, kShootsOn},
    {182, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {188, 186}, kShoots},
    {186, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {385, 383}, kShoots},
    {190, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {192, 190}, kShoots},
    {193, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {389, 387}, kShoots},
    {196, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {196, 194}, kShoots},
    {200, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {393, 391}, kShoots},
    {170, kBodyLayer, 10, kOnce, kNoAxis, Only, {394}, kComesOut},
    {174, kBodyLayer, 10, kOnce, kNoAxis, Only, {398}, kComesOut},
    {178, kBodyLayer, 10, kOnce, kNoAxis, Only, {396}, kComesOut},
    {173, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {394}, kFirst},
    {177, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {398}, kFirst},
    {180, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {396}, kFirst},
    {181, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {187, 185}, kComesOut},
    {185, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {384, 382}, kComesOut},
    {189, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {191, 189}, kComesOut},
    {192, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {388, 386}, kComesOut},
    {195, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {195, 193}, kComesOut},
    {199, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {392, 390}, kComesOut},
    {184, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {187, 185}},
    {188, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {384, 382}},
    {191, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {191, 189}},
    {194, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {388, 386}},
    {198, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {195, 193}},
    {202, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {392, 390}},

    // put away, and drawn: soldiers rifles and pistols, then others by their mood
    {87, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {206}, kStays},
    {88, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {206}},
    {89, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {207}, kStays},
    {90, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {207}},
    {262, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {220}, kStays},
    {263, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {220}},
    {264, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {223}, kStays},
    {265, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {223}},
    {266, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {221}, kStays},
    {267, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {221}},
    {268, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {224}, kStays},
    {269, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {224}},
    {270, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {222}, kStays},
    {271, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {222}},
    {272, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {225}, kStays},
    {273, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {225}},

    // reloads: of soldiers, then of others
    {kFrontReload, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {138, 137}, kReloadsFront},
    {1, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {133}, kFirst},
    {2, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {140, 139}, kFirst},
    {3, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {135, 134}, kFirst},
    {4, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {142, 141}, kFirst},
    {7, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {148, 147}, kFirst},
    {6, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {136}, kFirst},
    {5, kSoldierArmsLayer, 10, kAfterwards, kNoAxis, IfEmpty, {146, 145, 143, 144}, kReloadsShells},
    {255, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {149}, kFirst},
    {256, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {150}, kFirst},
    {257, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {151}, kFirst},
    {258, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {152}, kFirst},
    {259, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {153}, kFirst},
    {260, kSoldierArmsLayer, 10, kAfterwards, kNoAxis, Only, {156, 156, 154, 155}, kReloadsShells},
};

} // namespace

std::span<const MotionStateHandler> GetWeaponMotionHandlers()
{
    return kHandlers;
}
