// Replication of people. The owner sends changes; other machines apply them in order and steer the person to
// the received place.
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

void TakeUpdate(SimHuman& human, const BFGameMessage& message)
{
    constexpr float kMs = 0.001f;
    BFRef<SimHumanStateUpdate> update;
    HumanReplica& replica = human.mReplica;
    if (!message.Get(1, update) || !update || !update->IsValid()) {
        message.Refuse();
        return;
    }
    if (update->GetStateTime() < float(human.mRole.mSpawnTime) * kMs) {
        return; // the update is from an earlier life
    }
    if (update->IsKeyFrame()) {
        replica.Put(replica.mKeyFrames, update);
        return;
    }
    const float last = replica.mKeyFrames.empty() ? replica.mReceived.GetStateTime()
                                                  : replica.mKeyFrames.back()->GetStateTime();
    if (update->GetStateTime() >= last) {
        replica.Put(replica.mTimed, update);
    }
}

// While a correction is on its way to the owner, places sent by the owner are outdated. After a gap in the
// connection, this machine's position is ahead of them, so the last received place may fit instead.
bool IsPossible(const SimHuman& human, const SimHumanStateUpdate& update)
{
    const HumanReplica& replica = human.mReplica;
    return !IsAuthority(kPlayersTeam) ||
           (!human.IsNetDirty() && (update.FitsDelta(human.mState, replica.mInterval) ||
                                    update.FitsDelta(replica.mReceived, replica.mInterval)));
}

// The newest place and held keys count even if earlier events were lost and are being retransmitted.
// Otherwise a person who has stopped would walk on until those arrive.
bool TakePlace(SimHuman& human, const SimHumanStateUpdate& update)
{
    HumanReplica& replica = human.mReplica;
    if (update.GetStateTime() <= replica.mArrivals[0]) {
        return false;
    }
    SimHumanState newest = replica.mReceived;
    update.ApplyTo(newest);
    const HumanControls& from = newest.mControls;
    HumanControls& to = replica.mReceived.mControls;
    constexpr std::uint16_t kTellsKeys = SimHumanStateUpdate::kKeys | SimHumanStateUpdate::kEvents;
    replica.mTellsKeys = (update.GetParts() & kTellsKeys) != 0;
    if (replica.mTellsKeys) {
        to.HoldKeys(from.mKeys);
        human.mState.mControls.HoldKeys(from.mKeys);
    }
    if (!IsPossible(human, update)) {
        return false;
    }
    human.RegisterUpdateTime(update.GetStateTime());
    to.mPosition = from.mPosition;
    to.mRoom = from.mRoom;
    to.mBodyYaw = from.mBodyYaw;
    to.mAimYaw = from.mAimYaw;
    to.mAimPitch = from.mAimPitch;
    replica.mReceived.UpdateFacing();
    return true;
}

// At this distance, the person was teleported, or the connection had a long gap.
bool IsFar(const BFVector3& from, const BFVector3& to)
{
    constexpr float kFar = 2;
    return BFVector3::DistanceSquared(from, to) > kFar * kFar;
}

// Whether a wall or a closed door is in the way.
bool IsWayBlocked(const SimHuman& human, const BFVector3& from, const BFVector3& to)
{
    constexpr BFVector3 kHip = {0, 0, 1};
    const BFVector3 way = to - from;
    const float length = way.Length();
    BFRayCastResult hit;
    return length > 0 &&
           BFSimScene::Get()->CastRay({from + kHip, way / length}, hit, length, &human, kPastPeopleRay);
}

void Turn(SimHuman& human, float heading, float aimYaw, float aimPitch)
{
    const HumanControls& controls = human.mState.mControls;
    human.SetAimPitch(aimPitch);
    if (controls.IsClimbing() || (human.mMixer && human.mMixer->IsTurningRound())) {
        return; // these motions set the heading
    }
    human.SetAimYaw(aimYaw);
    if (!controls.IsMoving() && !human.mSeat.IsTaken()) { // UpdateTurning or the seat turns the others
        human.SetBodyYaw(heading);
    }
}

// A quick turn may end here before it ends on the owner's machine. Updates sent in between must not turn the
// replica back.
void IgnoreOutdatedHeading(SimHuman& human)
{
    constexpr float kLate = 0.3f; // the owner can't really have turned back so soon
    HumanReplica& replica = human.mReplica;
    HumanControls& received = replica.mReceived.mControls;
    const float heading = human.mState.mControls.mBodyYaw;
    const bool isBeforeTurn = std::abs(GetTurn(received.mBodyYaw, replica.mTurnedFrom)) <
                              std::abs(GetTurn(received.mBodyYaw, heading));
    if (isBeforeTurn && BFClockMgr::Get()->GetTime() - replica.mTurnTime < kLate) {
        received.mBodyYaw = received.mAimYaw = heading;
        replica.mReceived.UpdateFacing();
    }
}

