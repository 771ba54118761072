// Which handlers people take. Each kind of person moves in his own way.
#include "code/simulation/human/HumanControls.h"
#include "code/simulation/motion/MotionFacts.h"
#include "code/simulation/motion/MotionStyle.h"

namespace {

using Number = std::uint16_t;
enum Mood { kRelaxed, kWary, kFighting }; // or calm, led and afraid

struct Pair { // forward and back, or right and left
    Number first, second;
};
struct Triple { // still, turning left and turning right
    Number still, left, right;
};
struct Style {
    Pair walks[3], crouchedWalk; // by mood
    Pair strafes[3], crouchedStrafe;
    Triple idles[3], crouchedIdle;
};

constexpr Style kSoldier = {
    .walks = {{97, 98}, {97, 98}, {97, 98}},
    .crouchedWalk = {99, 100},
    .strafes = {{93, 94}, {93, 94}, {93, 94}},
    .crouchedStrafe = {95, 96},
    .idles = {{74, 114, 113}, {74, 114, 113}, {74, 114, 113}},
    .crouchedIdle = {75, 116, 115},
};
constexpr Style kEnemy = {
    .walks = {{235, 238}, {236, 239}, {234, 237}},
    .crouchedWalk = {240, 241},
    .strafes = {{230, 227}, {231, 228}, {229, 226}},
    .crouchedStrafe = {233, 232},
    .idles = {{206, 247, 246}, {207, 249, 248}, {208, 245, 244}},
    .crouchedIdle = {209, 250, 251},
};
constexpr Style kCivilian = {
    .walks = {{298, 301}, {300, 303}, {299, 302}},
    .crouchedWalk = {304, 305},
    .strafes = {{293, 290}, {295, 292}, {294, 291}},
    .crouchedStrafe = {297, 296},
    .idles = {{284, 307, 309}, {286, 308, 310}, {286, 308, 310}},
    .crouchedIdle = {288, 311, 312},
};

bool IsSoldier(const MotionFacts& facts)
{
    return facts.mKind == MotionFacts::Kind::Soldier ||
           (facts.mKind == MotionFacts::Kind::Mercenary && facts.mIsPlayer);
}

const Style& GetStyle(const MotionFacts& facts)
{
    return IsSoldier(facts) ? kSoldier : facts.mKind == MotionFacts::Kind::Civilian ? kCivilian : kEnemy;
}

Mood GetMood(const MotionFacts& facts)
{
    constexpr std::uint32_t kWaryFrom = 2, kFightingFrom = 3;
    if (facts.mKind == MotionFacts::Kind::Civilian && facts.mIsLed) {
        return kWary;
    }
    return facts.mAlertness >= kFightingFrom ? kFighting : facts.mAlertness >= kWaryFrom ? kWary : kRelaxed;
}

Number ChooseArms(const MotionFacts& facts)
{
    enum Hold { kRifle, kForeGrip, kPistol, kRocket, kNothing };
    const bool isPistol = facts.mWeapon == WeaponClass::Pistol || facts.mWeapon == WeaponClass::MachinePistol;
    const Hold hold = facts.mWeapon == WeaponClass::None     ? kNothing
                      : isPistol                             ? kPistol
                      : facts.mWeapon == WeaponClass::Rocket ? kRocket
                      : facts.mGrip == GripType::ForeGrip    ? kForeGrip
                                                             : kRifle;
    if (IsSoldier(facts)) {
        static constexpr Number kHeld[] = {77, 79, 78, 80, 77}, kAimed[] = {81, 83, 82, 80, 77};
        return (facts.mIsAiming ? kAimed : kHeld)[hold];
    }
    static constexpr Number kAtEase[] = {215, 217, 219, 215, 221}, kReady[] = {216, 218, 220, 216, 222};
    return facts.mKind == MotionFacts::Kind::Civilian
               ? Number(0)
               : (GetMood(facts) == kFighting ? kReady : kAtEase)[hold];
}

} // namespace

std::uint16_t ChooseMotionHandler(HumanMotionSlot slot, const MotionFacts& facts)
{
    const Style& style = GetStyle(facts);
    const Mood mood = GetMood(facts);
    const bool isCrouched = facts.IsCrouched();
    if (facts.mIsDead != (slot == HumanMotionSlot::kDamage)) {
        return 0;
    }
    switch (slot) {
    case HumanMotionSlot::kDamage:
        return isCrouched ? 134 : 133;
    case HumanMotionSlot::kWalk: {
        const Pair& pair = isCrouched ? style.crouchedWalk : style.walks[mood];
        return facts.Has(kKeyForward) ? pair.first : facts.Has(kKeyBackward) ? pair.second : Number(0);
    }
    case HumanMotionSlot::kStrafe: {
        const Pair& pair = isCrouched ? style.crouchedStrafe : style.strafes[mood];
        return facts.Has(kKeyRight) ? pair.first : facts.Has(kKeyLeft) ? pair.second : Number(0);
    }
    case HumanMotionSlot::kIdle: {
        const Triple& triple = isCrouched ? style.crouchedIdle : style.idles[mood];
        return facts.mTurnsLeft ? triple.left : facts.mTurnsRight ? triple.right : triple.still;
    }
    case HumanMotionSlot::kArms:
        return ChooseArms(facts);
    default:
        return 0;
    }
}
