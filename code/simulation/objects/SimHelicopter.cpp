// The flight of a helicopter, and the people on board.
#include "code/simulation/objects/SimHelicopter.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr std::array<std::uint16_t, 6> kHeard = {kMsgBoardHelicopter,        kMsgLeaveHelicopter,
                                                 kMsgContinueHelicopterPath, kMsgHelicopterStartShooting,
                                                 kMsgHelicopterStopShooting, kMsgHelicopterTarget};
constexpr float kEndless = std::numeric_limits<float>::max();

} // namespace

void SimHelicopter::InitializeFromMessage(const BFGameMessage& setup)
{
    SimDynamic::InitializeFromMessage(setup);
    mAirspace = GetRoom();
    if (!mStates.empty()) {
        InitializeComponents();
        FindSeats();
        FindPaths();
    }
}

void SimHelicopter::InitializeComponents()
{
    BFGroupNode& model = *mNode->AsGroup();
    mBodyNode = model.FindGroupByPrefix("body");
    if (!mBodyNode) {
        BFErrorRecord("SimHelicopter::InitializeComponents") << mName << " doesn't a a body node.\n";
        mBodyNode = &model;
    }
    mBodyRestPosition = mBodyNode->GetLocal().position;
    const BFBox box = mBodyNode->GetChildrenBoundingBox(false, true);
    const bool isLongInX = box.max.x - box.min.x >= box.max.y - box.min.y;
    mSway.mRollAxis = isLongInX ? BFVector3(1, 0, 0) : BFVector3(0, 1, 0);
    mGun.Find(model);
    mHasRopePoint = model.GetHelperPointPosition("sb_attachy_point", mRopeOffset);
    mRopeOffset = GetPlace().TransformVector(mRopeOffset);
}

void SimHelicopter::FindSeats()
{
    Seat seat;
    BFQuaternion turn;
    const auto findNext = [&] {
        const std::string name = "seat" + std::to_string(mSeats.size());
        return mNode->AsGroup()->GetHelperPointTransform(name, seat.position, turn);
    };
    while (findNext()) {
        seat.facing = turn.Rotate(OzeGameConstants::kForward);
        mSeats.push_back(seat);
    }
}

void SimHelicopter::FindPaths()
{
    float length = 0, once = 0;
    for (std::uint32_t i = 0; i < OzeDisplayMgr::GetAnimationTrackCount(*mNode); ++i) {
        length = once = 0;
        OzeDisplayMgr::GetAnimationLength(*mNode, length, once, i);
        mPathLengths.push_back(length);
    }
    if (HasFlag(kEndsDisabled) && !mPathLengths.empty()) {
        mPathLengths.back() = once;
    }
    if (!mPathLengths.empty()) {
        mAnimationLength = mPathLengths[0];
        SetFlag(kLoops, mAnimationLength == kEndless);
    }
}

void SimHelicopter::StartPath(std::uint16_t path)
{
    mPathIndex = path;
    OzeDisplayMgr::SetAnimationTrack(*mNode, path);
    mAnimationLength = mPathLengths[path];
    SetFlag(kLoops, mAnimationLength == kEndless);
}

void SimHelicopter::CreatePhysics()
{
    SimDynamic::CreatePhysics();
    mRotorWash.SetRegistered(!HasFlag(kOutOfWorld));
    PlaceRotorWash();
}

void SimHelicopter::PlaceRotorWash()
{
    mRotorWash.mPosition = GetPlace().TransformPoint({0, 0, mBox.max.z});
}

void SimHelicopter::Reset()
{
    for (Seat& seat : mSeats) {
        seat.occupant = -1;
    }
    mContinueCount = 0;
    mRope = -1;
    mHovering = true;
    mSway.mStart = -1;
    mGun.Stop();
    if (!mPathLengths.empty()) {
        StartPath(0);
    }
    SimDynamic::Reset();
    if (!mPathLengths.empty()) {
        StartPath(0);
    }
    mRotorWash.SetRegistered(!HasFlag(kOutOfWorld));
}

void SimHelicopter::EnterWorld()
{
    SimDynamic::EnterWorld();
    SetRoom(mAirspace ? mAirspace : GetRoom());
    mRotorWash.SetRegistered(true);
    PlaceRotorWash();
}

void SimHelicopter::LeaveWorld()
{
    SimDynamic::LeaveWorld();
    mRotorWash.SetRegistered(false);
    mGun.Stop();
}

BFVector3 SimHelicopter::GetSeatPosition(std::size_t seat) const
{
    return GetPlace().TransformPoint(mSeats[seat].position);
}

float SimHelicopter::GetSeatHeading(std::size_t seat) const
{
    const BFVector3 facing = mBodyNode->GetWorld().TransformVector(mSeats[seat].facing);
    return std::atan2(facing.y, facing.x);
}

void SimHelicopter::Board(SimHuman& human)
{
    const std::int32_t id = human.GetObjectID();
    const auto free = std::ranges::find(mSeats, -1, &Seat::occupant);
    const bool isAboard = std::ranges::find(mSeats, id, &Seat::occupant) != mSeats.end();
    if (!isAboard && free != mSeats.end()) {
        mHovering = mHovering && !human.IsLocalPlayerControlled(); // avoids motion sickness
        free->occupant = id;
        const auto seat = std::size_t(free - mSeats.begin());
        human.EnterSeat(GetObjectID(), GetSeatPosition(seat), GetSeatHeading(seat));
    }
}

