// How a layer affects the bones.
#include "common/code/animation/MotionLayer.h"

#include <cmath>
#include <numbers>

namespace {

constexpr float kBias = 0.001f; // keeps the sum of all shares above zero

float GetShare(const MotionLayer::Bone& bone, const MotionLayer::Sums& sum) // of the pose of all layers
{
    return (sum.inverse * bone.channelWeight + kBias) * bone.fadeWeight * sum.normaliser;
}

} // namespace

void MotionLayer::SeedChannelWeights()
{
    for (Bone* const bone : mActiveBones) {
        bone->channelWeight = mStack.front().motion->mChannelWeights[bone->channel];
        for (std::size_t i = 1; i < mStack.size(); ++i) {
            const auto& [motion, state] = mStack[i];
            bone->channelWeight +=
                state.GetWeight() * (motion->mChannelWeights[bone->channel] - bone->channelWeight);
        }
    }
}

// Called on the last layer of a group to share out the weights of all its layers, which have the same bones.
// The root's weights also decide where the person moves, so they follow the priorities at once. The other
// bones only show it and follow smoothly.
void MotionLayer::ShareWeights()
{
    for (std::size_t i = 0; i < mBones.size(); ++i) {
        const bool isRoot = i == 0;
        const auto priority = isRoot ? &MotionLayer::mPriority : &MotionLayer::mShare;
        const auto counts = [&](const MotionLayer& layer) {
            return &layer == this || (isRoot ? layer.IsActive() : !layer.IsEmpty());
        };
        float whole = 0, weighted = 0;
        for (const MotionLayer* layer = this; layer; layer = layer->mPrevious) {
            if (counts(*layer)) {
                whole += layer->mBones[i].channelWeight;
                weighted += layer->*priority * layer->mBones[i].channelWeight;
            }
        }
        const float share = IsNearlyZero(weighted) ? 0 : whole / weighted;
        for (MotionLayer* layer = this; layer; layer = layer->mPrevious) {
            if (counts(*layer)) {
                layer->mBones[i].normWeight = share * layer->*priority;
            }
        }
    }
}

void MotionLayer::Accumulate(std::span<Sums> sums)
{
    if (mPrevious && !mNext) {
        ShareWeights();
    } else if (mNext && mNext->IsEmpty()) { // the other layer has ended, such as a sideways walk
        for (Bone& bone : mBones) {
            bone.normWeight = 1;
        }
    }
    for (Bone* const bone : mActiveBones) {
        bone->channelWeight *= bone->normWeight;
        if (!IsNearlyZero(bone->channelWeight)) {
            Sums& sum = sums[bone->number];
            sum.bias += bone->fadeWeight * kBias;
            sum.inverse += bone->channelWeight;
            sum.normaliser += bone->fadeWeight * bone->channelWeight;
        }
    }
}

void MotionLayer::EvaluatePose(float scale, std::span<Sums> sums)
{
    for (const Bone* const bone : mActiveBones) {
        if (IsNearlyZero(bone->channelWeight)) {
            continue;
        }
        BoneTreeNode& node = *bone->node;
        BonePlace place;
        for (std::size_t i = 0; i < mStack.size(); ++i) {
            const auto& [motion, state] = mStack[i];
            const float weight = i == 0 ? 1 : state.GetWeight();
            if (weight == 0) {
                continue;
            }
            BonePlace own = {node.bind.translation, motion->GetChannelRotation(state, bone->channel)};
            motion->GetChannelTranslation(own.translation, state, bone->channel);
            place.translation += weight * (own.translation - place.translation);
            place.rotation =
                i == 0 ? own.rotation : BFQuaternion::Slerp(place.rotation, own.rotation, weight);
        }
        place.translation *= scale;
        Sums& sum = sums[bone->number];
        const float share = GetShare(*bone, sum);
        sum.written += share;
        if (node.isPosePending) { // the highest layer comes first
            node.local = place;
            node.isPosePending = false;
            continue;
        }
        const float weight = share > 0 ? share / sum.written : 0; // relative to the layers above
        node.local.translation += weight * (place.translation - node.local.translation);
        node.local.rotation = BFQuaternion::Slerp(node.local.rotation, place.rotation, weight);
    }
}

BFVector3 MotionLayer::BlendRootVelocity(const BFVector3& from, const BFVector3& to, float weight)
{
    const float angle = weight * std::numbers::pi_v<float> / 2;
    return std::cos(angle) * from + std::sin(angle) * to;
}

bool MotionLayer::GetRootVelocity(BFVector3& velocity, bool movesRoot, float scale) const
{
    const auto get = [scale](const Entry& entry) {
        return entry.motion->GetKind() == Motion::kDisplacement
                   ? static_cast<const DisplacementMotion*>(entry.motion)->GetRootVelocity(entry.state, scale)
                   : BFVector3();
    };
    if (mStack.empty() || mActiveBones.empty() || mActiveBones.front()->channel != 0 ||
        IsNearlyZero(mActiveBones.front()->channelWeight) ||
        !mStack.front().state.Has(MotionState::kPlaying) ||
        mStack.front().motion->GetKind() != Motion::kDisplacement) {
        return false;
    }
    velocity = get(mStack.front());
    movesRoot &= mStack.front().state.Has(MotionState::kMovesRoot);
    for (std::size_t i = 1; i < mStack.size(); ++i) {
        const MotionState& state = mStack[i].state;
        if (state.Has(state.kPlaying)) {
            movesRoot &= state.Has(state.kMovesRoot);
            velocity = movesRoot ? BlendRootVelocity(velocity, get(mStack[i]), state.drive) : get(mStack[i]);
        }
    }
    return true;
}

float MotionLayer::GetRootShare(std::span<const Sums> sums) const
{
    return GetShare(*mActiveBones.front(), sums[0]);
}
