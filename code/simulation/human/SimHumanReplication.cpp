// How the other machines follow a person. Its owner sends what has changed; they apply it in order and steer
// to the place that it names.
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFClockMgr.h"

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
        return; // of an earlier life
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
           (mState.mControls.IsMoving() && now - mReplica.mLastKeyFrame >= kOnTheWay);
}

bool SimHuman::StateChanged(const SimHumanState& state, const SimHumanState& last) const
{
    constexpr float kFar = 2, kTurned = kBFPi / 36, kInterval = 0.35f, kPlayerInterval = 0.15f;
    const HumanControls &now = state.mControls, &before = last.mControls;
    if (!IsInWorld()) {
        return false;
    }
    if (now.mEvents != 0 || now.mRoom != before.mRoom || now.mGesture != before.mGesture ||
        now.mAlertness != before.mAlertness || now.mMotionRequest != before.mMotionRequest ||
        BFVector3::DistanceSquared(now.mPosition, before.mPosition) > kFar * kFar) {
        return true;
    }
    const float interval = !IsNotPlayerControlled() && now.IsMoving() ? kPlayerInterval : kInterval;
    const auto hasTurned = [](float from, float to) { return std::abs(GetTurn(from, to)) > kTurned; };
    return BFClockMgr::Get()->GetTime() - last.GetStateTime() >= interval &&
           (hasTurned(before.mBodyYaw, now.mBodyYaw) || hasTurned(before.mAimYaw, now.mAimYaw) ||
            hasTurned(before.mAimPitch, now.mAimPitch) ||
            !IsNearlyZero(now.mSpeedFactor - before.mSpeedFactor));
}

bool SimHuman::HasStateChanges() const
{
    return IsLocallyOwned() ? IsKeyframeDue() || StateChanged(mState, mReplica.mSent)
                            : StateChanged(mReplica.mReceived, mReplica.mSent);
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
    bool isApplied = false, isRefused = false, hasRested = false;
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
        if (isRefused) { // they tell how he went on from there
            replica.mTimed.clear();
        }
        const HumanControls& received = replica.mReceived.mControls;
        hasRested = !received.IsMoving() && !received.IsClimbing(); // else it would have come sooner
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
    if (isApplied) {
        constexpr float kJump = 2, kStuck = 0.5f; // something that lies differently here is in his way
        const HumanControls& received = replica.mReceived.mControls;
        const float most = hasRested ? kStuck : kJump;
        CorrectToNetState(IsLocallyOwned() || received.mRoom != mState.mControls.mRoom ||
                          BFVector3::DistanceSquared(GetPosition(), received.mPosition) > most * most);
    }
    if (isRefused && IsAuthority(kPlayersTeam)) {
        SetNetDirty(true); // its owner gets the place that holds here
    }
}

// What he has done holds wherever he is: who has let go of a key must not walk on. But until his owner knows
// of the place that holds here, it tells an old one.
bool SimHuman::ApplyUpdate(SimHumanStateUpdate& update)
{
    RegisterUpdateTime(update.GetStateTime());
    const bool isPossible =
        !IsAuthority(kPlayersTeam) || (!IsNetDirty() && update.FitsDelta(mState, mReplica.mInterval));
    if (!isPossible) {
        update.LeaveOutPlace();
        mReplica.mReceived.mControls.mPosition = mState.mControls.mPosition;
        mReplica.mReceived.mControls.mRoom = mState.mControls.mRoom;
    }
    update.ApplyTo(mReplica.mReceived);
    if (update.Fires()) { // where he aims now
        TakeNetAngles();
    }
    update.LeaveOutPlace(); // it is steered there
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

// Who stands still is seldom heard of. That tells nothing of when the next word comes once he moves.
void SimHuman::RegisterUpdateTime(float time)
{
    constexpr float kShortest = 0.1f, kPause = 0.6f;
    auto& arrivals = mReplica.mArrivals;
    if (!IsNearlyZero(time - arrivals[0])) {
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
    const HumanControls &received = mReplica.mReceived.mControls, &now = mState.mControls;
    mReplica.mHasArrived = jumps;
    if (jumps) {
        Tell(kMsgSetPosition, received.mPosition, received.mRoom, true);
        TakeNetAngles();
        return;
    }
    mReplica.mTarget = received.mPosition;
    mReplica.mTimeToTarget = mReplica.mInterval;
    mReplica.mYawRate = GetTurn(now.mAimYaw, received.mAimYaw) / mReplica.mInterval;
    mReplica.mPitchRate = (received.mAimPitch - now.mAimPitch) / mReplica.mInterval;
}

// His owner has him further on his way: what it has told of it waits for the next frame.
bool SimHuman::CanReach(const BFVector3& point) const
{
    constexpr float kReach = 4; // an arm's length, and as far as he runs until he is heard of again
    const auto isNear = [&point, this](const SimHumanState& state) {
        const BFVector3 &feet = state.mControls.mPosition, head = feet + OzeGameConstants::kUp * GetHeight();
        return BFVector3::Distance(ClosestPointOnSegment({feet, head}, point), point) < kReach;
    };
    if (IsLocallyOwned() || isNear(mState) || isNear(mReplica.mReceived)) {
        return true;
    }
    SimHumanState next = mState;
    return std::ranges::any_of(mReplica.mKeyFrames, [&](const BFRef<SimHumanStateUpdate>& update) {
        if (!update->FitsDelta(next, mReplica.mInterval)) {
            return false;
        }
        update->ApplyTo(next);
        return isNear(next);
    });
}

void SimHuman::TellOwnerOfPlace(bool turns)
{
    mReplica.mHasArrived = true;
    SetNetDirty(true);
    if (turns) { // a player keeps looking where he did otherwise
        PostToMachine(GetOwnerSlot(), kMsgSetAim, GetObjectID(), mState.mLife.mAim);
    }
}

void SimHuman::TakeNetAngles()
{
    const HumanControls& received = mReplica.mReceived.mControls;
    SetBodyYaw(received.mBodyYaw);
    SetAimYaw(received.mAimYaw);
    SetAimPitch(received.mAimPitch);
}

void SimHuman::TurnToNetState(float dt)
{
    mReplica.mHasArrived = mReplica.mTimeToTarget <= 0;
    if (mReplica.mHasArrived) {
        TakeNetAngles();
    } else {
        SetAimYaw(mState.mControls.mAimYaw + mReplica.mYawRate * dt);
        SetAimPitch(mState.mControls.mAimPitch + mReplica.mPitchRate * dt);
    }
}
