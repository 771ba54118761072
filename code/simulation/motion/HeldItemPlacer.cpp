#include "code/simulation/motion/HeldItemPlacer.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/ShownAttachment.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/scene/nodes/BFGroupNode.h"

#include <algorithm>

namespace {

// Event bits of motions: where the weapon is held, and which hands reach for it.
enum EventBit : std::uint32_t {
    kStockBit = 0x4,
    kTubeBit = 0x8,
    kRightHandBit = 0x10,
    kLeftHandBit = 0x20,
    kLeftReachesBit = 0x40,
    kRightReachesBit = 0x80,
    kItemInLeftHandBit = 0x100 // otherwise in the right one, for a throw
};
constexpr float kMoveTime = 0.2f;
constexpr auto kLeftHand = std::size_t(HumanBone::LeftHand), kRightHand = std::size_t(HumanBone::RightHand);

const BFHelperPoint* FindPoint(const BFRef<BFModelNode>& model, const char* name)
{
    const int index = model ? model->FindPartIndex(name) : -1;
    return index < 0 ? nullptr : &model->GetHelperPoints()[std::size_t(index)];
}

bool NeedsBothHands(const Item* item)
{
    const auto* const tool = dynamic_cast<const HandHeldItem*>(item);
    return tool && tool->GetItemClass() == ItemClass::Ram;
}

void MoveTo(BFGroupNode& node, const BonePlace& place)
{
    node.SetPosition(place.translation);
    node.SetOrientation(place.rotation);
    node.UpdateTransform();
}

} // namespace

HeldItemPlacer::HeldItemPlacer() : mWeapon{CreateSceneNode(), {}}, mItem{CreateSceneNode(), {}} {}

HeldItemPlacer::~HeldItemPlacer() = default;

void HeldItemPlacer::Reset()
{
    mShowsWeapon = true;
    mShowsItem = false;
    mMoveTime = 0;
    mHands.Reset();
}

void HeldItemPlacer::FindPoints(const MotionManager& manager)
{
    mShoulder = manager.FindAttachmentPoint("shoulderlock_attachment");
    mShoulderTop = manager.FindAttachmentPoint("shouldertoplock_attachment");
    mLeftPalm = manager.FindAttachmentPoint("lefthandeffector_attachment");
    mRightPalm = manager.FindAttachmentPoint("righthandeffector_attachment");
}

void HeldItemPlacer::Show(SimHuman& human, Held& held, const BFRef<BFModelNode>& model)
{
    if (model == held.model) {
        return;
    }
    if (held.model) {
        held.node->RemoveChild(*held.model);
    } else {
        human.mNode->AsGroup()->AddChild(BFRef<BFXformObject>(held.node.Get()));
    }
    if (model) {
        held.node->AddChild(BFRef<BFXformObject>(model.Get()));
    } else {
        human.mNode->AsGroup()->RemoveChild(*held.node);
    }
    held.model = model;
}

void HeldItemPlacer::ChooseMode(const MotionManager& manager)
{
    std::uint32_t bits = 0;
    for (const HumanMotionLayer layer :
         {kScriptLayer, kHarmLayer, kSoldierArmsLayer, kArmsLayer, kBodyLayer}) {
        bits = bits != 0 ? bits : manager.GetLayer(layer).mEventBits;
    }
    const Mode mode = (bits & kStockBit) != 0      ? kAtShoulder
                      : (bits & kTubeBit) != 0     ? kOnShoulder
                      : (bits & kLeftHandBit) != 0 ? kInLeftHand
                                                   : kInRightHand;
    mIsItemInLeftHand = (bits & kItemInLeftHandBit) != 0;
    if (std::exchange(mMode, mode) != mode) {
        mMoveTime = kMoveTime;
    }
    mHands.SetEffector(HandEffectors::kLeft, (bits & kLeftReachesBit) != 0 && mWeapon.model);
    mHands.SetEffector(HandEffectors::kRight, (bits & kRightReachesBit) != 0 && mWeapon.model);
}

