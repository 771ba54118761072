// One frame of a person.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"

bool SimHuman::IsHeavyTestDue() const
{
    return mPhase == 0;
}

void SimHuman::Update()
{
    const float dt = BFClockMgr::Get()->GetFrameTime();
    mPhase = (mPhase + 1) % kHeavyTestPeriod;
    HumanControls& controls = mState.mControls;
    controls.mEvents = 0;
    controls.mKeysSet = controls.mKeysCleared = 0;

    UpdateBodyPhantom();
    if (IsDead()) {
        UpdateCorpse(dt);
        if (mMixer) {
            mMixer->Update(dt);
        }
    }
    if (HasFlag(kScripted) || IsDead()) {
        return;
    }
    UpdateHarm(dt);
    UpdateSpread(dt);
    UpdateItemsInUse();
    UpdateUse(dt);
    ChooseMovementSpeed();
    UpdateTurning(dt);
    if (mMixer) {
        mMixer->Update(dt);
    }
    if (mBody.IsInPhysicsWorld()) {
        PhysicsStep(dt);
    }
    UpdateCachedPoints();
    CountTime(dt);
}
