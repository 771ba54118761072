#include "code/simulation/motion/FPWMotionControlMixer.h"

#include "code/data/ActorData.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/motion/FPWMotionControllers.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStyle.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <algorithm>

using enum ViewMotionSlot;

namespace {

constexpr float kScale = 1;

SimHuman* FindHuman(std::int32_t id)
{
    return BFGameObjectMgr::Find<SimHuman>(id);
}

} // namespace

FPWMotionControlMixer::FPWMotionControlMixer(std::size_t view)
    : MotionControlMixer(OzeUIDataMgr::kFPRowCount, kScale, OzeUIDataMgr::kFPRowCount, kViewMotionSlotCount),
      mView(view), mNode(CreateSceneNode())
{
    for (std::size_t slot = 0; slot < kViewMotionSlotCount; ++slot) {
        SetController(MakeViewMotionController(*this, ViewMotionSlot(slot)), slot);
    }
    mLight.ShineOn(*mNode);
}

FPWMotionControlMixer::~FPWMotionControlMixer()
{
    SetShown(false);
}

const char* FPWMotionControlMixer::GetControllerName(std::size_t slot) const
{
    static constexpr const char* kUnknown = "Unknown FPW Controller";
    static constexpr const char* kNames[] = {kUnknown,
                                             kUnknown,
                                             "FPW Holster Controller",
                                             "FPW Draw Controller",
                                             "FPW Reload Controller",
                                             "FPW Lower Weaponn Controller",
                                             "FPW Raise Hammer Controller",
                                             "FPW Use Hammer Controller",
                                             "FPW Lower Hammer Controller",
                                             kUnknown,
                                             "FPW Raise Weapon Controller",
                                             "FPW Auto Fire Controller",
                                             "FPW Burst Fire Controller",
                                             "FPW Fire Controller",
                                             "FPW Moving Controller",
                                             "FPW Idle Controller"};
    return slot < std::size(kNames) ? kNames[slot] : kUnknown;
}

MotionController::Handlers FPWMotionControlMixer::AssignMotionStates(std::size_t slot) const
{
    return ChooseMotionHandlers(ViewMotionSlot(slot), mFacts);
}

void FPWMotionControlMixer::Follow(const SimHuman& human)
{
    if (std::exchange(mHuman, human.GetObjectID()) == human.GetObjectID()) {
        return;
    }
    mWeapon = {};
    OzeUIDataMgr* const data = OzeUIDataMgr::Get();
    const ActorData* const actor = human.mRole.mActor.Get();
    mArms = data && actor ? data->LoadFPArms(actor->mBodyFPModel, &actor->mTextures) : -1;
    ShowHands();
}

// Shows the models of both arms and of the item in hand.
void FPWMotionControlMixer::ShowHands()
{
    OzeUIDataMgr* const data = OzeUIDataMgr::Get();
    const SimHuman* const human = FindHuman(mHuman);
    const Firearm* const weapon = human ? human->mInventory.GetSelectedWeapon() : nullptr;
    mNode->ReleaseAllChildren();
    mRam = {};
    mItem = -1;
    if (data && weapon && mArms >= 0) {
        const ItemConstants::RenderData& render = weapon->GetConfiguration().mRender;
        mItem = data->CreateFPItem({.file = render.mFPModelFile,
                                    .motionSet = render.mFPMotionSetDir,
                                    .hasOneLevel = !weapon->GetGun().mIsPrimary});
    }
    StopAll();
    if (mItem < 0) {
        for (std::size_t row = 0; row < OzeUIDataMgr::kFPRowCount; ++row) {
            mManager.ShowCharacter(row, {});
        }
        return;
    }
    const auto& arms = data->GetFPArms(mView, std::size_t(mArms));
    const auto& item = data->GetFPItem(mView, std::size_t(mItem));
    const std::array models = {arms.right, arms.left, item.levels.front()};
    for (std::size_t row = 0; row < models.size(); ++row) {
        mManager.SetMotionTable(&item.motions->motions[row], row);
        mManager.ShowCharacter(row, models[row]);
        mNode->AddChild(BFRef<BFXformObject>(models[row].Get()));
    }
}