BonePlace HeldItemPlacer::FindPlace(const MotionManager& manager) const
{
    const auto bones = manager.GetSkeleton()->GetBones();
    const BonePlace& hand = bones[kRightHand].world;
    if (mMode == kInLeftHand) {
        return bones[kLeftHand].world;
    }
    const bool isOnTop = mMode == kOnShoulder;
    const auto& shoulder = isOnTop ? mShoulderTop : mShoulder;
    const BFHelperPoint* const point =
        mMode == kInRightHand ? nullptr
                              : FindPoint(mWeapon.model, isOnTop ? "ShoulderMountPoint" : "GunStockPoint");
    if (!point || !shoulder) {
        return hand;
    }
    const BFVector3 lock = manager.GetAttachmentPlace(*shoulder).translation;
    return {lock - hand.rotation.Rotate(point->position), hand.rotation};
}

void HeldItemPlacer::Reach(MotionManager& manager) const
{
    struct Arm {
        HandEffectors::Hand hand;
        const std::optional<MotionManager::Attachment>& palm;
        const char* point;
        HumanBone joint;
    };
    const Arm arms[] = {{HandEffectors::kLeft, mLeftPalm, "LeftHandPoint", HumanBone::LeftUpperarm},
                        {HandEffectors::kRight, mRightPalm, "RightHandPoint", HumanBone::RightUpperarm}};
    for (const auto& [hand, palm, name, joint] : arms) {
        const BFHelperPoint* const point = FindPoint(mReached, name);
        if (point && palm && mHands.GetWeight(hand) > 0) {
            const BFVector3 target =
                mWeapon.node->GetLocal().position + mWeapon.node->GetOrientation().Rotate(point->position);
            ReachWithLimb(*manager.GetSkeleton(), std::size_t(joint),
                          manager.GetAttachmentPlace(*palm).translation, target, mHands.GetWeight(hand));
        }
    }
}

void HeldItemPlacer::Place(SimHuman& human, MotionManager& manager, float seconds)
{
    const auto getModel = [](const Item* item) { return item ? item->GetModel() : BFRef<BFModelNode>(); };
    const bool areHandsFull = human.mState.mControls.IsClimbing() ||
                              (mShowsItem && NeedsBothHands(human.mInventory.GetCurrentItem()));
    const bool heldWeapon = bool(mWeapon.model);
    Show(human, mWeapon,
         mShowsWeapon && !areHandsFull ? getModel(human.mInventory.GetSelectedItem()) : BFRef<BFModelNode>());
    ShowAttachment(*mWeapon.node, human.mInventory.GetSelectedItem());
    Show(human, mItem, mShowsItem ? getModel(human.mInventory.GetCurrentItem()) : BFRef<BFModelNode>());
    human.mHands.mWeaponNode = BFRef<BFXformObject>(mWeapon.model ? mWeapon.node.Get() : nullptr);
    human.mHands.mItemNode = BFRef<BFXformObject>(mItem.model ? mItem.node.Get() : nullptr);

    ChooseMode(manager);
    mHands.Advance(seconds);
    mMoveTime = heldWeapon ? std::max(mMoveTime - seconds, 0.0f) : 0; // a new weapon must not come from afar
    if (mWeapon.model) {
        const BonePlace place = FindPlace(manager);
        const float part = 1 - mMoveTime / kMoveTime;
        const BFVector3 last = mWeapon.node->GetLocal().position;
        MoveTo(*mWeapon.node, {last + part * (place.translation - last),
                               BFQuaternion::Slerp(mWeapon.node->GetOrientation(), place.rotation, part)});
        mReached = mWeapon.model;
    }
    Reach(manager);
    if (mItem.model) {
        const std::size_t hand = mIsItemInLeftHand ? kLeftHand : kRightHand;
        MoveTo(*mItem.node, manager.GetSkeleton()->GetBones()[hand].world);
    }
}
