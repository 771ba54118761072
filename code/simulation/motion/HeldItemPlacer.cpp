#include "code/simulation/motion/HeldItemPlacer.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/animation/Skeleton.h"
#include "common/code/scene/nodes/SceneFunctions.h"

HeldItemPlacer::HeldItemPlacer() : mHand(CreateSceneNode()) {}

HeldItemPlacer::~HeldItemPlacer() = default;

void HeldItemPlacer::Place(SimHuman& human, const SkeletonInstance& skeleton)
{
    const Item* const item = human.mInventory.GetSelectedItem();
    const BFRef<BFModelNode> model = item ? item->GetModel() : BFRef<BFModelNode>();
    if (model != mModel) {
        if (mModel) {
            mHand->RemoveChild(*mModel);
        } else {
            human.mNode->AsGroup()->AddChild(BFRef<BFXformObject>(mHand.Get()));
        }
        if (model) {
            mHand->AddChild(BFRef<BFXformObject>(model.Get()));
        } else {
            human.mNode->AsGroup()->RemoveChild(*mHand);
        }
        mModel = model;
        human.mHands.mWeaponNode = model ? BFRef<BFXformObject>(mHand.Get()) : BFRef<BFXformObject>();
    }
    const BoneTreeNode* const hand = skeleton.FindBone("r_hand");
    if (mModel && hand) {
        mHand->SetPosition(hand->world.translation);
        mHand->SetOrientation(hand->world.rotation);
        mHand->UpdateTransform();
    }
}
