// How a person looks in the view that is about to be drawn.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/Actor.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

bool IsSeenFromInside(const SimHuman& human)
{
    constexpr std::size_t kPlayers = 2; // at one machine
    for (std::size_t player = 0; player < kPlayers; ++player) {
        const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(player);
        if (camera && camera->GetMode() == SimCamera::kEyes && camera->GetHuman() == &human) {
            return true;
        }
    }
    return false;
}

} // namespace

void SimHuman::UpdateVisuals()
{
    const bool isSeen = mActor && mActor->IsVisibleThisFrame();
    SetFlag(kCastsShadow, isSeen && !IsDead() && !IsSeenFromInside(*this));
    UpdateLightLevel(isSeen);
}

// Guards see by it, too: so it changes even while nobody sees him.
void SimHuman::UpdateLightLevel(bool isSeen)
{
    constexpr float kUnseenTime = 1, kSunTime = 1, kFar = 60;
    const float now = BFClockMgr::Get()->GetTime();
    const BFSimRoom* const room = GetRoom();
    if (!mMixer || !room || !room->mRoom || (!isSeen && now - mSenses.mLightTime < kUnseenTime)) {
        return;
    }
    mSenses.mLightTime = now;
    const auto isSunlit = [this, now](const BFVector3& toSun) {
        if (now - mSenses.mSunTime >= kSunTime) {
            const BFVector3 chest = GetTargetPoint();
            mSenses.mSunTime = now;
            mSenses.mIsSunlit = !BFSimScene::Get()->IsSegmentBlocked(chest, chest + kFar * toSun);
        }
        return mSenses.mIsSunlit;
    };
    mSenses.mLightLevel = mMixer->ShineOnModels(*room->mRoom, isSunlit);
}
