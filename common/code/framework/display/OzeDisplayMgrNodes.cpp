// Trees of animated nodes.
#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/nodes/BFModelNode.h"

namespace {

// Calls the visitor for the node and all its descendants, parents first.
template <class Visitor> void VisitTree(BFXformObject& node, const Visitor& visit)
{
    visit(node);
    if (BFGroupNode* const group = node.AsGroup()) {
        for (const BFRef<BFXformObject>& child : group->GetChildren()) {
            VisitTree(*child, visit);
        }
    }
}

BFAnimatedXform* AsAnimated(BFXformObject& node)
{
    return dynamic_cast<BFAnimatedXform*>(&node);
}

template <class Visitor> void VisitAnimated(BFXformObject& node, const Visitor& visit)
{
    VisitTree(node, [&](BFXformObject& each) {
        if (BFAnimatedXform* const animated = AsAnimated(each)) {
            visit(*animated);
        }
    });
}

} // namespace

void OzeDisplayMgr::AdvanceNodeAnimations(BFXformObject& node, float time, bool evenHidden)
{
    if (node.IsHidden() && !evenHidden) {
        return;
    }
    BFGroupNode* const group = node.AsGroup();
    AnimationController* const controller = node.GetAnimationController();
    if (controller && (!group || (controller->mIsAnimated && !controller->mIsPaused))) {
        controller->Update(time);
    }
    if (group) {
        for (const BFRef<BFXformObject>& child : group->GetChildren()) {
            AdvanceNodeAnimations(*child, time, false);
        }
    }
}

// Raises both lengths if necessary. An endless track sets length to the largest float, while longest is the
// duration of a single run.
void OzeDisplayMgr::GetAnimationLength(BFXformObject& node, float& length, float& longest,
                                       std::uint32_t track)
{
    VisitTree(node, [&](BFXformObject& each) {
        const AnimationController* const controller = each.GetAnimationController();
        if (!controller) {
            return;
        }
        const AnimationController::Timing& timing = controller->mTiming;
        float start = timing.start, end = timing.end;
        if (BFAnimatedXform* const animated = AsAnimated(each)) {
            if (track >= animated->GetClipCount()) {
                return;
            }
            start = animated->GetClip(track).firstTime;
            end = animated->GetClip(track).lastTime;
        }
        if (end <= start || timing.speed == 0) { // no keys, or no movement
            return;
        }
        constexpr LoopMode kOnceToo{4};
        const bool ends = timing.loop == LoopMode::Once || timing.loop == kOnceToo;
        const float seconds = (end - start) / std::abs(timing.speed);
        length = std::max(length, ends ? seconds : std::numeric_limits<float>::max());
        longest = std::max(longest, seconds);
    });
}

BFAnimatedXform* OzeDisplayMgr::FindAnimationSet(BFXformObject& node)
{
    BFAnimatedXform* first = nullptr;
    VisitAnimated(node, [&](BFAnimatedXform& each) { first = first ? first : &each; });
    return first;
}

std::uint32_t OzeDisplayMgr::GetAnimationTrackCount(BFXformObject& node)
{
    const BFAnimatedXform* const set = FindAnimationSet(node);
    return set ? set->GetClipCount() : 0;
}

void OzeDisplayMgr::SetAnimationTrack(BFXformObject& node, std::uint32_t track)
{
    VisitAnimated(node, [track](BFAnimatedXform& each) { each.SelectClip(track); });
}

bool OzeDisplayMgr::GetLastTrackKey(BFXformObject& node, std::uint32_t track, BFQuaternion& rotation)
{
    const BFAnimatedXform* const animated = AsAnimated(node);
    if (!animated || track >= animated->GetClipCount()) {
        return false;
    }
    const std::vector<AnimationKey>& keys = animated->GetClip(track).rotations;
    if (!keys.empty()) {
        rotation = keys.back().value.rotation;
    }
    return !keys.empty();
}

// Includes hidden nodes, as different ones may be hidden when the game is loaded.
void OzeDisplayMgr::SaveNodeStates(std::ostream& out, BFXformObject& node)
{
    VisitAnimated(node, [&](BFAnimatedXform& each) {
        WriteBytes(out, each.GetLocal().position);
        WriteRotation(out, each.GetLocal().rotation);
        WriteBytes(out, each.mTiming.offset);
        WriteBytes(out, each.mTiming.speed);
        WriteBytes(out, each.mRestart);
        WriteBytes(out, each.GetCurrentClip());
    });
}

void OzeDisplayMgr::LoadNodeStates(std::istream& in, BFXformObject& node)
{
    VisitAnimated(node, [&](BFAnimatedXform& each) {
        BFTransform place = each.GetLocal();
        ReadBytes(in, place.position);
        place.rotation = ReadRotation(in);
        const auto offset = ReadBytes<float>(in), speed = ReadBytes<float>(in);
        const bool restarts = ReadBytes<std::uint8_t>(in);
        const auto track = ReadBytes<std::uint32_t>(in);
        if (!in) {
            return;
        }
        each.SelectClip(track);
        each.SetLocal(place);
        each.mTiming.offset = offset;
        each.mTiming.speed = speed;
        each.mRestart = restarts;
    });
}

void OzeDisplayMgr::ApplyColorToGeometry(BFXformObject& node, const BFColor& color)
{
    std::vector<BFModelNode*> models;
    CollectModels(node, models);
    for (BFModelNode* const model : models) {
        model->ApplyToAllSubMeshes(color);
    }
}

void OzeDisplayMgr::CallNodeCallbacks(const BFGroupNode& node) const
{
    for (const BFRef<BFXformObject>& child : node.GetChildren()) {
        for (const NodeCallback callback : mNodeCallbacks) {
            if (callback && child->IsLight()) {
                callback(*child);
            }
        }
    }
}
