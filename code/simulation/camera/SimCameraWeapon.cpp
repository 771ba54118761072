// The first-person arms and weapon in a player's view.
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

namespace {

bool LooksThroughScope(const SimHuman& human) // the weapon with its scope would fill the picture
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    return !human.IsDoing(HumanMotionSlot::kReload) &&
           (human.mView.mIsScoped || (human.mView.mIsZoomed && gun &&
                                      AttachmentSlot(gun->GetConfigurationIndex()) == AttachmentSlot::Scope));
}

} // namespace

bool SimCamera::IsWeaponComingUp() const
{
    return IsFirstPersonView() && !mWeaponView->HasNoArms() && !mWeaponView->IsAtEye();
}

void SimCamera::ShowWeaponView()
{
    const bool isInFirstPerson = mMode == kEyes && !mTransition.mIsRunning && IsFirstPersonView();
    SimHuman* const human = isInFirstPerson ? GetHuman() : nullptr;
    if (human) {
        mWeaponView->Follow(*human);
        mWeaponView->Update(BFClockMgr::Get()->GetFrameTime());
        mWeaponView->PlaceBefore(mView.mPosition, mView.mLookDirection);
    } else {
        mWeaponView->LookAway();
    }
    mWeaponView->SetShown(human && !human->IsDead() && !LooksThroughScope(*human) &&
                          !human->mState.mControls.IsClimbing() &&
                          OzeDisplayMgr::Get()->ShowsFirstPersonModel());
}
