// What is seen of a person, and whether it is in the world at all.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

bool SimHuman::LoadModels()
{
    if (!mNode) {
        const auto node = BFRef<BFGroupNode>::Take(new BFGroupNode);
        node->SetName(mName);
        mNode = node;
        mMixer = std::make_unique<HumanMotionControlMixer>(*this);
        mMixer->LoadMotions(*mRole.mActor, *node);
        if (BFMapScene::Get()) {
            mActor = &BFMapScene::Get()->CreateActor();
            mActor->mKind = Actor::Kind::WorldNode;
            mActor->mFlags |= Actor::kSeenFromNextRoom; // who stands in a doorway
            mActor->mNode = node;
        }
    }
    mSenses.mHearingThreshold = OzeGameConstants::kHearingThreshold;
    return true;
}

void SimHuman::MoveNodeTo(const BFVector3& point)
{
    mNode->SetOrientation(BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, mState.mControls.mBodyYaw));
    SetModelNodePosition(point);
}

void SimHuman::EnterWorld()
{
    const BFSimScene* const scene = BFSimScene::Get();
    if (HasFlag(kOutOfWorld) && scene) {
        SetRoom(scene->FindRoomBelow(GetPosition(), true, 0.3f));
        if (!GetRoom()) {
            return;
        }
        SetFlag(kOutOfWorld, false);
    }
    mPoints.mEyeRoom = mPoints.mMuzzleRoom = GetRoom();
    AddPhysicsObjects();
    OzeSimController::EnterWorld();
}

void SimHuman::LeaveWorld()
{
    RemovePhysicsObjects();
    mPoints.mEyeRoom = mPoints.mMuzzleRoom = nullptr;
    mReplica.mKeyFrames.clear();
    mReplica.mTimed.clear();
    OzeSimController::LeaveWorld();
}
