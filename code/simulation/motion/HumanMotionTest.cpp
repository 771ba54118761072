#include "code/simulation/human/HumanControls.h"
#include "code/simulation/motion/MotionFacts.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/simulation/motion/MotionStyle.h"
#include "common/code/animation/TestPeopleData.h"

namespace {

using enum HumanMotionSlot;
using Kind = MotionFacts::Kind;

struct Case {
    const char* name;
    MotionFacts facts;
    HumanMotionSlot slot;
    std::uint16_t motion;
    bool isBackward = false;
};
const Case kCases[] = {
    {"a soldier walks", {.mKeys = kKeyForward | kSpeedNormal}, kWalk, 32},
    {"runs", {.mKeys = kKeyForward | kSpeedRun}, kWalk, 34},
    {"creeps back", {.mStance = kCrouched, .mKeys = kKeyBackward}, kWalk, 309},
    {"steps to the left", {.mKeys = kKeyLeft}, kStrafe, 56},
    {"goes back to the left", {.mKeys = kKeyLeft | kKeyBackward}, kStrafe, 57, true},
    {"turns to the right", {.mTurnsRight = true}, kIdle, 79},
    {"holds his rifle", {.mWeapon = WeaponClass::Rifle}, kArms, 1},
    {"aims a pistol", {.mIsAiming = true, .mWeapon = WeaponClass::Pistol}, kArms, 130},
    {"a guard strolls", {.mKind = Kind::Terrorist, .mKeys = kKeyForward}, kWalk, 37},
    {"is wary", {.mKind = Kind::Mob, .mAlertness = 2}, kIdle, 12},
    {"a player is a soldier on any side", {.mKind = Kind::Mercenary, .mIsPlayer = true}, kIdle, 7},
    {"a hostage follows", {.mKind = Kind::Civilian, .mKeys = kKeyForward, .mIsLed = true}, kWalk, 50},
    {"and has free hands", {.mKind = Kind::Civilian}, kArms, 0},
};

TEST(HumanMotion, FollowsFromWhatHeIsAndDoes)
{
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        const MotionStateHandler* const handler = FindMotionHandler(ChooseMotionHandler(c.slot, c.facts));
        bool isBackward = false;
        EXPECT_EQ(handler ? handler->Choose(c.facts, isBackward) : 0, c.motion);
        EXPECT_EQ(isBackward, c.isBackward);
    }
}

TEST(HumanMotion, HasAllMotionsThatAreAskedFor)
{
    const TestPeopleData data;
    for (std::uint16_t number = 0; number <= 340; ++number) {
        const MotionStateHandler* const handler = FindMotionHandler(number);
        for (const std::uint16_t motion : handler ? handler->motions : std::array<std::uint16_t, 4>()) {
            EXPECT_TRUE(motion == 0 || data.mMotions[motion]) << number << " asks for " << motion;
        }
    }
}

} // namespace
