// The state of a layer in saved games.
#include "common/code/animation/MotionLayer.h"
#include "common/code/core/FiniteNumbers.h"

namespace {

bool IsDisplacement(const Motion& motion)
{
    return motion.GetKind() == Motion::kDisplacement;
}

} // namespace

void MotionLayer::WriteState(std::ostream& out) const
{
    WriteBytes(out, mFadeLength);
    WriteBytes(out, std::uint16_t(mStack.size()));
    for (const auto& [motion, state] : mStack) {
        WriteBytes(out, motion->mId);
        state.WriteBin(out, IsDisplacement(*motion));
    }
    for (const Bone& bone : mBones) {
        WriteBytes(out, bone.fadeTime);
        WriteBytes(out, bone.fadeWeight);
        WriteBytes(out, bone.fade);
        WriteBytes(out, bone.isEnabled);
    }
}

void MotionLayer::ReadState(std::istream& in, const FindById& find)
{
    ReadFinite(in, mFadeLength);
    mFadeLength = std::max(mFadeLength, 0.0f);
    mStack.clear();
    bool isWhole = true;
    for (auto left = ReadBytes<std::uint16_t>(in); left > 0 && in; --left) {
        const Motion* const motion = find(ReadBytes<std::uint16_t>(in));
        MotionState state;
        state.ReadBin(in, !motion || IsDisplacement(*motion)); // people only have displacement motions
        isWhole &= motion && state.key < motion->mKeys.size() && state.nextKey < motion->mKeys.size() &&
                   state.previousKey < motion->mKeys.size() && state.frame >= 0 &&
                   state.frame <= motion->GetLastFrame() && state.fadeLength >= 0;
        if (isWhole) {
            mStack.push_back({motion, state});
        }
    }
    if (!isWhole) {
        mStack.clear();
    }
    mShare = mPriority;
    mActiveBones.clear();
    for (Bone& bone : mBones) {
        ReadFinite(in, bone.fadeTime);
        ReadFinite(in, bone.fadeWeight);
        ReadBytes(in, bone.fade);
        ReadBytes(in, bone.isEnabled);
        if (bone.fade != Bone::Fade::None || bone.fadeWeight > 0) {
            mActiveBones.push_back(&bone);
        }
    }
}