// Mods may provide a separate model for aiming through the sight.
void FPWMotionControlMixer::ChooseItemModel()
{
    const auto& levels = OzeUIDataMgr::Get()->GetFPItem(mView, std::size_t(mItem)).levels;
    const BFRef<BFSkinnedModel>& model = IsAtEye() ? levels.back() : levels.front();
    BFSkinnedModel& shown = *mManager.GetCharacter(OzeUIDataMgr::kItem, 0);
    if (&shown != model.Get()) {
        mNode->RemoveChild(shown);
        mNode->AddChild(BFRef<BFXformObject>(model.Get()));
        mManager.ShowCharacter(OzeUIDataMgr::kItem, model);
    }
}

// The left arm plays the ram's own motions until the weapon is raised again.
void FPWMotionControlMixer::TakeRam()
{
    const SimHuman* const human = FindHuman(mHuman);
    const auto* const ram = dynamic_cast<const HandHeldItem*>(human->mInventory.GetCurrentItem());
    OzeUIDataMgr& data = *OzeUIDataMgr::Get();
    const int number = data.CreateFPItem({.file = ram->GetFile().mModelFile, .isCharacter = false});
    const OzeUIDataMgr::FPItem& item = data.GetFPItem(mView, std::size_t(number));
    mManager.SetMotionTable(&item.motions->motions[OzeUIDataMgr::kLeftArm], OzeUIDataMgr::kLeftArm);
    if (item.model) {
        mRam = CreateSceneNode();
        mRam->AddChild(BFRef<BFXformObject>(item.model.Get()));
        mNode->AddChild(BFRef<BFXformObject>(mRam.Get()));
    }
}

void FPWMotionControlMixer::PlaceRam()
{
    if (const auto palm = mManager.FindAttachmentPoint("lefthandpalm_attachment", OzeUIDataMgr::kLeftArm)) {
        const BonePlace place = mManager.GetAttachmentPlace(*palm, OzeUIDataMgr::kLeftArm);
        mRam->SetPosition(place.translation);
        mRam->SetOrientation(place.rotation);
    }
}

void FPWMotionControlMixer::PutRamAway()
{
    ShowHands();
    StartController(kRaise, true);
}

void FPWMotionControlMixer::ReadFacts()
{
    if (const SimHuman* const human = FindHuman(mHuman)) {
        mFacts = ReadMotionFacts(*human);
    }
    mFacts.mIsAiming = mIsAimed;
}

void FPWMotionControlMixer::Update(float seconds)
{
    const SimHuman* const human = FindHuman(mHuman);
    if (!human || human->IsDead()) {
        return;
    }
    Item* const weapon = human->mInventory.GetSelectedItem();
    const bool isNew = mWeapon.Get() != weapon;
    if (!std::exchange(mIsWatched, true) || isNew) {
        mWeapon = weapon;
        mIsAimed = human->mView.mIsZoomed || human->mView.mIsScoped;
        ShowHands();
        ReadFacts();
        // The person may be in the middle of an action, after a load or when this view has only just begun.
        const auto getPlaying = [human](HumanMotionSlot slot) {
            return human->IsDoing(slot) ? human->mMixer->GetPlayingState(std::size_t(slot)) : nullptr;
        };
        const MotionState* const reload = getPlaying(HumanMotionSlot::kReload);
        const MotionState* const ram =
            mFacts.mItem == ItemClass::Ram ? getPlaying(HumanMotionSlot::kUseItem) : nullptr;
        StartController(reload ? kReload : ram ? kLower : isNew ? kDraw : kIdle, true);
        if (const MotionState* const playing = reload ? reload : ram; playing && !HasNoArms()) {
            constexpr float kStep = 2; // frames
            for (float frame = 0; frame < playing->frame; frame += kStep) {
                UpdateControllers();
                mManager.Update(kStep / MotionManager::kFrameRate, true, nullptr);
            }
        }
    }
    ReadFacts();
    if (HasNoArms()) {
        return;
    }
    if (FindForbidding(std::size_t(kIdle)) == kAllowed) {
        MoveOrRest();
    }
    UpdateControllers();
    ChooseItemModel();
    mManager.Update(seconds, true, nullptr);
    mManager.EvaluatePose();
    mManager.ApplyBoneOverrides();
    mManager.UpdateModelBounds();
    if (mRam) {
        PlaceRam();
    }
    if (const BFSimRoom* const room = human->GetRoom(); room && room->mRoom) {
        mLight.Update(*room->mRoom, human->GetViewPoint(),
                      [human](const BFVector3&) { return human->mSenses.mIsSunlit; });
    }
}

