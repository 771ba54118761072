// The arms and the weapon before a player's eyes.
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"

void SimCamera::ShowWeaponView()
{
    const bool isInFirstPerson = mMode == kEyes && !mTransition.mIsRunning && IsFirstPersonView();
    SimHuman* const human = isInFirstPerson ? GetHuman() : nullptr;
    if (human) {
        mWeaponView->Follow(*human);
        mWeaponView->Update(BFClockMgr::Get()->GetFrameTime());
        mWeaponView->PlaceBefore(mView.mPosition, mView.mLookDirection);
    }
    mWeaponView->SetShown(human && !human->IsDead() && !human->mView.mIsScoped &&
                          !human->mState.mControls.IsClimbing());
}
