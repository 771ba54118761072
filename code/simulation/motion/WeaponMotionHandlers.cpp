// Handlers for holding, raising, firing, drawing and reloading weapons.
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionHandlerTables.h"

#include <algorithm>

namespace {

using namespace MotionHandlers;

// Loops the recoil while the trigger is held, and pauses it in between.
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

// The first motion opens the weapon, the second inserts each missing shell, and the last closes the weapon.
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

// Plays a longer motion for a large magazine.
void PlayFrontReload(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    constexpr std::uint16_t kLarge = 448;
    const MotionFacts& facts = mixer.GetFacts();
    const std::uint16_t motion = facts.mHasLargeMagazine
                                     ? std::uint16_t(kLarge + (facts.mRounds == 0 ? 1 : 0))
                                     : handler.motions[facts.mRounds == 0 ? 0 : 1];
    mixer.PlayMotion(handler, slot, motion, handler.MakeRequest(mixer, motion, false));
}

// Continues at the same phase when the person starts or stops creeping, instead of raising the weapon again.
void PlayAtWall(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot)
{
    bool playsBackward = false;
    const std::uint16_t motion = handler.Choose(mixer.GetFacts(), playsBackward),
                        last = mixer.GetMotionId(slot);
    MotionBlendRequest request = handler.MakeRequest(mixer, motion, playsBackward);
    request.syncsPhase = last != 0 && std::ranges::count(handler.motions, last) > 0;
    mixer.PlayMotion(handler, slot, motion, request);
}

constexpr More kFirst = {.priority = 1};
constexpr More kAtWall = {.staysAtEnd = true, .play = PlayAtWall};
constexpr More kRaises = {.priority = 1};
constexpr More kShootsOn = {.play = PlayFireOn}, kShoots = {.staysAtEnd = true};
// Firing from cover, in place of a lean.
constexpr More kComesOut = {.priority = 2, .staysAtEnd = true, .blocks = MotionStateHandler::kStopsWalking};
constexpr More kOutShootsOn = {.priority = 2, .play = PlayFireOn};
constexpr More kOutShoots = {.priority = 2, .staysAtEnd = true}, kGoesBack = {.priority = 2};
constexpr More kStays = {.staysAtEnd = true};
constexpr More kReloadsFront = {.priority = 1, .play = PlayFrontReload};
constexpr More kReloadsShells = {.priority = 1, .play = PlayShells};

constexpr MotionStateHandler kHandlers[] = {
    // soldiers holding a weapon: relaxed, aimed, and in front of a wall
    {77, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {348, 1}},            // rifle
    {78, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {362, 104}},          // pistol
    {79, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {356, 109}},          // fore grip
    {80, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {371, 132}},          // rocket
    {81, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {352, 129}},          // rifle aimed
    {82, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {366, 130}},          // pistol aimed
    {83, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {360, 113}},          // fore grip aimed
    {84, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {368, 114}, kAtWall}, // rifle at a wall
    {85, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {370, 116}, kAtWall}, // pistol at a wall
    {86, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {369, 115}, kAtWall}, // fore grip at a wall
    // others: at ease, fighting, and in front of a wall
    {215, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 4}},            // rifle
    {216, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {338, 3}},            // rifle, fighting
    {217, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 118}},          // fore grip
    {218, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {340, 120}},          // fore grip, fighting
    {219, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 123}},          // pistol
    {220, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {342, 125}},          // pistol, fighting
    {221, kArmsLayer, 10, kOn, kNoAxis, Only, {121}},                     // nothing
    {222, kArmsLayer, 10, kOn, kNoAxis, Only, {122}},                     // nothing, fighting
    {223, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {345, 126}, kAtWall}, // rifle at a wall
    {224, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {346, 127}, kAtWall}, // fore grip at a wall
    {225, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {347, 128}, kAtWall}, // pistol at a wall

    // raising and lowering the weapon; players have motions of their own
    {119, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {351, 101}, kRaises},     // rifle
    {120, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {351, 101}, kRaises}, // rifle lowered
    {121, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {365, 107}, kRaises},     // pistol
    {122, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {365, 107}, kRaises}, // pistol lowered
    {123, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {359, 112}, kRaises},     // fore grip
    {124, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {359, 112}, kRaises}, // fore grip lowered
    {125, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {443, 440}, kRaises},     // player, rifle
    {126, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {443, 440}, kRaises}, // player lowers rifle
    {127, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {445, 442}, kRaises},     // player, pistol
    {128, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {445, 442}, kRaises}, // player lowers pistol
    {129, kSoldierArmsLayer, 5, kOnce, kNoAxis, IfCreeping, {444, 441}, kRaises},     // player, fore grip
    {130, kSoldierArmsLayer, 5, kOnceBack, kNoAxis, IfCreeping, {444, 441}, kRaises}, // player lowers grip

    // soldiers firing: automatic fire loops while the trigger is held, single shots play once
    {58, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {350, 98}, kShootsOn},  // rifle
    {64, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {358, 111}, kShootsOn}, // fore grip
    {70, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {353, 102}, kShootsOn}, // rifle aimed
    {72, kSoldierArmsLayer, 10, kOn, kNoAxis, IfCreeping, {361, 131}, kShootsOn}, // fore grip aimed
    {57, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {350, 98}, kShoots},  // rifle
    {60, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {354, 99}, kShoots},  // pump gun
    {61, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {355, 103}, kShoots}, // pump gun aimed
    {63, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {358, 111}, kShoots}, // fore grip
    {67, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {364, 105}, kShoots}, // pistol
    {69, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {353, 102}, kShoots}, // rifle aimed
    {71, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {361, 131}, kShoots}, // fore grip aimed
    {73, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {367, 108}, kShoots}, // pistol aimed
    // others firing
    {166, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {339, 117}, kShootsOn}, // rifle
    {168, kArmsLayer, 10, kOn, kNoAxis, IfCreeping, {341, 119}, kShootsOn}, // fore grip
    {165, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {339, 117}, kShoots}, // rifle
    {167, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {341, 119}, kShoots}, // fore grip
    {169, kArmsLayer, 10, kOnce, kNoAxis, IfCreeping, {343, 124}, kShoots}, // pistol
    // firing over cover and round a corner: the weapon comes out, fires, and goes back
    {172, kBodyLayer, 10, kOn, kNoAxis, Only, {395}, kOutShootsOn},                   // rifle, over
    {176, kBodyLayer, 10, kOn, kNoAxis, Only, {399}, kOutShootsOn},                   // fore grip, over
    {171, kBodyLayer, 10, kOnce, kNoAxis, Only, {395}, kOutShoots},                   // rifle, over
    {175, kBodyLayer, 10, kOnce, kNoAxis, Only, {399}, kOutShoots},                   // fore grip, over
    {179, kBodyLayer, 10, kOnce, kNoAxis, Only, {397}, kOutShoots},                   // pistol, over
    {183, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {188, 186}, kOutShootsOn},    // rifle, corner
    {187, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {385, 383}, kOutShootsOn},    // rifle, crouched
    {197, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {196, 194}, kOutShootsOn},    // fore grip, corner
    {201, kBodyLayer, 10, kOn, kNoAxis, IfLeaningRight, {393, 391}, kOutShootsOn},    // fore grip, crouched
    {182, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {188, 186}, kOutShoots},    // rifle, corner
    {186, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {385, 383}, kOutShoots},    // rifle, crouched
    {190, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {192, 190}, kOutShoots},    // pistol, corner
    {193, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {389, 387}, kOutShoots},    // pistol, crouched
    {196, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {196, 194}, kOutShoots},    // fore grip, corner
    {200, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {393, 391}, kOutShoots},    // fore grip, crouched
    {170, kBodyLayer, 10, kOnce, kNoAxis, Only, {394}, kComesOut},                    // rifle, over
    {174, kBodyLayer, 10, kOnce, kNoAxis, Only, {398}, kComesOut},                    // fore grip, over
    {178, kBodyLayer, 10, kOnce, kNoAxis, Only, {396}, kComesOut},                    // pistol, over
    {173, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {394}, kGoesBack},                // rifle, over
    {177, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {398}, kGoesBack},                // fore grip, over
    {180, kBodyLayer, 10, kOnceBack, kNoAxis, Only, {396}, kGoesBack},                // pistol, over
    {181, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {187, 185}, kComesOut},     // rifle, corner
    {185, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {384, 382}, kComesOut},     // rifle, crouched
    {189, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {191, 189}, kComesOut},     // pistol, corner
    {192, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {388, 386}, kComesOut},     // pistol, crouched
    {195, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {195, 193}, kComesOut},     // fore grip, corner
    {199, kBodyLayer, 10, kOnce, kNoAxis, IfLeaningRight, {392, 390}, kComesOut},     // fore grip, crouched
    {184, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {187, 185}, kGoesBack}, // rifle, corner
    {188, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {384, 382}, kGoesBack}, // rifle, crouched
    {191, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {191, 189}, kGoesBack}, // pistol, corner
    {194, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {388, 386}, kGoesBack}, // pistol, crouched
    {198, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {195, 193}, kGoesBack}, // fore grip, corner
    {202, kBodyLayer, 10, kOnceBack, kNoAxis, IfLeaningRight, {392, 390}, kGoesBack}, // fore grip, crouched

    // holstering and drawing: soldiers, then others by mood
    {87, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {206}, kStays},  // rifle away
    {88, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {206}},       // rifle drawn
    {89, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {207}, kStays},  // pistol away
    {90, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {207}},       // pistol drawn
    {262, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {220}, kStays}, // rifle away, at ease
    {263, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {220}},      // rifle drawn, at ease
    {264, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {223}, kStays}, // pistol away, at ease
    {265, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {223}},      // pistol drawn, at ease
    {266, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {221}, kStays}, // rifle away, wary
    {267, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {221}},      // rifle drawn, wary
    {268, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {224}, kStays}, // pistol away, wary
    {269, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {224}},      // pistol drawn, wary
    {270, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {222}, kStays}, // rifle away, fighting
    {271, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {222}},      // rifle drawn, fighting
    {272, kSoldierArmsLayer, 15, kOnce, kNoAxis, Only, {225}, kStays}, // pistol away, fighting
    {273, kSoldierArmsLayer, 0, kOnceBack, kNoAxis, Only, {225}},      // pistol drawn, fighting

    // reloading: soldiers, then others
    {kFrontReload, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {138, 137}, kReloadsFront}, // front
    {1, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {133}, kFirst},                           // launcher
    {2, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {140, 139}, kFirst},                   // box magazine
    {3, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {135, 134}, kFirst},                   // pistol
    {4, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {142, 141}, kFirst},                   // from above
    {7, kSoldierArmsLayer, 10, kOnce, kNoAxis, IfEmpty, {148, 147}, kFirst},                   // bullpup
    {6, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {136}, kFirst},                           // chain
    {5, kSoldierArmsLayer, 10, kAfterwards, kNoAxis, IfEmpty, {146, 145, 143, 144}, kReloadsShells}, // shells
    {255, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {149}, kFirst}, // front magazine
    {256, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {150}, kFirst}, // box magazine
    {257, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {151}, kFirst}, // pistol
    {258, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {152}, kFirst}, // any other
    {259, kSoldierArmsLayer, 10, kOnce, kNoAxis, Only, {153}, kFirst}, // launcher
    {260, kSoldierArmsLayer, 10, kAfterwards, kNoAxis, Only, {156, 156, 154, 155}, kReloadsShells}, // shells
};

} // namespace

std::span<const MotionStateHandler> GetWeaponMotionHandlers()
{
    return kHandlers;
}