void SimHelicopter::Leave(const BFGameMessage& message)
{
    std::int32_t id = -1, humanID = -1;
    BFVector3 position;
    bool turns = false;
    float heading = 0;
    if (!message.Read(id, humanID, position, turns, heading)) {
        return;
    }
    const auto seat = std::ranges::find(mSeats, humanID, &Seat::occupant);
    if (SimHuman* const human = SimQueries::GetSimHumanFromID(humanID); human && seat != mSeats.end()) {
        seat->occupant = -1;
        mHovering = mHovering || human->IsLocalPlayerControlled();
        human->LeaveSeat(position, turns, heading);
    }
}

void SimHelicopter::Hover()
{
    constexpr float kTrembleFrequency = 35, kTrembleAmplitude = 0.00625f;
    constexpr float kDegree = kBFPi / 180;
    constexpr float kRollSpeed = 1.5f, kRollAngle = 0.5f * kDegree;
    constexpr float kYawSpeed = 1.4f, kYawAngle = 0.6f * kDegree;
    const float now = BFClockMgr::Get()->GetTime();
    const float height = std::sin(now * kTrembleFrequency) * kTrembleAmplitude;
    mBodyNode->SetPosition(mBodyRestPosition + height * OzeGameConstants::kUp);
    BFQuaternion roll, yaw;
    if (HasFlag(kAnimating)) {
        mSway.mStart = -1; // restarts with the next hover
    } else {
        mSway.mStart = mSway.mStart < 0 ? now : mSway.mStart;
        const float time = now - mSway.mStart;
        roll.SetFromAxisAngle(mSway.mRollAxis, std::sin(time * kRollSpeed) * kRollAngle);
        yaw.SetFromAxisAngle(OzeGameConstants::kUp, std::sin(time * kYawSpeed) * kYawAngle);
    }
    mBodyNode->SetOrientation(roll * yaw);
    mBodyNode->UpdateTransform();
}

void SimHelicopter::MoveSeats()
{
    for (std::size_t i = 0; i < mSeats.size(); ++i) {
        SimHuman* const human = SimQueries::GetSimHumanFromID(mSeats[i].occupant);
        if (human && human->mSeat.mHelicopter == GetObjectID()) {
            human->FollowSeat(GetSeatPosition(i), GetSeatHeading(i));
        } else { // died on board, and has respawned elsewhere
            mSeats[i].occupant = -1;
            mHovering = mHovering || (human && human->IsLocalPlayerControlled());
        }
    }
}

void SimHelicopter::DragRope()
{
    if (!mHasRopePoint) {
        return;
    }
    const BFVector3 point = GetPosition() + mRopeOffset;
    auto* rope = dynamic_cast<SimSoftBody*>(OzeSimulationMgr::Get()->GetSimObjectFromID(mRope));
    rope = rope ? rope : SimSoftBody::FindRope(point);
    if (rope) {
        mRope = rope->GetObjectID();
        rope->SetAnchor(point, 0);
    }
}

void SimHelicopter::Update()
{
    if (HasFlag(kOutOfWorld) || !mBodyNode) {
        return;
    }
    if (mContinueCount > 0 && !HasFlag(kAnimating) && !mPathLengths.empty()) {
        --mContinueCount;
        StartPath(std::uint16_t((mPathIndex + 1u) % mPathLengths.size()));
        SetAnimating(true);
    }
    SimDynamic::Update();
    if (HasFlag(kAnimating)) {
        PlaceRotorWash();
    }
    if (mHovering) {
        Hover();
    }
    MarkMoved();
    MoveSeats();
    mGun.Update(*this, *mBodyNode);
    SyncBodiesToNodes(); // also while hovering, as its gun turns
    DragRope();
}

void SimHelicopter::RegisterMessageHandlers()
{
    SimDynamic::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimHelicopter::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimDynamic::UnregisterMessageHandlers();
}

void SimHelicopter::HandleMessage(const BFGameMessage& message)
{
    std::int32_t id = -1;
    BFVector3 target;
    switch (message.GetID()) {
    case kMsgBoardHelicopter:
        if (message.Get(1, id)) {
            if (SimHuman* const human = SimQueries::GetSimHumanFromID(id)) {
                Board(*human);
            }
        }
        break;
    case kMsgLeaveHelicopter:
        Leave(message);
        break;
    case kMsgContinueHelicopterPath:
        ++mContinueCount;
        BFErrorRecord("SimHelicopter::ProcessMessage")
            << "Continue path, current path " << mPathIndex << " counter " << mContinueCount << '\n';
        break;
    case kMsgHelicopterStartShooting:
        mGun.Start();
        break;
    case kMsgHelicopterStopShooting:
        mGun.Stop();
        break;
    case kMsgHelicopterTarget:
        if (message.Get(1, target)) {
            mGun.Aim(target);
        }
        break;
    default:
        SimDynamic::HandleMessage(message);
    }
}

void SimHelicopter::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    for (const Seat& seat : mSeats) {
        WriteBytes(out, seat.occupant);
    }
    WriteBytes(out, mHovering);
    WriteBytes(out, mPathIndex);
    WriteBytes(out, mContinueCount);
    mGun.WriteBin(out);
}

void SimHelicopter::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    if (!in) {
        return;
    }
    mRope = -1;
    for (Seat& seat : mSeats) {
        ReadBytes(in, seat.occupant);
    }
    mHovering = ReadBytes<std::uint8_t>(in);
    const auto path = ReadBytes<std::uint16_t>(in);
    ReadBytes(in, mContinueCount);
    mGun.ReadBin(in);
    if (path < mPathLengths.size()) {
        mPathIndex = path;
        mAnimationLength = mPathLengths[path];
        SetFlag(kLoops, mAnimationLength == kEndless);
    }
    mRotorWash.SetRegistered(!HasFlag(kOutOfWorld));
    PlaceRotorWash();
}
