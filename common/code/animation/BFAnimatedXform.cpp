#include "common/code/animation/BFAnimatedXform.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/BFNodeKind.h"

namespace {

constexpr std::uint32_t kSmallestClip = 8; // the numbers of keys of both tracks

const BFNodeKind kKind(kAnimatedGroupNode, BFNodeKind::MakeNew<BFAnimatedXform>);

// How fast a track changes round the key that was found last.
template <class Key, class Distance>
float Speed(const std::vector<Key>& keys, std::uint32_t last, float timeSpeed, Distance distance)
{
    if (keys.size() < 2) {
        return 0;
    }
    const std::size_t from = std::min<std::size_t>(last, keys.size() - 2);
    const float time = (keys[from + 1].time - keys[from].time) / timeSpeed;
    return time > 0 ? distance(keys[from].value, keys[from + 1].value) / time : 0;
}

} // namespace

void BFAnimatedXform::Update(float time)
{
    const AnimationClip& clip = mClips[mCurrentClip];
    const bool moves = !clip.positions.GetKeys().empty(), turns = !clip.rotations.GetKeys().empty();
    if (!moves && !turns) {
        return;
    }
    const float local = MapTime(time);
    if (turns) {
        SetOrientation(clip.rotations.Evaluate(local, mLastRotationKey));
    }
    if (moves) {
        SetPosition(clip.positions.Evaluate(local, mLastPositionKey));
    }
    UpdateTransform();
}

void BFAnimatedXform::SelectClip(std::uint32_t index)
{
    if (index >= mClips.size()) {
        return;
    }
    mCurrentClip = index;
    UseClipRange();
    const auto& positions = mClips[index].positions.GetKeys();
    const auto& rotations = mClips[index].rotations.GetKeys();
    SetPosition(positions.empty() ? mRestPosition : positions.front().value);
    SetOrientation(rotations.empty() ? mRestOrientation : rotations.front().value);
    mRestart = true;
}

void BFAnimatedXform::UseClipRange()
{
    SetRange(mClips[mCurrentClip].firstTime, mClips[mCurrentClip].lastTime);
}

bool BFAnimatedXform::ReadBinary(std::istream& in)
{
    if (!BFGroupNode::ReadBinary(in)) {
        return false;
    }
    AnimationController::ReadBin(in);
    ReadBytes(in, mLastPositionKey);
    ReadBytes(in, mLastRotationKey);
    if (!ReadClips(in, ReadCount(in, kSmallestClip))) {
        return false;
    }
    const auto current = ReadBytes<std::uint32_t>(in);
    if (!in || current >= mClips.size()) {
        return false;
    }
    mCurrentClip = current;
    UseClipRange();
    return true;
}

bool BFAnimatedXform::ReadClips(std::istream& in, std::uint32_t count)
{
    std::vector<AnimationClip> clips(count);
    if (clips.empty() || !std::ranges::all_of(clips, [&](AnimationClip& clip) { return clip.ReadBin(in); })) {
        return false;
    }
    mClips = std::move(clips);
    mCurrentClip = 0;
    UseClipRange();
    return true;
}

bool BFAnimatedXform::WriteBinary(std::ostream& out)
{
    if (!BFGroupNode::WriteBinary(out)) {
        return false;
    }
    AnimationController::WriteBin(out);
    WriteBytes(out, mLastPositionKey);
    WriteBytes(out, mLastRotationKey);
    WriteBytes(out, GetClipCount());
    for (const AnimationClip& clip : mClips) {
        clip.WriteBin(out);
    }
    WriteBytes(out, mCurrentClip);
    return bool(out);
}

bool BFAnimatedXform::LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version)
{
    if (!BFGroupNode::LoadPOB(in, fileVersion, version) || !ReadTrack(in, version)) {
        return false;
    }
    mRestPosition = GetLocal().position;
    mRestOrientation = GetOrientation();
    return true;
}

bool BFAnimatedXform::ReadTrack(std::istream& in, std::uint32_t version)
{
    ReadSettings(in);
    return ReadClips(in, version > 1 ? ReadCount(in, kSmallestClip) : 1);
}

BFRef<BFGroupNode> BFAnimatedXform::Copy()
{
    auto copy = BFRef<BFAnimatedXform>::Take(new BFAnimatedXform);
    copy->CopyGroup(*this);
    static_cast<AnimationController&>(*copy) = *this;
    copy->mClips = mClips;
    copy->mRestPosition = mRestPosition;
    copy->mRestOrientation = mRestOrientation;
    copy->SelectClip(mCurrentClip);
    return copy;
}

void BFAnimatedXform::SetAnimSetting1(int value)
{
    mIsAnimated = value != 0;
    BFGroupNode::SetAnimSetting1(value);
}

void BFAnimatedXform::SetAnimSetting2(int value, bool recurse)
{
    mTiming.anchor = std::uint32_t(value);
    BFGroupNode::SetAnimSetting2(value, recurse);
}

void BFAnimatedXform::SetAnimSetting3(int value, bool recurse)
{
    mRestart = value != 0;
    BFGroupNode::SetAnimSetting3(value, recurse);
}

void BFAnimatedXform::SetAnimSetting4(std::uint8_t value, bool recurse)
{
    mIsPaused = value != 0;
    BFGroupNode::SetAnimSetting4(value, recurse);
}

void BFAnimatedXform::ResetAnimSetting(bool recurse)
{
    mTiming.offset = mTiming.start;
    mRestart = false;
    BFGroupNode::ResetAnimSetting(recurse);
}

void BFAnimatedXform::SampleAnimation(float& moving, float& turning, bool recurse)
{
    const AnimationClip& clip = mClips[mCurrentClip];
    moving = std::max(moving,
                      Speed(clip.positions.GetKeys(), mLastPositionKey, mTiming.speed, BFVector3::Distance));
    turning = std::max(turning, Speed(clip.rotations.GetKeys(), mLastRotationKey, mTiming.speed,
                                      BFQuaternion::AngleBetween));
    BFGroupNode::SampleAnimation(moving, turning, recurse);
}
