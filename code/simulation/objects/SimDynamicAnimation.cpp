// Animation of objects. The model holds the clip, and the object sets the time.
#include "code/simulation/objects/SimDynamic.h"
#include "common/code/animation/AnimationController.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/loaders/ANMLoader.h"

#include <limits>

void SimDynamic::PoseNode(float time)
{
    mNode->SetAnimSetting1(1);
    mNode->SetAnimSetting2(0, true);
    mNode->SetAnimSetting4(0, true);
    mNode->ResetAnimSetting(true);
    OzeDisplayMgr::AdvanceNodeAnimations(*mNode, time, true);
    MarkMoved();
}

void SimDynamic::ReadAnimationLength()
{
    float length = 0, once = 0; // FLT_MAX for an endless clip
    OzeDisplayMgr::GetAnimationLength(*mNode, length, once, 0);
    mAnimationLength = HasFlag(kEndsDisabled) ? once : length;
    SetFlag(kLoops, mAnimationLength == std::numeric_limits<float>::max());
}

void SimDynamic::SetAnimating(bool on)
{
    SetFlag(kAnimating, on);
    if (on) {
        mAnimationStart = BFClockMgr::Get()->GetTime();
    }
}

bool SimDynamic::PlayAnimation(const BFString& file)
{
    BFGroupNode* const group = mNode->AsGroup();
    if (!group || !ANMLoader::Load(file, *group)) {
        return false;
    }
    mAnimation = file;
    PoseNode(0);
    ReadAnimationLength();
    SetAnimating(true);
    return true;
}

void SimDynamic::UpdateAnimation(float time)
{
    const float elapsed = time - mAnimationStart;
    PoseNode(HasFlag(kRunsBackwards) ? mAnimationLength - elapsed : elapsed);
    if (!HasFlag(kLoops) && elapsed >= mAnimationLength) {
        SetAnimating(false);
        if (HasFlag(kEndsDisabled)) {
            LeaveWorld();
        }
    }
}

void SimDynamic::CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const
{
    BFGroupNode* const group = mNode->AsGroup();
    if (IsMovedByPhysics()) {
        OzeSimController::CollectSceneNodes(nodes);
    } else if (group) {
        CollectMovingNodes(*group, nodes);
    }
}

void SimDynamic::CollectMovingNodes(BFGroupNode& group, std::vector<BFGroupNode*>& nodes)
{
    const AnimationController* const controller = group.GetAnimationController();
    if (controller && controller->mTiming.end > controller->mTiming.start) {
        nodes.push_back(&group);
        return;
    }
    for (const BFRef<BFXformObject>& child : group.GetChildren()) {
        if (BFGroupNode* const below = child->AsGroup()) {
            CollectMovingNodes(*below, nodes);
        }
    }
}
