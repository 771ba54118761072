#include "code/effects/WeaponEffects.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/view/BFSurface.h"
#include "common/code/simcore/BFSimRoom.h"

namespace {

BFRef<BFModelNode> GetFlashModel()
{
    const BFRef<BFModelNode> model =
        BFModelManager::Get().GetSharedModel("muzzle_flash.qob", BFPerformanceType::Effect);
    if (model) {
        model->SetShared(true);
        model->SetSortedDraw(true, true);
    }
    return model;
}

// The view of the person's weapon, if a local player sees through their eyes; otherwise null.
FPWMotionControlMixer* FindView(const SimHuman& human)
{
    for (const std::size_t player : {0, 1}) {
        SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
        if (camera && camera->GetHuman() == &human) {
            return camera->GetMode() == SimCamera::kEyes && camera->IsFirstPersonView()
                       ? &camera->GetWeaponView()
                       : nullptr;
        }
    }
    return nullptr;
}

// Whether a player on this machine is near enough to see a spent case at this point.
bool IsNearPlayer(const BFVector3& point)
{
    constexpr float kFar = 30;
    return std::ranges::any_of(std::array{0, 1}, [&point](std::size_t player) {
        const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
        return camera && BFVector3::Distance(camera->GetPosition(), point) < kFar;
    });
}

BFVector3 GetPoint(const Firearm& gun, Firearm::Point point) // relative to the node that holds the gun
{
    const BFHelperPoint* const found = gun.GetPoint(point);
    return found ? found->position : BFVector3();
}

} // namespace

void WeaponEffects::RegisterWeaponHandlers()
{
    static constexpr BFHandlerRow<WeaponEffects> kRows[] = {
        {kMsgShotNotice, &WeaponEffects::HandleShotNotice},
    };
    RegisterHandlers(*this, kRows);
}

void WeaponEffects::StartGunFlash(const SimHuman& human, const Firearm& gun)
{
    constexpr float kShortest = 0.01f, kLongest = 0.12f;
    constexpr std::array kShots = {1, 3, 255}; // single, burst, automatic
    const float size = gun.GetConfiguration().mRender.mMuzzleFlashScale;
    BFXformObject* const held = human.mHands.mWeaponNode.Get();
    if (!(size > 0) || !held || !held->IsGroup() || gun.IsSuppressed() || ServesOnly()) {
        return;
    }
    const float period = gun.GetMode().mRoundsPerMinute == 0
                             ? OzeGameConstants::kFlashTime
                             : std::clamp(gun.GetShotInterval(), kShortest, kLongest);
    const int shots = kShots[std::min<std::size_t>(gun.GetFireMode(), kShots.size() - 1)];
    BFMuzzleFlash::Burst burst = {
        .size = size, .period = period, .count = shots, .position = GetPoint(gun, Firearm::kMuzzle)};
    StartWeaponMuzzleFlash(*held->AsGroup(), burst);
    FPWMotionControlMixer* const view = FindView(human);
    if (view && view->GetPointInView("muzzleflashpoint_attachment", burst.position)) {
        OwnFlash& own = mOwnFlashes[GetPlayerOfSlot(human.GetControllerSlot())];
        if (!own.flash) {
            own.flash = std::make_unique<BFMuzzleFlash>(GetFlashModel().Get());
        }
        own.view = view;
        burst.turn = BFQuaternion().SetFromAxisAngle({0, 0, 1}, -kBFPi / 2); // guns in the view aim along -y
        own.flash->Start(view->GetNode(), burst);
    }
}

void WeaponEffects::StopGunFlash(const SimHuman& human)
{
    if (human.mHands.mWeaponNode) {
        StopWeaponMuzzleFlash(*human.mHands.mWeaponNode, false);
    }
    const OwnFlash& own = mOwnFlashes[GetPlayerOfSlot(human.GetControllerSlot())];
    if (own.flash && own.view == FindView(human)) {
        own.flash->Finish();
    }
}

