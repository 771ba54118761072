#include "code/simulation/motion/HumanMotionControllers.h"

#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <utility>

using enum HumanMotionSlot;

namespace {

enum Handler : std::size_t { kFirst, kSecond, kThird };

// A bit for each slot that can't start while another is active.
constexpr std::uint32_t Forbid(std::initializer_list<HumanMotionSlot> slots)
{
    std::uint32_t bits = 0;
    for (const HumanMotionSlot slot : slots) {
        bits |= 1u << std::size_t(slot);
    }
    return bits;
}

// The last round may have been fired while the hands were busy.
void ReloadEmptyWeapon(const SimHuman& human)
{
    if (const Firearm* const gun = human.mInventory.GetSelectedWeapon()) {
        gun->ReloadByItself(human);
    }
}

class DamageController final : public HumanMotionController {
public:
    explicit DamageController(HumanMotionControlMixer& mixer) : HumanMotionController(mixer, kDamage, 0) {}
    void Update() override
    {
        constexpr float kRaising = 10; // frames in which the hands fade to their raised place
        const MotionFacts& facts = mMixer.GetFacts();
        const bool plays = PlayOnce(kFirst);
        if (facts.mAlertness == Alertness::kGivenUp) { // a hit leaves the hands far below
            mMixer.GetManager().GetLayer(kHarmLayer).LengthenFade(kRaising);
        }
        if (!facts.mIsDead && (!plays || (mWasStunned && !facts.mIsStunned))) {
            End();
        }
        mWasStunned = facts.mIsStunned;
    }
    void Start() override { GetMixer().BreakOffTurn(); }

private:
    bool mWasStunned = false;
};

// Plays one motion, then ends.
class OnceController final : public HumanMotionController {
public:
    using HumanMotionController::HumanMotionController;
    void Update() override
    {
        if (!PlayOnce(kFirst)) {
            End();
        }
    }
};

class ClimbController final : public HumanMotionController {
public:
    explicit ClimbController(HumanMotionControlMixer& mixer)
        : HumanMotionController(mixer, kClimb, Forbid({kReload, kManipulate, kWalk, kStrafe, kIdle, kArms}))
    {
    }
    void Update() override
    {
        const std::uint32_t step = mMixer.GetFacts().mClimbStep;
        constexpr std::array<int, 11> kHandlers = {-1, 0, 0, 1, 2, 3, 4, 5, 6, -1, -1}; // by HumanClimbStep
        if (std::exchange(mStep, step) != step && (step == kClimbUp || step == kClimbDown)) {
            mMixer.ResumeMotion(mSlot, step == kClimbUp, MotionBlendRequest::kNoStop, false);
        }
        const int handler = step < kHandlers.size() ? kHandlers[step] : -1;
        if (handler < 0) {
            if (mHandler < 0) { // loaded from a saved game while hanging still
                mHandler = kSecond;
                mMixer.StartHandler(mSlot, mHandlers[kSecond]);
            }
            if (mHandler != kFirst) { // replicas may still be getting on
                mMixer.HoldMotion(mSlot);
            }
            return;
        }
        const bool isEndless = step == kClimbUp || step == kClimbDown || step == kSlideDown;
        if (std::exchange(mHandler, handler) != handler) {
            mMixer.StartHandler(mSlot, mHandlers[std::size_t(handler)]);
            if (handler == kFirst) {
                GetMixer().GlideToLadder();
            }
        } else if (const MotionState* const state = mMixer.GetPlayingState(mSlot);
                   !isEndless && (!state || state->Has(MotionState::kHeld))) {
            GetMixer().GetHuman().EndClimbStep();
        }
    }
    void Start() override
    {
        mHandler = -1;
        mStep = kHangOn;
    }
    void Stop(bool fades) override
    {
        constexpr float kLeaving = 10; // frames
        HumanMotionController::Stop(fades);
        mMixer.GetManager().GetLayer(kBodyLayer).LengthenFade(kLeaving); // the person may walk on at once
    }

private:
    int mHandler = -1;
    std::uint32_t mStep = kHangOn;
};

class UseItemController final : public HumanMotionController {
public:
    explicit UseItemController(HumanMotionControlMixer& mixer)
        : HumanMotionController(mixer, kUseItem, Forbid({kFire, kManipulate, kArms}))
    {
    }
    void Update() override
    {
        const bool isDevice = IsDevice();
        const bool isInUse = mMixer.GetFacts().mIsItemInUse;
        if (std::exchange(mWasInUse, isInUse) != isInUse && isDevice) {
            mMixer.RefreshController(mSlot); // raises or lowers it
        }
        if (!PlayOnce(kFirst)) {
            End();
            GetMixer().ShowItem(false);
            ReloadEmptyWeapon(GetMixer().GetHuman());
        }
    }
    void Start() override { mWasInUse = mMixer.GetFacts().mIsItemInUse; }

private:
    bool IsDevice() const
    {
        const auto& item = mMixer.GetFacts().mItem;
        return item == ItemClass::Sensor || item == ItemClass::PDA;
    }

