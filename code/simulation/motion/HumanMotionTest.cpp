#include "code/simulation/human/Gesture.h"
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
    std::size_t handler = 0; // index in the result of ChooseMotionHandlers
    bool isBackward = false;
};
const Case kCases[] = {
    {"a soldier walks", {.mKeys = kKeyForward | kSpeedNormal}, kWalk, 32},
    {"runs", {.mKeys = kKeyForward | kSpeedRun}, kWalk, 34},
    {"creeps back", {.mStance = kCrouched, .mKeys = kKeyBackward}, kWalk, 309, 1},
    {"steps to the left", {.mKeys = kKeyLeft}, kStrafe, 56, 1},
    {"goes back to the left", {.mKeys = kKeyLeft | kKeyBackward}, kStrafe, 57, 1, true},
    {"turns to the right", {.mTurnsRight = true}, kIdle, 79, 2},
    {"holds his rifle", {.mWeapon = WeaponClass::Rifle}, kArms, 1},
    {"aims a pistol", {.mWeapon = WeaponClass::Pistol, .mIsAiming = true}, kArms, 130},
    {"lets his empty hands hang", {}, kArms, 121},
    {"a guard strolls", {.mKind = Kind::Terrorist, .mKeys = kKeyForward}, kWalk, 37},
    {"is wary", {.mKind = Kind::Mob, .mAlertness = 2}, kIdle, 12},
    {"a player is a soldier on any side", {.mKind = Kind::Mercenary, .mIsPlayer = true}, kIdle, 7},
    {"he stays on his knees when he has given up and is hit",
     {.mKind = Kind::Terrorist, .mAlertness = 5},
     kDamage,
     426},
    {"and when he is to crouch",
     {.mKind = Kind::Terrorist, .mAlertness = 5, .mChange = MotionFacts::Change::Stance},
     kTurn,
     0},
    {"empty hands stay up", {.mKind = Kind::Terrorist, .mAlertness = 5}, kArms, 0},
    {"also when a shot passes",
     {.mKind = Kind::Terrorist, .mAlertness = 5, .mGesture = Gesture::kFlinch},
     kGesture,
     0},
    {"until led away", {.mKind = Kind::Terrorist, .mAlertness = 5, .mKeys = kKeyForward}, kArms, 122},
    {"a hostage follows", {.mKind = Kind::Civilian, .mKeys = kKeyForward, .mIsLed = true}, kWalk, 50},
    {"and has free hands", {.mKind = Kind::Civilian}, kArms, 0},
    {"an empty rifle takes longer to load",
     {.mWeapon = WeaponClass::Rifle, .mReload = ReloadClass::FrontMag},
     kReload,
     138},
    {"and so does a large magazine",
     {.mWeapon = WeaponClass::LightMachineGun, .mReload = ReloadClass::BoxMag, .mHasLargeMagazine = true},
     kReload,
     138},
    {"he throws far", {.mThrows = true, .mThrowsFar = true}, kUseItem, 199},
    {"and round a corner", {.mKeys = kKeyPeekRight, .mThrows = true}, kUseItem, 198},
    {"charges go onto the floor", {.mItem = ItemClass::C4}, kUseItem, 169},
    {"a tripmine too, when he looks down",
     {.mAimPitch = 1, .mItem = ItemClass::LaserTripmine},
     kUseItem,
     169},
    {"he pushes a door", {}, kManipulate, 161, 2},
    {"a guard shoots round a corner",
     {.mKind = Kind::Terrorist, .mKeys = kKeyPeekRight, .mWeapon = WeaponClass::Rifle},
     kFire,
     188,
     1},
};

TEST(HumanMotion, StateOfAPersonDeterminesTheMotion)
{
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        const MotionStateHandler* const handler =
            FindMotionHandler(ChooseMotionHandlers(c.slot, c.facts)[c.handler]);
        bool isBackward = false;
        EXPECT_EQ(handler ? handler->Choose(c.facts, isBackward) : 0, c.motion);
        EXPECT_EQ(isBackward, c.isBackward);
    }
}

TEST(HumanMotion, HandlersOnlyUseExistingMotions)
{
    constexpr std::uint16_t kFirstOfView = 313, kLastOfView = 340;
    const TestPeopleData data;
    MotionTable view(76);
    ASSERT_TRUE(MotionLoader::LoadMotionSet("motion/rifle/", "rifle_left", view, nullptr) &&
                MotionLoader::LoadMotionSet("motion/ram/", "ram_left", view, nullptr));
    for (std::uint16_t number = 0; number <= kFrontReload; ++number) {
        const bool isOfView = number >= kFirstOfView && number <= kLastOfView;
        const MotionStateHandler* const handler = FindMotionHandler(number);
        for (const std::uint16_t motion : handler ? handler->motions : std::array<std::uint16_t, 4>()) {
            EXPECT_TRUE(motion == 0 || (isOfView ? view : data.mMotions)[motion])
                << number << " asks for " << motion;
        }
    }
}

} // namespace
