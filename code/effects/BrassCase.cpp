#include "code/effects/BrassCase.h"

#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/map/BFMapScene.h"

void BrassCase::Start(const Launch& launch)
{
    if (!mActor) {
        mActor = &BFMapScene::Get()->CreateActor();
        mActor->mName = "BrassProjectile";
        mActor->mKind = Actor::Kind::WorldNode;
        const BFRef<BFGroupNode> node = CreateSceneNode();
        if (const BFRef<BFModelNode> model =
                BFModelManager::Get().GetSharedModel("iw_brass.qob", BFPerformanceType::Effect)) {
            model->SetShared(true);
            model->SetSubMeshFlag25(true);
            node->AddChild(BFRef<BFXformObject>(model.Get()));
        }
        mActor->mNode = BFRef<BFXformObject>(node.Get());
    }
    mVelocity = launch.velocity;
    mAge = 0;
    mIsActive = true;
    mActor->SetRoom(launch.room);
    mActor->mNode->SetPosition(launch.position);
    mActor->mNode->SetOrientation(launch.orientation);
    mActor->mNode->UpdateTransform();
}

void BrassCase::Update(float seconds)
{
    constexpr float kFlightTime = 0.5f;
    if (!mIsActive) {
        return;
    }
    mVelocity.z += seconds * OzeGameConstants::kGravity;
    mActor->mNode->SetPosition(mActor->mNode->GetLocal().position + seconds * mVelocity);
    mActor->mNode->UpdateTransform();
    mAge += seconds;
    if (mAge >= kFlightTime) {
        mIsActive = false;
        mActor->SetRoom(nullptr);
    }
    mLight.Update(*mActor->mNode->AsGroup(), mActor->GetRoom(), mIsActive);
}

void BrassCase::Release()
{
    if (mActor && BFMapScene::Get()) {
        BFMapScene::Get()->DeleteActor(*mActor);
    }
    mLight.Leave();
    mActor = nullptr;
    mIsActive = false;
}