    bool mWasInUse = false;
};

class DrawController final : public HumanMotionController {
public:
    explicit DrawController(HumanMotionControlMixer& mixer)
        : HumanMotionController(mixer, kDraw, Forbid({kArms}))
    {
    }
    void Update() override
    {
        if (!PlayOnce(kFirst)) {
            GetMixer().ShowWeapon(true);
            End();
            ReloadEmptyWeapon(GetMixer().GetHuman());
        }
    }
};

class ReloadController final : public HumanMotionController {
public:
    explicit ReloadController(HumanMotionControlMixer& mixer)
        : HumanMotionController(mixer, kReload, Forbid({kArms}))
    {
    }
    void Update() override
    {
        if (mMixer.GetFacts().mWeapon == WeaponClass::None) { // this person has given up and put the gun away
            End();
        } else if (!PlayOnce(kFirst)) {
            End();
            GetMixer().GetHuman().FinishReload();
        }
    }
};

// Walks forward and back, or strafes right and left.
class WalkController final : public HumanMotionController {
public:
    WalkController(HumanMotionControlMixer& mixer, HumanMotionSlot slot)
        : HumanMotionController(mixer, slot, Forbid({kIdle})),
          mFirstKey(slot == kWalk ? kKeyForward : kKeyRight)
    {
    }
    void Update() override
    {
        mHandlers = GetMixer().AssignMotionStates(mSlot);
        PlayOn(mMixer.GetFacts().Has(mFirstKey) ? kFirst : kSecond);
    }

private:
    int mFirstKey;
};

class GestureController final : public HumanMotionController {
public:
    explicit GestureController(HumanMotionControlMixer& mixer) : HumanMotionController(mixer, kGesture, 0) {}
    void Start() override
    {
        const std::uint32_t gesture = mMixer.GetFacts().mGesture;
        const bool isOfBody =
            gesture == Gesture::kFidget || gesture == Gesture::kPeekLeft || gesture == Gesture::kPeekRight;
        mForbidden = gesture == Gesture::kBrace ? Forbid({kIdle, kArms})
                     : isOfBody                 ? Forbid({kIdle})
                                                : Forbid({kArms});
    }
    void Update() override
    {
        if (!PlayOnce(kFirst)) {
            End();
            GetMixer().GetHuman().Tell(kMsgSetGesture, Gesture::kNone);
        }
    }
};

class IdleController final : public HumanMotionController {
public:
    explicit IdleController(HumanMotionControlMixer& mixer) : HumanMotionController(mixer, kIdle, 0) {}
    void Update() override
    {
        const MotionFacts& facts = mMixer.GetFacts();
        mHandlers = GetMixer().AssignMotionStates(mSlot);
        PlayOn(facts.mTurnsLeft ? kSecond : facts.mTurnsRight ? kThird : kFirst);
    }
};

class ArmsController final : public HumanMotionController {
public:
    explicit ArmsController(HumanMotionControlMixer& mixer) : HumanMotionController(mixer, kArms, 0) {}
    void Update() override
    {
        mHandlers = GetMixer().AssignMotionStates(mSlot);
        if (mHandlers[kFirst] != 0) {
            PlayOn(kFirst);
        } else {
            mMixer.StopMotion(mSlot, true, false);
        }
    }
};

} // namespace

