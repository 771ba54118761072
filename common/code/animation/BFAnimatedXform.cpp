#include "common/code/animation/BFAnimatedXform.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFNodeKind.h"

namespace {

constexpr std::uint32_t kSmallestClip = 8; // the key counts of both tracks

const BFNodeKind kKind(kAnimatedGroupNode, BFNodeKind::MakeNew<BFAnimatedXform>);

// The speed of a track between the last key found and the next one.
template <class Distance>
float Speed(const std::vector<AnimationKey>& keys, std::uint32_t last, float timeSpeed, Distance distance)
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
    const bool moves = !clip.positions.empty(), turns = !clip.rotations.empty();
    if (!moves && !turns) {
        return;
    }
    const float local = MapTime(time);
    if (turns) {
        SetOrientation(clip.EvaluateRotation(local, mLastRotationKey));
    }
    if (moves) {
        SetPosition(clip.EvaluatePosition(local, mLastPositionKey));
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
    const auto& [first, last, positions, rotations] = mClips[index];
    SetPosition(positions.empty() ? mRestPosition : positions.front().value.position);
    SetOrientation(rotations.empty() ? mRestOrientation : rotations.front().value.rotation);
    mRestart = true;
}

void BFAnimatedXform::SetClipCount(std::uint32_t count)
{
    mClips.resize(std::max(count, 1u));
    mCurrentClip = std::min(mCurrentClip, GetClipCount() - 1);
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
    SetClipCount(count);
    for (std::uint32_t i = 0; i < count; ++i) {
        if (!ReadClip(in, i)) {
            return false;
        }
    }
    mCurrentClip = 0;
    UseClipRange();
    return count > 0;
}

bool BFAnimatedXform::ReadClip(std::istream& in, std::uint32_t index)
{
    mClips[index] = {};
    return mClips[index].ReadBin(in);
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
    copy->CopyFrom(*this);
    copy->SelectClip(mCurrentClip);
    return copy;
}

void BFAnimatedXform::CopyFrom(const BFAnimatedXform& source)
{
    CopyGroup(source);
    AnimationController::operator=(source);
    mClips = source.mClips;
    mRestPosition = source.mRestPosition;
    mRestOrientation = source.mRestOrientation;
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
    GetMaxSpeeds(moving, turning);
    BFGroupNode::SampleAnimation(moving, turning, recurse);
}

void BFAnimatedXform::GetMaxSpeeds(float& moving, float& turning) const
{
    using Value = AnimationKey::Value;
    const AnimationClip& clip = mClips[mCurrentClip];
    moving = std::max(
        moving, Speed(clip.positions, mLastPositionKey, mTiming.speed, [](const Value& a, const Value& b) {
            return BFVector3::Distance(a.position, b.position);
        }));
    turning = std::max(
        turning, Speed(clip.rotations, mLastRotationKey, mTiming.speed, [](const Value& a, const Value& b) {
            return BFQuaternion::AngleBetween(a.rotation, b.rotation);
        }));
}

void BFAnimatedXform::ClearAnimationData()
{
    mClips.assign(1, {});
    mCurrentClip = 0;
    BFGroupNode::ClearAnimationData();
}
