#include "code/simulation/motion/HumanMotionControlMixer.h"

#include "code/data/ActorData.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/simulation/motion/MotionStyle.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <cmath>
#include <numbers>

namespace {

using enum HumanMotionSlot;

enum ModelEntry { kBody, kHead };

} // namespace

HumanMotionControlMixer::HumanMotionControlMixer(SimHuman& human)
    : mHuman(human), mManager(kHumanMotionLayerCount, kHumanScale)
{
    if (const OzeUIDataMgr* const data = OzeUIDataMgr::Get()) {
        mManager.SetMotionTable(&data->GetHumanMotions());
    }
}

bool HumanMotionControlMixer::LoadMotions(const ActorData& actor, BFGroupNode& node)
{
    const auto load = [&](ModelEntry entry, const BFString& file) {
        const bool isLoaded = mManager.LoadCharacter(file, 0, entry, &actor.mTextures);
        if (!isLoaded) {
            BFErrorRecord("MotionControlMixer::LoadCharacter", 103)
                << "Could not load character: " << file << '\n';
        }
        return isLoaded;
    };
    if (actor.GetSecondModelLODCount() == 0 || !load(kBody, actor.GetSecondModelLODName(0))) {
        return false;
    }
    if (actor.GetModelLODCount() > 0) {
        load(kHead, actor.GetModelLODName(0));
    }
    for (const ModelEntry entry : {kBody, kHead}) {
        if (BFSkinnedModel* const model = mManager.GetCharacter(0, entry)) {
            node.AddChild(BFRef<BFXformObject>(model));
        }
    }
    mLight.ShineOn(node);
    ArrangeLayers();
    return true;
}

bool HumanMotionControlMixer::HasMotions() const
{
    return OzeUIDataMgr::Get() && mManager.GetSkeleton();
}

void HumanMotionControlMixer::ArrangeLayers()
{
    static constexpr const char* kArmRoots[] = {"l_clavicle", "r_clavicle"};
    mManager.LinkLayers(kWalkLayer, kStrafeLayer);
    mManager.SetLayerBones(kArmsLayer, kArmRoots);
    for (const HumanMotionLayer layer : {kBodyLayer, kArmsLayer, kHarmLayer, kScriptLayer}) {
        mManager.GetLayer(layer).mIsExclusive = true;
    }
}

void HumanMotionControlMixer::Reset()
{
    mManager.StopAllMotions();
    mSlots = {};
}

void HumanMotionControlMixer::Update(float seconds)
{
    if (!HasMotions()) {
        return;
    }
    const MotionFacts facts = ReadMotionFacts(mHuman);
    for (const HumanMotionSlot slot : {kDamage, kWalk, kStrafe, kIdle, kArms}) {
        UpdateSlot(slot, facts);
    }
    WeighWalks();
    mManager.Update(seconds, true, this);
    mManager.EvaluatePose();
    if (!facts.mIsDead) {
        TurnToView();
    }
    mManager.ApplyBoneOverrides();
    mManager.UpdateModelBounds();
    mHeldItem.Place(mHuman, *mManager.GetSkeleton());
    UpdateLight();
}

void HumanMotionControlMixer::UpdateSlot(HumanMotionSlot slot, const MotionFacts& facts)
{
    const bool isWalking = IsControllerActive(kWalk) || IsControllerActive(kStrafe);
    const std::uint16_t number = slot == kIdle && isWalking ? 0 : ChooseMotionHandler(slot, facts);
    if (const MotionStateHandler* const handler = FindMotionHandler(number)) {
        PlayMotion(slot, *handler, facts);
    } else if (IsControllerActive(slot)) {
        StopSlot(slot);
    }
}

void HumanMotionControlMixer::PlayMotion(HumanMotionSlot slot, const MotionStateHandler& handler,
                                         const MotionFacts& facts)
{
    bool playsBackward = false;
    const std::uint16_t motion = handler.Choose(facts, playsBackward);
    const Slot& current = GetSlot(slot);
    if (current.motion == motion && current.handler) {
        if (MotionState* const state = mManager.GetPlayingState(handler.layer, motion);
            state && state->Has(MotionState::kForward) != playsBackward) {
            state->speed = handler.GetSpeed(facts);
            return;
        }
    }
    if (current.handler && current.handler->layer != handler.layer) {
        StopSlot(slot);
    }
    mManager.PlayMotion(motion,
                        handler.MakeRequest(facts, playsBackward, mManager.GetMotionLastFrame(motion)));
    GetSlot(slot) = {&handler, motion};
}

void HumanMotionControlMixer::StopSlot(HumanMotionSlot slot)
{
    const Slot stopped = std::exchange(GetSlot(slot), {});
    mManager.StopMotion(stopped.handler->layer, stopped.motion, true, false);
}

// Who walks forward and aside at once goes where his keys point.
void HumanMotionControlMixer::WeighWalks()
{
    constexpr float kLeast = 0.001f;
    const HumanControls& controls = mHuman.mState.mControls;
    const float ahead = std::abs(controls.mForwardAxis), aside = std::abs(controls.mSideAxis);
    if (IsNearlyZero(ahead) || IsNearlyZero(aside)) {
        return;
    }
    const float share =
        std::atan(std::max(ahead, kLeast) / std::max(aside, kLeast)) * 2 / std::numbers::pi_v<float>;
    mManager.GetLayer(kWalkLayer).mPriority = share;
    mManager.GetLayer(kStrafeLayer).mPriority = 1 - share;
}

void HumanMotionControlMixer::UpdateLight()
{
    constexpr float kFar = 60;
    const BFSimRoom* const room = mHuman.GetRoom();
    if (!room || !room->mRoom) {
        return;
    }
    const BFVector3 chest = mHuman.GetTargetPoint();
    const auto isSunlit = [&chest](const BFVector3& toSun) {
        return !BFSimScene::Get()->IsSegmentBlocked(chest, chest + kFar * toSun);
    };
    mHuman.mSenses.mLightLevel = mLight.Update(*room->mRoom, chest, isSunlit);
}
