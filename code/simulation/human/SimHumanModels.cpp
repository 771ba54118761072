// A person's models, and how people enter and leave the world.
#include "code/main/FireTeam.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

void MarkMember(const SimHuman& human, bool isPresent) // updates the fire team's record
{
    if (FireTeam* const team = IsAuthority(kPlayersTeam) ? human.GetFireTeam() : nullptr) {
        team->SetMemberMarked(human.mRole.mMember, human.GetObjectID(), isPresent);
    }
}

} // namespace

bool SimHuman::LoadModels()
{
    if (!mNode) {
        const auto node = BFRef<BFGroupNode>::Take(new BFGroupNode);
        node->SetName(mName);
        mNode = node;
        mMixer = std::make_unique<HumanMotionControlMixer>(*this);
        if (mMixer->LoadMotions(*mRole.mActor, *node)) {
            mGear.Load(*mRole.mActor, node, mMixer->GetManager());
        }
        if (BFMapScene::Get()) {
            mActor = &BFMapScene::Get()->CreateActor();
            mActor->mKind = Actor::Kind::WorldNode;
            mActor->mNode = node;
            mActor->SetRoom(GetRoom() ? GetRoom()->mRoom : nullptr); // already known after loading a game
        }
    }
    return mMixer->HasModelsOf(*mRole.mActor);
}

void SimHuman::SetLod(std::uint32_t lod)
{
    if (mMixer) {
        mMixer->SetLevelOfDetail(lod);
    }
}

void SimHuman::SetMotionClass(std::uint32_t side)
{
    mRole.mMotionClass = side;
    if (mMixer && mMixer->HasMotions()) {
        mMixer->ChangeStyle();
    }
}

void SimHuman::RebuildWeaponNodes()
{
    if (!IsDead()) { // the dead have dropped their weapons
        const bool isSoldier = mRole.mActorState == std::uint32_t(ActorSide::Corvale);
        const Item* const held = mHands.mItemNode ? mInventory.GetCurrentItem() : nullptr;
        mGear.ShowItems(isSoldier ? &mInventory : nullptr, held);
    }
    if (mMixer) {
        mGear.Place(mMixer->GetManager());
    }
}

void SimHuman::MoveNodeTo(const BFVector3& point)
{
    mNode->SetOrientation(BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, mState.mControls.mBodyYaw));
    SetModelNodePosition(point);
}

void SimHuman::EnterWorld()
{
    if (!mMixer || !mMixer->HasModelsOf(*mRole.mActor)) {
        return;
    }
    const BFSimScene* const scene = BFSimScene::Get();
    if (HasFlag(kOutOfWorld) && scene) {
        SetRoom(scene->FindRoomBelow(GetPosition(), true, 0.3f));
        if (!GetRoom()) {
            return;
        }
        SetFlag(kOutOfWorld, false);
    }
    mPoints.mEyeRoom = GetRoom();
    AddPhysicsObjects();
    OzeSimController::EnterWorld();
    MarkMember(*this, true);
}

void SimHuman::LeaveWorld()
{
    RemovePhysicsObjects();
    if (mMixer) {
        mMixer->GetRagdoll().LeaveWorld();
    }
    mPoints.mEyeRoom = nullptr;
    mMemory->Clear();
    mReplica.mKeyFrames.clear();
    mReplica.mTimed.clear();
    mUseSound.Release();
    OzeSimController::LeaveWorld();
    MarkMember(*this, false);
    if (HasFlag(kFromPool)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgReturnToPool, GetObjectID());
    }
}