constexpr HumanMessageRow kRows[] = {{kMsgHumanStateUpdate, TakeUpdate}};

} // namespace

std::span<const HumanMessageRow> GetHumanReplicationMessages()
{
    return kRows;
}

bool SimHuman::IsKeyframeDue() const
{
    constexpr float kAtRest = 2, kOnTheWay = 0.5f;
    const float now = BFClockMgr::Get()->GetTime();
    return now - mReplica.mLastSent >= kAtRest ||
           IsFar(mReplica.mSent.mControls.mPosition, mState.mControls.mPosition) ||
           (mState.mControls.IsMoving() && now - mReplica.mLastKeyFrame >= kOnTheWay);
}

bool SimHuman::StateChanged(const SimHumanState& state, const SimHumanState& last) const
{
    constexpr float kTurned = kBFPi / 36, kInterval = 0.35f, kPlayerInterval = 0.15f, kRepeated = 0.5f;
    const HumanControls &now = state.mControls, &before = last.mControls;
    if (!IsInWorld()) {
        return false;
    }
    if (now.mEvents != 0 || now.mRoom != before.mRoom || now.mGesture != before.mGesture ||
        now.mAlertness != before.mAlertness || now.mMotionRequest != before.mMotionRequest) {
        return true;
    }
    const float time = BFClockMgr::Get()->GetTime();
    const bool isNew = time - last.GetEventTime() < kRepeated; // repeats updates, as events may get lost
    const float interval =
        !IsNotPlayerControlled() && (now.IsMoving() || isNew) ? kPlayerInterval : kInterval;
    const auto hasTurned = [](float from, float to) { return std::abs(GetTurn(from, to)) > kTurned; };
    return time - last.GetStateTime() >= interval &&
           (isNew || hasTurned(before.mBodyYaw, now.mBodyYaw) || hasTurned(before.mAimYaw, now.mAimYaw) ||
            hasTurned(before.mAimPitch, now.mAimPitch) ||
            !IsNearlyZero(now.mSpeedFactor - before.mSpeedFactor));
}

bool SimHuman::HasStateChanges() const
{
    if (IsLocallyOwned()) {
        return IsKeyframeDue() || StateChanged(mState, mReplica.mSent);
    }
    const bool isNews =
        mReplica.mReceived.mControls.mEvents != 0 || mReplica.mArrivals[0] != mReplica.mSent.GetStateTime();
    return IsInWorld() && isNews; // the owner's updates are passed on at once
}

BFRef<BFObjectStateUpdate> SimHuman::MakeStateUpdate()
{
    const auto update = BFRef<SimHumanStateUpdate>::Take(new SimHumanStateUpdate);
    const bool isKeyFrame = IsLocallyOwned() && IsKeyframeDue();
    if (!update->Compute(IsLocallyOwned() ? mState : mReplica.mReceived, mReplica.mSent)) {
        return {};
    }
    if (isKeyFrame) {
        update->MakeKeyFrame();
    }
    update->ApplyTo(mReplica.mSent);
    if (!IsLocallyOwned()) { // nothing new until the owner's next update
        mReplica.mSent.SetTimes(mReplica.mArrivals[0], update->GetEventTime());
    }
    HumanControls& received = mReplica.mReceived.mControls;
    received.mEvents = received.mKeysSet = received.mKeysCleared = 0;
    mReplica.mLastSent = BFClockMgr::Get()->GetTime();
    if (update->IsKeyFrame()) {
        mReplica.mLastKeyFrame = mReplica.mLastSent;
    }
    return BFRef<BFObjectStateUpdate>(update);
}

