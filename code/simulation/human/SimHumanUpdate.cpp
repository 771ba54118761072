// Updates a person once per frame.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"

bool SimHuman::IsHeavyTestDue() const
{
    return (mPhase + GetObjectID()) % kHeavyTestPeriod == 0; // spreads people over the frames
}

void SimHuman::Update()
{
    const float dt = BFClockMgr::Get()->GetFrameTime();
    mPhase = (mPhase + 1) % kHeavyTestPeriod;
    HumanControls& controls = mState.mControls;
    controls.mEvents = 0;
    controls.mKeysSet = controls.mKeysCleared = 0;

    UpdateBodyPhantom();
    UpdateVoiceCues();
    if (IsPlayerOfThisMachine()) {
        UpdateVisionCharge();
        UpdateVisionSound();
        RecordView();
    }
    const bool isAwake = !IsDead() && !HasFlag(kScripted);
    if (isAwake) {
        Act(dt);
    }
    if (mMixer) {
        MeasureTurn(dt);
        mMixer->Update(dt);
        RebuildWeaponNodes();
    }
    if (isAwake) {
        Move(dt);
    }
    if (IsDead()) { // possibly killed in this update
        UpdateCorpse(dt);
    }
}

// Updates harm, aim and hands, which may kill the person.
void SimHuman::Act(float dt)
{
    UpdateHarm(dt);
    if (IsActiveAndFlagged() && IsLocallyOwned() && !IsDoing(HumanMotionSlot::kReload) &&
        !mState.mControls.mIsStunned) {
        UpdateAimSway();
    }
    TakeNextWeapon();
    BeginNextUse();
    UpdateTrigger();
    PressKeyAfterFiring();
    UpdateSpread(dt);
    UpdateItemsInUse();
    UpdateUse(dt);
    ChooseMovementSpeed();
    UpdateTurning(dt);
}

void SimHuman::Move(float dt)
{
    if (mBody.IsInPhysicsWorld()) {
        PhysicsStep(dt);
    }
    UpdateCachedPoints();
    UpdateFieldOfView(dt);
    UpdateSenses(dt);
    CountTime(dt);
}
