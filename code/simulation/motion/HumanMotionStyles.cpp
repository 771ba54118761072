// Chooses the handlers for each kind of person. The tables in the files ...MotionHandlers.cpp explain the
// numbers.
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/HumanControls.h"
#include "code/simulation/motion/MotionFacts.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/simulation/motion/MotionStyle.h"
#include "common/code/core/BFRandom.h"

namespace {

using Number = std::uint16_t;
using Handlers = MotionController::Handlers;
using Target = MotionFacts::Target;
enum Mood { kRelaxed, kWary, kFighting }; // civilians: calm, led and afraid

struct Pair { // forward and back, or right and left
    Number first, second;
};
struct Triple { // still, turning left and turning right
    Number still, left, right;
};
struct Style {
    Pair walks[3], crouchedWalk; // indexed by mood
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

enum Hold { kRifle, kForeGrip, kPistol, kRocket, kNothing };

bool IsSoldier(const MotionFacts& facts)
{
    return facts.mKind == MotionFacts::Kind::Soldier ||
           (facts.mKind == MotionFacts::Kind::Mercenary && facts.mIsPlayer);
}

// Mercenaries handle weapons and objects like soldiers.
bool IsTrained(const MotionFacts& facts)
{
    return IsSoldier(facts) || facts.mKind == MotionFacts::Kind::Mercenary;
}

bool IsCivilian(const MotionFacts& facts)
{
    return facts.mKind == MotionFacts::Kind::Civilian;
}

const Style& GetStyle(const MotionFacts& facts)
{
    return IsSoldier(facts) ? kSoldier : IsCivilian(facts) ? kCivilian : kEnemy;
}

Mood GetMood(const MotionFacts& facts)
{
    if (IsCivilian(facts) && facts.mIsLed) {
        return kWary;
    }
    return facts.mAlertness >= Alertness::kCombat ? kFighting
           : facts.mAlertness >= Alertness::kWary ? kWary
                                                  : kRelaxed;
}

Hold GetHold(const MotionFacts& facts)
{
    return facts.mWeapon == WeaponClass::None     ? kNothing
           : facts.HasPistol()                    ? kPistol
           : facts.mWeapon == WeaponClass::Rocket ? kRocket
           : facts.mGrip == GripType::ForeGrip    ? kForeGrip
                                                  : kRifle;
}

bool HasHandsUp(const MotionFacts& facts) // such people kneel, unless led away
{
    return facts.mAlertness == Alertness::kGivenUp && !IsSoldier(facts);
}

Handlers ChooseDamage(const MotionFacts& facts, bool isCrouched)
{
    const auto byStance = [isCrouched](Number standing, Number crouched) {
        return Handlers{isCrouched ? crouched : standing};
    };
    if (facts.mIsDead) {
        return byStance(133, 134);
    }
    if (facts.mIsStunned) {
        return IsSoldier(facts)                        ? byStance(19, 20)
               : IsCivilian(facts)                     ? byStance(274, 275)
               : facts.mKind == MotionFacts::Kind::Mob ? byStance(137, 139)
                                                       : byStance(138, 139);
    }
    return IsSoldier(facts) ? byStance(17, 18) : byStance(135, 136);
}

Handlers ChooseTurn(const MotionFacts& facts, bool isCrouched)
{
    const Mood mood = GetMood(facts);
    switch (facts.mChange) {
    case MotionFacts::Change::Turn:
        return IsSoldier(facts)    ? Handlers{Number(isCrouched ? 118 : 117)}
               : IsCivilian(facts) ? Handlers{}
                                   : Handlers{Number(isCrouched          ? 254
                                                     : mood == kFighting ? 253
                                                                         : 252)};
    case MotionFacts::Change::Stance:
        if (HasHandsUp(facts)) {
            return {}; // already kneeling
        }
        if (IsCivilian(facts)) {
            return {Number(isCrouched ? (mood == kFighting ? 279 : 277) : 276)};
        }
        return IsSoldier(facts) ? Handlers{Number(isCrouched ? 132 : 131)}
                                : Handlers{Number(isCrouched ? 144 : 146)};
    case MotionFacts::Change::Alertness:
        break;
    }
    if (IsSoldier(facts)) {
        return {};
    }
    if (IsCivilian(facts)) {
        return {Number(isCrouched && mood == kFighting ? 278 : 0)};
    }
    if (facts.mAlertness == Alertness::kGivenUp) {
        return {Number(isCrouched ? 145 : 147)};
    }
    MotionFacts before = facts;
    before.mAlertness = facts.mLastAlertness;
    const Mood last = GetMood(before);
    return {isCrouched || last == mood ? Number(0)
            : last > mood              ? Number(143)
            : last == kWary            ? Number(142)
            : mood == kWary            ? Number(140)
                                       : Number(141)};
}

Handlers ChooseIdle(const MotionFacts& facts, bool isCrouched)
{
    if (facts.IsLeaning()) {
        const Number lean = IsSoldier(facts) ? 76 : IsCivilian(facts) ? 0 : 214;
        if (lean != 0) {
            return {lean, lean, lean};
        }
    }
    if (HasHandsUp(facts)) {
        const Number kneel = IsCivilian(facts) ? 287 : 211;
        return {kneel, kneel, kneel};
    }
    if (isCrouched && facts.mAlertness == Alertness::kUnderFire && !IsSoldier(facts) && !IsCivilian(facts)) {
        return {210, 250, 251};
    }
    const Style& style = GetStyle(facts);
    const Triple& triple = isCrouched ? style.crouchedIdle : style.idles[GetMood(facts)];
    return {triple.still, triple.left, triple.right};
}

Handlers ChooseArms(const MotionFacts& facts)
{
    const Hold hold = GetHold(facts);
    if (IsCivilian(facts) || (HasHandsUp(facts) && hold == kNothing && !facts.IsMoving())) {
        return {};
    }
    if (IsSoldier(facts)) {
        static constexpr Number kHeld[] = {77, 79, 78, 80, 221}, kAimed[] = {81, 83, 82, 80, 221},
                                kAtWall[] = {84, 86, 85, 80, 221};
        return {(facts.mIsNearWall ? kAtWall : facts.mIsAiming ? kAimed : kHeld)[hold]};
    }
    static constexpr Number kAtEase[] = {215, 217, 219, 215, 221}, kReady[] = {216, 218, 220, 216, 222},
                            kAtWall[] = {223, 224, 225, 223, 221};
    return {(facts.mIsNearWall ? kAtWall : GetMood(facts) == kFighting ? kReady : kAtEase)[hold]};
}

Handlers ChooseRaise(const MotionFacts& facts)
{
    const Hold hold = GetHold(facts);
    if (!IsTrained(facts) || facts.mIsNearWall || hold > kPistol) {
        return {};
    }
    static constexpr Pair kByAI[] = {{119, 120}, {123, 124}, {121, 122}},
                          kByPlayer[] = {{125, 126}, {129, 130}, {127, 128}};
    const Pair& pair = (facts.mIsPlayer ? kByPlayer : kByAI)[hold];
    return {pair.first, pair.second};
}

// Firing from cover: the weapon comes out, fires, and goes back. `shots` is for automatic fire.
struct CoverFire {
    Number out, shot, shots, back;
};
Handlers ChooseCoverFire(const MotionFacts& facts, Hold hold, bool isCrouched)
{
    static constexpr CoverFire kOver[] = {{170, 171, 172, 173}, {174, 175, 176, 177}, {178, 179, 179, 180}},
                               kStanding[] = {{181, 182, 183, 184},
                                              {195, 196, 197, 198},
                                              {189, 190, 190, 191}},
                               kCrouched[] = {
                                   {185, 186, 187, 188}, {199, 200, 201, 202}, {192, 193, 193, 194}};
    const CoverFire& fire = (!facts.IsLeaning() ? kOver : isCrouched ? kCrouched : kStanding)[hold];
    return {fire.out, facts.mIsAutomatic ? fire.shots : fire.shot, fire.back};
}

Handlers ChooseFire(const MotionFacts& facts, bool isCrouched)
{
    const Hold hold = GetHold(facts);
    if (hold > kPistol || IsCivilian(facts)) {
        return {};
    }
    if (!IsSoldier(facts)) {
        if (facts.IsLeaning() || (isCrouched && facts.mAlertness == Alertness::kUnderFire)) {
            return ChooseCoverFire(facts, hold, isCrouched);
        }
        static constexpr Pair kShots[] = {{165, 166}, {167, 168}, {169, 169}};
        return {0, facts.mIsAutomatic ? kShots[hold].second : kShots[hold].first};
    }
    if (facts.mWeapon == WeaponClass::Shotgun && facts.mGrip == GripType::Pump) {
        return {0, Number(facts.mIsAiming ? 61 : 60)};
    }
    static constexpr Pair kShots[] = {{57, 58}, {63, 64}, {67, 67}},
                          kAimed[] = {{69, 70}, {71, 72}, {73, 73}};
    const Pair& pair = (facts.mIsAiming ? kAimed : kShots)[hold];
    return {0, facts.mIsAutomatic ? pair.second : pair.first};
}

Number ChooseReload(const MotionFacts& facts)
{
    // Indexed by ReloadClass.
    static constexpr Number kTrained[] = {0, 5, 3, kFrontReload, 2, 4, 7, 6, 1, 1, 2},
                            kOthers[] = {258, 260, 257, 255, 256, 258, 258, 258, 259, 259, 258};
    const bool isFromBox = facts.mReload >= ReloadClass::BoxMag && facts.mReload <= ReloadClass::Launcher;
    if (IsTrained(facts) && facts.mHasLargeMagazine && isFromBox) {
        return kFrontReload; // this motion suits large magazines
    }
    return (IsTrained(facts) ? kTrained : kOthers)[std::size_t(facts.mReload)];
}

Handlers ChooseSwap(const MotionFacts& facts, bool draws) // draws or holsters the weapon in hand
{
    const bool isPistol = facts.HasPistol();
    static constexpr Number kRifles[] = {262, 266, 270}, kPistols[] = {264, 268, 272};
    const Number away =
        IsTrained(facts) ? Number(isPistol ? 89 : 87) : (isPistol ? kPistols : kRifles)[GetMood(facts)];
    return {Number(away + (draws ? 1 : 0))};
}

enum ItemMotion : Number {
    kUseRam = 102,
    kLiftSensor,
    kLowerSensor,
    kLiftPDA,
    kLowerPDA,
    kThrow, // +1: leaning, +2: leaning and crouched
    kPlaceOnFloor = 110,
    kPlaceOnWall,
    kSetOffCharge,
    kThrowUntrained = 203, // +1 and +2 as for kThrow
};

Number ChooseThrow(const MotionFacts& facts, bool isCrouched)
{
    const int leaning = isCrouched ? 2 : 1;
    return Number((IsTrained(facts) ? kThrow : kThrowUntrained) + (facts.IsLeaning() ? leaning : 0));
}

Number ChooseItemUse(const MotionFacts& facts, bool isCrouched)
{
    constexpr float kAtFeet = 0.8f;
    if (!facts.mItem) {
        return ChooseThrow(facts, isCrouched);
    }
    if (facts.mHasPlacedCharge) {
        return kSetOffCharge;
    }
    switch (*facts.mItem) {
    case ItemClass::Sensor:
        return facts.mIsItemInUse ? kLiftSensor : kLowerSensor;
    case ItemClass::PDA:
        return facts.mIsItemInUse ? kLiftPDA : kLowerPDA;
    case ItemClass::Ram:
        return kUseRam;
    case ItemClass::BreachingCharge:
    case ItemClass::LockFuser:
        return kPlaceOnWall;
    case ItemClass::LaserTripmine:
        return facts.mAimPitch > kAtFeet ? kPlaceOnFloor : kPlaceOnWall;
    case ItemClass::NightVision:
        return 0;
    default:
        return kPlaceOnFloor;
    }
}

Handlers ChooseManipulation(const MotionFacts& facts, bool isCrouched)
{
    switch (facts.mTarget) {
    case Target::Switch:
        return {28, 29, 30};
    case Target::Charge:
        return {22, 23, 24};
    case Target::Computer:
        return {31, 32, 33};
    case Target::Person:
        return {25, 26, 27};
    case Target::Thing:
        return {0, Number(isCrouched ? 35 : 34)};
    default:
        return {0, 0, Number(IsCivilian(facts) ? 306 : IsTrained(facts) ? 21 : 261)};
    }
}

Number ChooseGesture(const MotionFacts& facts, bool isCrouched)
{
    constexpr float kMostOften = 0.6f;
    const Number other = BFRandom::GetShared().GetFloatInRange(0, 1) > kMostOften ? 1 : 0; // offset in a pair
    const bool isSoldier = IsSoldier(facts);
    const Mood mood = GetMood(facts);
    if (IsCivilian(facts)) {
        return facts.mGesture != Gesture::kFidget ? Number(0)
               : isCrouched                       ? Number(282 + other)
                                                  : Number(mood == kRelaxed ? 280 : 281);
    }
    if (HasHandsUp(facts)) {
        return 0; // a flinch would take their hands down
    }
    switch (facts.mGesture) {
    case Gesture::kFlinch:
        return Number((isSoldier ? (isCrouched ? 51 : 49) : (isCrouched ? 156 : 154)) + other);
    case Gesture::kSignal:
        return isSoldier ? 36 : 153;
    case Gesture::kFidget:
        return isSoldier    ? Number((isCrouched ? 47 : 45) + other)
               : isCrouched ? Number(facts.mAlertness == Alertness::kUnderFire ? 152 : 151)
                            : Number(148 + mood);
    case Gesture::kPeekLeft:
    case Gesture::kPeekRight:
        return isSoldier ? Number(54 + facts.mGesture - Gesture::kPeekLeft) : Number(0);
    case Gesture::kBrace:
        return isSoldier ? 53 : 0;
    default:
        return facts.mGesture >= Gesture::kFirstHandSign && facts.mGesture <= Gesture::kLastHandSign
                   ? Number((isSoldier ? 37 : 158) + facts.mGesture - Gesture::kFirstHandSign)
                   : Number(0);
    }
}

} // namespace

Handlers ChooseMotionHandlers(HumanMotionSlot slot, const MotionFacts& facts)
{
    const Style& style = GetStyle(facts);
    const Mood mood = GetMood(facts);
    const bool isCrouched = facts.IsCrouched();
    const auto makePair = [](const Pair& pair) { return Handlers{pair.first, pair.second}; };
    switch (slot) {
    case HumanMotionSlot::kDamage:
        return ChooseDamage(facts, isCrouched || (HasHandsUp(facts) && !facts.IsMoving()));
    case HumanMotionSlot::kTurn:
        return ChooseTurn(facts, isCrouched);
    case HumanMotionSlot::kClimb: // ropes have handlers for only two steps
        return facts.mIsOnRope ? Handlers{0, 0, 0, 15, 0, 0, 16} : Handlers{8, 9, 10, 11, 12, 13, 14};
    case HumanMotionSlot::kUseItem:
        return {IsCivilian(facts) ? Number(0) : ChooseItemUse(facts, isCrouched)};
    case HumanMotionSlot::kFire:
        return ChooseFire(facts, isCrouched);
    case HumanMotionSlot::kHolster:
    case HumanMotionSlot::kDraw:
        return IsCivilian(facts) ? Handlers{} : ChooseSwap(facts, slot == HumanMotionSlot::kDraw);
    case HumanMotionSlot::kReload:
        return {IsCivilian(facts) ? Number(0) : ChooseReload(facts)};
    case HumanMotionSlot::kManipulate:
        return ChooseManipulation(facts, isCrouched);
    case HumanMotionSlot::kWalk:
        return facts.mKind == MotionFacts::Kind::Terrorist && facts.mAlertness == Alertness::kGivenUp &&
                       !isCrouched
                   ? Handlers{242, style.walks[mood].second}
                   : makePair(isCrouched ? style.crouchedWalk : style.walks[mood]);
    case HumanMotionSlot::kStrafe:
        return makePair(isCrouched ? style.crouchedStrafe : style.strafes[mood]);
    case HumanMotionSlot::kGesture:
        return {ChooseGesture(facts, isCrouched)};
    case HumanMotionSlot::kIdle:
        return ChooseIdle(facts, isCrouched);
    case HumanMotionSlot::kRaise:
        return ChooseRaise(facts);
    case HumanMotionSlot::kArms:
        return ChooseArms(facts);
    }
    return {};
}
