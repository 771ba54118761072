#include "code/shell/hud/HUDStatus.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/items/ProjectileItem.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

std::array<HUDStatus, 2> sStatus;

void ReadWeapon(const Firearm& gun, HUDStatus& status)
{
    const int capacity = gun.GetConfiguration().mReload.mClipSize;
    status.weapon = {.picture = gun.GetGun().mUI.mGunPicture,
                     .configuration = std::uint32_t(gun.GetConfigurationIndex()),
                     .fireMode = gun.GetFireMode(),
                     .rounds = gun.GetMagazine(),
                     .capacity = capacity,
                     .isCounted = capacity > 0};
}

void ReadItem(const Item& item, const SimHuman& human, HUDStatus& status)
{
    status.item.count = item.GetUsesLeft();
    if (const auto* const thrown = dynamic_cast<const ProjectileItem*>(&item)) {
        status.item.picture = thrown->GetProjectile().mUI.mGunPicture;
    } else if (const auto* const held = dynamic_cast<const HandHeldItem*>(&item)) {
        status.item.picture = held->GetFile().mUI.mGunPicture;
        if (held->GetItemClass() == ItemClass::C4 &&
            human.mHands.mBombTime > OzeGameConstants::kMinBombTimer) {
            status.item.fuse = human.mHands.mBombTime;
        }
    }
}

void ReadBreath(const HumanView& view, HUDStatus& status)
{
    const float now = BFClockMgr::Get()->GetTime();
    const float time = view.mHoldsBreath ? now - view.mBreathTime : view.mBreathTime - now;
    status.breath = {view.mHoldsBreath, time >= 0 && view.mBreathTime > 0
                                            ? std::min(time / OzeGameConstants::kHoldBreathTime, 1.0f)
                                            : -1};
}

HUDStatus ReadStatus(SimHuman& human)
{
    HUDStatus status;
    status.human = &human;
    status.health = human.GetHealthState();
    status.stance = human.GetStance();
    status.gas = human.mHarm.mGas;
    status.isReloading = human.IsDoing(HumanMotionSlot::kReload);
    status.isScoped = human.IsActiveAndFlagged() && !status.isReloading;
    status.isOnLadder = human.mState.mControls.IsClimbing();
    status.facing = {human.mState.mLife.mFacing.x, human.mState.mLife.mFacing.y};
    status.spread = human.mAccuracy.GetSpreadFraction();
    status.hasNightVision = human.mVision.mMode == HumanVision::kNight;
    status.isPlayerLed = !human.IsFacingLocked();
    status.vision = {human.GetVisionCharge(), human.IsSpecialVisionUnavailable()};
    ReadBreath(human.mView, status);
    if (const float length = human.mUse.mObject != -1 ? human.GetUseTime() : 0; length > 0) {
        const float since = BFClockMgr::Get()->GetTime() - human.mUse.mStartTime;
        status.useDone = std::clamp(since / length, 0.0f, 1.0f);
    }
    if (const Inventory* const inventory = human.IsDead() ? nullptr : human.GetInventory()) {
        if (const Firearm* const gun = inventory->GetSelectedWeapon()) {
            ReadWeapon(*gun, status);
            const bool isAiming = human.mView.mIsZoomed && !status.isReloading;
            const auto sight = AttachmentSlot(gun->GetConfigurationIndex());
            status.looksThroughRedDot = isAiming && sight == AttachmentSlot::RedDot;
            status.looksThroughRifleScope = isAiming && sight == AttachmentSlot::Scope;
        }
        if (const Item* const item = inventory->GetCurrentItem()) {
            ReadItem(*item, human, status);
        }
    }
    return status;
}

void ReadCrosshair(const SimSeenPeople::Crosshair& crosshair, HUDStatus& status)
{
    const SimHuman* const ahead = SimQueries::GetSimHumanFromID(crosshair.human);
    if (!ahead || ahead->IsDead()) {
        return;
    }
    if (crosshair.isFriend) {
        status.friendAhead = ahead->GetDisplayName();
    } else {
        status.aimsAtEnemy = true;
    }
}

} // namespace

const HUDStatus& HUDStatus::Get(std::size_t view)
{
    return sStatus.at(view);
}

void HUDStatus::Set(const HUDStatus& status, std::size_t view)
{
    sStatus.at(view) = status;
}

void HUDStatus::Refresh()
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    for (std::uint8_t view = 0; simulation && view < sStatus.size(); ++view) {
        const std::int32_t id = OzeStateMgr::Get()->GetLocalPlayerObjectID(view);
        auto* const human = dynamic_cast<SimHuman*>(id == -1 ? nullptr : simulation->GetSimObjectFromID(id));
        HUDStatus status = human ? ReadStatus(*human) : HUDStatus();
        if (status.health != 0) { // the dead don't aim
            ReadCrosshair(simulation->GetCrosshair(view), status);
        }
        if (const SimCamera* const camera = simulation->GetCamera(view)) {
            status.looksThroughRedDot &= !camera->IsWeaponComingUp();
            status.watched = camera->GetHuman();
            status.context = camera->GetViewMode();
            status.respawnDelay = std::max(camera->GetRespawnDelay(), 0.0f);
        }
        Set(status, view);
    }
}