BFMuzzleFlash& WeaponEffects::GetFreeFlash()
{
    const auto free = std::ranges::find_if(mFlashes, [](const auto& flash) { return !flash->IsBusy(); });
    return free != mFlashes.end()
               ? **free
               : *mFlashes.emplace_back(std::make_unique<BFMuzzleFlash>(GetFlashModel().Get()));
}

void WeaponEffects::StartWeaponMuzzleFlash(BFGroupNode& gun, const BFMuzzleFlash::Burst& burst)
{
    StopWeaponMuzzleFlash(gun, true);
    GetFreeFlash().Start(gun, burst);
}

void WeaponEffects::StopWeaponMuzzleFlash(const BFXformObject& gun, bool atOnce)
{
    for (const std::unique_ptr<BFMuzzleFlash>& flash : mFlashes) {
        if (flash->IsOn(gun)) {
            atOnce ? flash->End() : flash->Finish();
        }
    }
}

void WeaponEffects::HandleShotNotice(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (!message.Read(id, slot) || ServesOnly() || state.GetOptions()->mVideo.mParticleDetail == 0) {
        return;
    }
    const SimHuman* const human = SimQueries::GetSimHumanFromID(id);
    const Firearm* const gun = human ? human->mInventory.GetWeapon(slot) : nullptr; // null for a throw
    if (!gun || gun->IsLauncher() || !human->GetRoom() ||
        (human->IsPlayerOfThisMachine() && !state.GetOptions()->mGame.mEnableFirstPersonWeapon)) {
        return;
    }
    const BFVector3 right = OzeGameConstants::kUp.Cross(-human->GetMuzzleDirection()).GetNormalized();
    BFVector3 position;
    FPWMotionControlMixer* const view = FindView(*human);
    if (view && view->GetPointInView("brassejectionpoint_attachment", position)) {
        EjectBrass(*human, view->GetNode().GetWorld().TransformPoint(position), right);
    } else if (!view && human->mHands.mWeaponNode) {
        position =
            human->mHands.mWeaponNode->GetWorld().TransformPoint(GetPoint(*gun, Firearm::kBrassEjection));
        if (IsNearPlayer(position) && OzeDisplayMgr::Get()->MayBeSeen({position, 0.1f})) {
            EjectBrass(*human, position, right);
        }
    }
}

void WeaponEffects::EjectBrass(const SimHuman& human, const BFVector3& position, const BFVector3& direction)
{
    constexpr float kSpeed = 1.5f, kLowest = kBFPi / 18, kHighest = kBFPi / 4, kTurn = kBFPi / 3;
    const auto free = std::ranges::find_if(mCases, [](const BrassCase& brass) { return !brass.IsActive(); });
    if (free == mCases.end()) {
        return;
    }
    BFRandom& random = BFRandom::GetShared();
    const float rise = random.GetFloatInRange(kLowest, kHighest);
    const BFQuaternion turn =
        BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, random.GetFloatInRange(-kTurn, 0));
    free->Start(
        {position, kSpeed * (direction + rise * OzeGameConstants::kUp) + human.GetVelocity(),
         turn * BFQuaternion().SetFromTwoVectors(OzeGameConstants::kForward, human.GetMuzzleDirection()),
         human.GetRoom()->mRoom});
}

void WeaponEffects::UpdateWeaponEffects(float seconds)
{
    for (BrassCase& brass : mCases) {
        brass.Update(seconds);
    }
    for (const std::unique_ptr<BFMuzzleFlash>& flash : mFlashes) {
        flash->Update(seconds);
    }
    for (const OwnFlash& own : mOwnFlashes) {
        if (!own.flash || !own.flash->IsBusy()) {
            continue;
        }
        if (BFVector3 position; own.view->GetPointInView("muzzleflashpoint_attachment", position)) {
            own.flash->SetPosition(position);
        }
        own.flash->Update(seconds);
    }
}

void WeaponEffects::FitFlashesToScreen(const BFCamera& camera)
{
    for (const std::unique_ptr<BFMuzzleFlash>& flash : mFlashes) {
        flash->FitToScreen(camera);
    }
}

void WeaponEffects::ClearWeaponEffects()
{
    for (BrassCase& brass : mCases) {
        brass.Release();
    }
    mFlashes.clear();
    mOwnFlashes = {};
}