void SimHuman::ProcessStateUpdates()
{
    HumanReplica& replica = mReplica;
    if (IsDead()) {
        replica.mKeyFrames.clear();
        return;
    }
    bool isApplied = false, isRefused = false;
    const auto use = [&](SimHumanStateUpdate& update) {
        if (ApplyUpdate(update)) {
            isApplied = true;
        } else {
            isRefused = true;
            DropTimedUpdates(update);
        }
    };
    if (!replica.mKeyFrames.empty()) {
        const BFRef<SimHumanStateUpdate> update = replica.mKeyFrames.front();
        replica.mKeyFrames.pop_front();
        use(*update);
        if (isRefused) { // later updates continue from the rejected place
            replica.mTimed.clear();
        }
    }
    // Key frames pile up during a gap in the connection. Their places count at once, their events one by one.
    if (!IsLocallyOwned()) {
        for (const BFRef<SimHumanStateUpdate>& update : replica.mKeyFrames) {
            isApplied |= TakePlace(*this, *update);
        }
    }
    if (!replica.mTimed.empty() && TakePlace(*this, *replica.mTimed.back())) {
        isApplied = true;
    }
    const auto isDue = [&replica](const BFRef<SimHumanStateUpdate>& timed) {
        return timed->GetEventTime() <= replica.mReceived.GetEventTime();
    };
    for (auto timed = std::ranges::find_if(replica.mTimed, isDue); timed != replica.mTimed.end();
         timed = std::ranges::find_if(replica.mTimed, isDue)) {
        const BFRef<SimHumanStateUpdate> update = *timed;
        replica.mTimed.erase(timed);
        if (update->GetEventTime() == replica.mReceived.GetEventTime() &&
            update->GetStateTime() > replica.mReceived.GetStateTime()) {
            use(*update);
        }
    }
    // The next key frame may have a newer place that couldn't be taken above.
    const bool isNewest =
        replica.mKeyFrames.empty() || replica.mKeyFrames.front()->GetStateTime() <= replica.mArrivals[0];
    if (isApplied && isNewest) {
        const HumanControls& received = replica.mReceived.mControls;
        const bool isBeyond = received.mRoom != mState.mControls.mRoom &&
                              IsWayBlocked(*this, GetPosition(), received.mPosition);
        CorrectToNetState(IsLocallyOwned() || isBeyond || IsFar(GetPosition(), received.mPosition));
    }
    if (isRefused && IsAuthority(kPlayersTeam)) {
        SetNetDirty(true); // sends the valid place to the owner
    }
}

// Events count even if the place is rejected: a person whose keys were released must not walk on.
bool SimHuman::ApplyUpdate(SimHumanStateUpdate& update)
{
    HumanControls& received = mReplica.mReceived.mControls;
    const float time = update.GetStateTime();
    // Newer places have arrived since, unless the time is before the last update: then it is a correction by
    // the host, whose clock may be behind the owner's.
    const bool isLate = time <= mReplica.mArrivals[0] && time > mReplica.mReceived.GetStateTime();
    const bool isPossible = isLate || IsPossible(*this, update);
    if (!isLate) {
        RegisterUpdateTime(time);
    }
    if (!isPossible) {
        received.mPosition = mState.mControls.mPosition;
        received.mRoom = mState.mControls.mRoom;
    }
    if (isLate || !isPossible) {
        update.LeaveOutPlace();
    }
    if (isLate && mReplica.mTellsKeys) {
        update.ReplaceKeys(received.mKeys); // keys may have been released since
    }
    update.ApplyTo(mReplica.mReceived);
    if (update.Fires()) { // shots need the current aim
        TakeNetAngles();
    }
    update.LeaveOutPlace(); // the person is steered there instead
    update.ApplyAsMessages();
    return isPossible;
}

void SimHuman::DropTimedUpdates(const SimHumanStateUpdate& update)
{
    float latest = update.GetStateTime();
    std::erase_if(mReplica.mTimed, [this, &update, &latest](const BFRef<SimHumanStateUpdate>& timed) {
        if (timed->GetEventTime() > update.GetEventTime()) {
            return false;
        }
        if (timed->GetStateTime() > latest) {
            latest = timed->GetStateTime();
            RegisterUpdateTime(latest);
        }
        return true;
    });
}

// Updates are rare while a person stands still. Such pauses say nothing about the interval while moving.
void SimHuman::RegisterUpdateTime(float time)
{
    constexpr float kShortest = 0.1f, kPause = 0.6f, kTrail = 3, kMostLateness = 0.3f;
    auto& arrivals = mReplica.mArrivals;
    const bool isFirst = arrivals[0] == 0; // in this life, so there is no delay to compare with
    const float delay = BFClockMgr::Get()->GetTime() - time, last = std::exchange(mReplica.mDelay, delay);
    mReplica.mLateness = isFirst ? 0 : std::clamp(delay - last, 0.0f, kMostLateness);
    if (!IsNearlyZero(time - arrivals[0])) {
        mReplica.mTrail.push_back({time, mReplica.mReceived.mControls.mPosition});
        std::erase_if(mReplica.mTrail,
                      [time](const auto& step) { return std::abs(time - step.time) > kTrail; });
        std::ranges::move_backward(arrivals.begin(), arrivals.end() - 1, arrivals.end());
        arrivals[0] = time;
    } else if (!std::exchange(mReplica.mIsCrowded, true)) {
        BFErrorRecord("SimHuman::RegisterUpdateTime") << "Got multiple updates in one frame!\n";
    }
    float sum = 0;
    int count = 0;
    for (std::size_t i = 1; i < arrivals.size(); ++i) {
        const float interval = arrivals[i - 1] - arrivals[i];
        if (interval > 0 && interval <= kPause) {
            sum += interval;
            ++count;
        }
    }
    mReplica.mInterval = std::max(kShortest, sum / float(std::max(count, 1)));
}