HumanMotionController::HumanMotionController(HumanMotionControlMixer& mixer, HumanMotionSlot slot,
                                             std::uint32_t forbidden)
    : MotionController(mixer, std::size_t(slot), forbidden)
{
}

HumanMotionControlMixer& HumanMotionController::GetMixer() const
{
    return static_cast<HumanMotionControlMixer&>(mMixer);
}

FireMotionController::FireMotionController(HumanMotionControlMixer& mixer)
    : HumanMotionController(mixer, kFire, Forbid({kArms}))
{
}

void FireMotionController::PullTrigger()
{
    mIsReleased = false;
    mTime = 0;
    if (mIsOut) { // a single shot's motion is held at its end
        mMixer.ResumeMotion(mSlot, true, MotionBlendRequest::kNoStop, false);
    }
}

void FireMotionController::Start()
{
    mIsOut = false;
    PullTrigger();
}

void FireMotionController::Update()
{
    constexpr float kRest = 0.75f; // seconds until the weapon comes down
    if (std::exchange(mIsLoaded, false) && mMixer.GetHandler(mSlot)) {
        const auto fires = std::ranges::find(mHandlers, mMixer.GetHandler(mSlot)->number);
        mIsOut = fires == mHandlers.begin() + kSecond;
        if (fires == mHandlers.end()) { // fired round a corner that the person has since left
            mMixer.StopMotion(mSlot, true, true);
            End();
            return;
        }
    }
    if (mIsReleased) {
        mTime += BFClockMgr::Get()->GetFrameTime();
    }
    if (mTime >= kRest) {
        End();
        return;
    }
    if (!mIsOut && mHandlers[kFirst] != 0) {
        const MotionState* const state = PlayOnce(kFirst) ? mMixer.GetPlayingState(mSlot) : nullptr;
        if (state && !state->Has(MotionState::kHeld)) {
            return;
        }
    }
    mIsOut = true;
    PlayOn(kSecond);
}

void FireMotionController::Stop(bool fades)
{
    if (std::exchange(mIsOut, false) && mHandlers[kThird] != 0) {
        mMixer.StartHandler(mSlot, mHandlers[kThird]); // the weapon goes back behind the cover
        return;
    }
    HumanMotionController::Stop(fades);
}

void FireMotionController::ReadState(std::istream& in)
{
    HumanMotionController::ReadState(in);
    mIsLoaded = true;
    mIsReleased = true; // the trigger isn't held after a load
}

HolsterMotionController::HolsterMotionController(HumanMotionControlMixer& mixer)
    : HumanMotionController(mixer, kHolster, Forbid({kArms}))
{
}

void HolsterMotionController::Update()
{
    const MotionState* const state = PlayOnce(kFirst) ? mMixer.GetPlayingState(mSlot) : nullptr;
    if ((state && !state->Has(MotionState::kHeld)) || mIsDone) {
        return;
    }
    if (mNext != Next::OtherWeapon) {
        const bool works = mNext == Next::Work;
        End();
        if (!works || !GetMixer().Begin(kManipulate)) {
            GetMixer().DrawWeapon();
        }
        return;
    }
    mIsDone = true; // the message makes every machine draw the other weapon
    if (SimHuman& human = GetMixer().GetHuman(); human.IsLocallyOwned()) {
        human.Request(kMsgItemFinished);
    }
}

void HolsterMotionController::Stop(bool fades)
{
    mNext = Next::OtherWeapon; // the default for the next time
    HumanMotionController::Stop(fades);
}

ManipulateMotionController::ManipulateMotionController(HumanMotionControlMixer& mixer)
    : HumanMotionController(mixer, kManipulate, Forbid({kIdle, kArms}))
{
}

