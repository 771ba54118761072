#include "code/simulation/motion/LadderGlide.h"

#include <algorithm>

namespace {

constexpr float kTime = 0.25f;

} // namespace

void LadderGlide::Begin(const SkeletonInstance& skeleton)
{
    if (!mHips) {
        return;
    }
    mLeft = kTime;
    mFirstHips = *mHips;
    mTurns.clear();
    for (const BoneTreeNode& bone : skeleton.GetBones()) {
        mTurns.push_back(bone.local.rotation);
    }
}

void LadderGlide::Update(SkeletonInstance& skeleton, const BonePlace& person, float seconds)
{
    const auto bones = skeleton.GetBones();
    if (mLeft > 0) {
        mLeft = std::max(mLeft - seconds, 0.0f);
        const float share = mLeft / kTime; // of the first pose
        const BFQuaternion back = person.rotation.Conjugate();
        mTurns.front() = back * mFirstHips.rotation;
        BFVector3& hips = bones.front().local.translation;
        hips += share * (back.Rotate(mFirstHips.translation - person.translation) - hips);
        for (std::size_t i = 0; i < bones.size(); ++i) {
            bones[i].local.rotation = BFQuaternion::Slerp(bones[i].local.rotation, mTurns[i], share);
        }
        skeleton.UpdateWorldTree();
    }
    mHips = person.Then(bones.front().world);
}