void FPWMotionControlMixer::MoveOrRest()
{
    const bool isMoving = mFacts.IsMoving() && !mFacts.IsLeaning();
    const ViewMotionSlot slot = isMoving ? kMove : kIdle, other = isMoving ? kIdle : kMove;
    if (!IsControllerActive(std::size_t(slot))) {
        SetControllerActive(std::size_t(other), false);
        SetControllerActive(std::size_t(slot), true);
    }
}

void FPWMotionControlMixer::FireOrRest()
{
    const SimHuman* const human = FindHuman(mHuman);
    const Item* const weapon = human ? human->mInventory.GetSelectedItem() : nullptr;
    if (mFacts.mIsAutomatic && weapon && weapon->IsInUse()) {
        StartFire(true, true);
    } else {
        MoveOrRest();
    }
}

void FPWMotionControlMixer::StartController(ViewMotionSlot slot, bool on, bool fades)
{
    const auto number = std::size_t(slot);
    if (SetControllerActive(number, on, fades) != kAllowed || !on) {
        return;
    }
    const bool takesAll =
        slot == kToSight || slot == kFromSight || slot == kHolster; // these move the whole weapon
    for (std::size_t other = 0; other < kViewMotionSlotCount; ++other) {
        if (other != number && (takesAll || GetController(number).Forbids(other))) {
            SetControllerActive(other, false);
        }
    }
}

bool FPWMotionControlMixer::IsBusy(std::initializer_list<ViewMotionSlot> slots) const
{
    return std::ranges::any_of(slots,
                               [this](ViewMotionSlot slot) { return IsControllerActive(std::size_t(slot)); });
}

bool FPWMotionControlMixer::IsAtEye() const
{
    return mIsAimed && !IsBusy({kToSight, kDraw, kReload});
}

void FPWMotionControlMixer::StartFire(bool on, bool fades)
{
    if (on && IsBusy({kToSight, kFromSight})) {
        return;
    }
    if (!on) {
        for (const ViewMotionSlot slot : {kFireOn, kFireBurst, kFire}) {
            SetControllerActive(std::size_t(slot), false, fades);
        }
        return;
    }
    const ViewMotionSlot slot = mFacts.mIsAutomatic ? kFireOn : mFacts.mIsBurst ? kFireBurst : kFire;
    SetControllerActive(std::size_t(slot), false); // each shot restarts the recoil
    StartController(slot, true);
}

void FPWMotionControlMixer::StartItemOverlays()
{
    const bool isRam = mFacts.mItem == ItemClass::Ram;
    if (isRam) {
        TakeRam();
    }
    StartController(isRam ? kRaiseRam : kRaise, true);
}

void FPWMotionControlMixer::PlaceBefore(const BFVector3& eye, const BFVector3& look)
{
    mNode->SetPosition(eye);
    // The models look along -y.
    mNode->SetOrientation(BFCamera::LookRotation(look, OzeGameConstants::kUp) *
                          BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, kBFPi / 2));
    mNode->UpdateTransform();
}

void FPWMotionControlMixer::SetShown(bool on)
{
    OzeDisplayMgr* const display = OzeDisplayMgr::Get();
    if (!display || std::exchange(mIsShown, on) == on) {
        return;
    }
    if (on) {
        display->GetSceneRoot().AddChild(BFRef<BFXformObject>(mNode.Get()));
        display->GetSceneRoot().UpdateTransform(); // with the old bounds, it would be culled
    } else {
        display->GetSceneRoot().RemoveChild(*mNode);
    }
}

bool FPWMotionControlMixer::GetPointInView(const char* attachment, BFVector3& position) const
{
    const auto point = mManager.FindAttachmentPoint(attachment, OzeUIDataMgr::kItem);
    if (point) {
        position = mManager.GetAttachmentPlace(*point, OzeUIDataMgr::kItem).translation;
    }
    return point.has_value();
}