void ManipulateMotionController::Start()
{
    mPhase = kBegins;
    mIsLoaded = false;
    // Doors are pushed with an arm alone, so the legs need another motion.
    const bool isDoor = mHandlers[kBegins] == 0 && mHandlers[kGoesOn] == 0;
    mForbidden = isDoor ? Forbid({kArms}) : Forbid({kIdle, kArms});
}

void ManipulateMotionController::GoTo(Phase phase)
{
    mPhase = phase;
    if (const std::uint16_t handler = mHandlers[std::size_t(phase)]; handler != 0) {
        mMixer.StartHandler(mSlot, handler);
    }
}

void ManipulateMotionController::BreakOff()
{
    if (mPhase == kGoesOn) {
        GoTo(kEnds); // the current motion loops
    } else {
        mPhase = kEnds;
    }
}

void ManipulateMotionController::ReadState(std::istream& in)
{
    HumanMotionController::ReadState(in);
    mIsLoaded = true; // the object in use may be loaded later
}

// Deduces the phase from the motion of the saved game.
void ManipulateMotionController::FindPhase()
{
    mHandlers = GetMixer().AssignMotionStates(mSlot);
    const MotionState* const state = mMixer.GetPlayingState(mSlot);
    mPhase = state && state->Has(MotionState::kLoops)   ? kGoesOn
             : GetMixer().GetHuman().mUse.mObject == -1 ? kEnds
                                                        : kBegins;
    mMixer.StartHandler(mSlot, mHandlers[std::size_t(mPhase)]); // already playing; restores what it blocks
}

void ManipulateMotionController::Update()
{
    if (std::exchange(mIsLoaded, false)) {
        FindPhase();
    }
    SimHuman& human = GetMixer().GetHuman();
    const bool plays = PlayOnce(std::size_t(mPhase));
    switch (mPhase) {
    case kBegins:
        if (!plays) {
            GoTo(mHandlers[kGoesOn] != 0 ? kGoesOn : kEnds);
        }
        return;
    case kGoesOn:
        if (!plays || human.mUse.mObject == -1 || human.IsUseFinished()) {
            GoTo(kEnds);
        }
        return;
    case kEnds:
        if (!plays) {
            End();
            if (mHandlers[kGoesOn] != 0) { // the work took both hands, so the weapon was put away
                GetMixer().DrawWeapon();
            }
        }
        return;
    }
}

RaiseMotionController::RaiseMotionController(HumanMotionControlMixer& mixer)
    : HumanMotionController(mixer, kRaise, Forbid({kArms}))
{
}

void RaiseMotionController::Update()
{
    if (PlayOnce(mMixer.GetFacts().mIsWeaponRaised ? kSecond : kFirst)) {
        return;
    }
    GetMixer().SetWeaponRaised(!mMixer.GetFacts().mIsWeaponRaised);
    End();
}

std::unique_ptr<MotionController> MakeHumanMotionController(HumanMotionControlMixer& mixer,
                                                            HumanMotionSlot slot)
{
    switch (slot) {
    case kDamage:
        return std::make_unique<DamageController>(mixer);
    case kTurn:
        return std::make_unique<OnceController>(mixer, kTurn, Forbid({kWalk, kStrafe, kIdle}));
    case kClimb:
        return std::make_unique<ClimbController>(mixer);
    case kUseItem:
        return std::make_unique<UseItemController>(mixer);
    case kFire:
        return std::make_unique<FireMotionController>(mixer);
    case kHolster:
        return std::make_unique<HolsterMotionController>(mixer);
    case kDraw:
        return std::make_unique<DrawController>(mixer);
    case kReload:
        return std::make_unique<ReloadController>(mixer);
    case kManipulate:
        return std::make_unique<ManipulateMotionController>(mixer);
    case kWalk:
    case kStrafe:
        return std::make_unique<WalkController>(mixer, slot);
    case kGesture:
        return std::make_unique<GestureController>(mixer);
    case kIdle:
        return std::make_unique<IdleController>(mixer);
    case kRaise:
        return std::make_unique<RaiseMotionController>(mixer);
    case kArms:
        return std::make_unique<ArmsController>(mixer);
    }
    return nullptr;
}