void SimHuman::CorrectToNetState(bool jumps)
{
    constexpr float kCatchUp = 5;   // metres per second, on top of the person's own speed
    constexpr float kHeldUp = 0.3f; // metres behind
    HumanControls& received = mReplica.mReceived.mControls;
    const HumanControls& now = mState.mControls;
    mReplica.mHasArrived = jumps;
    if (jumps) {
        Tell(kMsgSetPosition, received.mPosition, received.mRoom, true);
        TakeNetAngles();
        return;
    }
    IgnoreOutdatedHeading(*this);
    // The person has moved on since a retransmitted update was sent. The host passes on the corrected place.
    const BFVector3 next =
        received.mPosition + ComputeVelocity(mReplica.mReceived) * std::exchange(mReplica.mLateness, 0.0f);
    if (received.IsMoving() && !IsWayBlocked(*this, received.mPosition, next)) {
        received.mPosition = next;
    }
    mReplica.mTarget = received.mPosition;
    const float distance = BFVector3::Distance(GetPosition(), mReplica.mTarget);
    // Only the AI squeezes past things. Players run on against them, where a slim copy would slip into gaps.
    SetSideShape(IsNotPlayerControlled() && distance > kHeldUp);
    const float time = std::max(mReplica.mInterval, distance / kCatchUp);
    mReplica.mTimeToTarget = time;
    mReplica.mBodyYawRate = GetTurn(now.mBodyYaw, received.mBodyYaw) / time;
    mReplica.mYawRate = GetTurn(now.mAimYaw, received.mAimYaw) / time;
    mReplica.mPitchRate = (received.mAimPitch - now.mAimPitch) / time;
}

// The owner may be further on, with updates still waiting here for the next frame. Retransmitted shots may
// come from a place that the person has left.
bool SimHuman::CanReach(const BFVector3& point) const
{
    constexpr float kReach = 4; // an arm's length, and as far as people run between updates
    const auto isNear = [&point, this](const BFVector3& feet) {
        const BFVector3 head = feet + OzeGameConstants::kUp * GetHeight();
        return BFVector3::Distance(ClosestPointOnSegment({feet, head}, point), point) < kReach;
    };
    if (IsLocallyOwned() || isNear(GetPosition()) || isNear(mReplica.mReceived.mControls.mPosition) ||
        std::ranges::any_of(mReplica.mTrail, isNear, &HumanReplica::Step::place)) {
        return true;
    }
    SimHumanState next = mState;
    return std::ranges::any_of(mReplica.mKeyFrames, [&](const BFRef<SimHumanStateUpdate>& update) {
        if (!update->FitsDelta(next, mReplica.mInterval)) {
            return false;
        }
        update->ApplyTo(next);
        return isNear(next.mControls.mPosition);
    });
}

void SimHuman::TellOwnerOfPlace(bool turns)
{
    mReplica.mHasArrived = true;
    mReplica.mReceived.mControls.mPosition = mState.mControls.mPosition;
    mReplica.mReceived.mControls.mRoom = mState.mControls.mRoom;
    SetNetDirty(true);
    if (turns) { // otherwise players keep their direction of view
        PostToMachine(GetOwnerSlot(), kMsgSetAim, GetObjectID(), mState.mLife.mAim);
    }
}

void SimHuman::KeepReplicaTurned(float from)
{
    if (!IsLocallyOwned() && !mState.mControls.IsClimbing()) {
        mReplica.mTurnTime = BFClockMgr::Get()->GetTime();
        mReplica.mTurnedFrom = from;
        CorrectToNetState(false);
    }
}

void SimHuman::TakeNetAngles()
{
    const HumanControls& received = mReplica.mReceived.mControls;
    Turn(*this, received.mBodyYaw, received.mAimYaw, received.mAimPitch);
}

void SimHuman::TurnToNetState(float dt)
{
    constexpr float kStuck = 0.5f; // metres; an object that lies elsewhere on this machine may block the way
    const HumanControls& received = mReplica.mReceived.mControls;
    mReplica.mHasArrived = mReplica.mTimeToTarget <= 0;
    if (mReplica.mHasArrived) {
        const bool isElsewhere = received.mRoom != mState.mControls.mRoom ||
                                 BFVector3::Distance(GetPosition(), mReplica.mTarget) > kStuck;
        if (isElsewhere && !received.IsMoving() && !mSeat.IsTaken()) {
            CorrectToNetState(true);
        } else {
            TakeNetAngles();
        }
    } else {
        const HumanControls& now = mState.mControls;
        dt = std::min(dt, mReplica.mTimeToTarget); // must not turn past the received angles
        Turn(*this, now.mBodyYaw + mReplica.mBodyYawRate * dt, now.mAimYaw + mReplica.mYawRate * dt,
             now.mAimPitch + mReplica.mPitchRate * dt);
    }
}
