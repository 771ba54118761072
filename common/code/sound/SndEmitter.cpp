#include "common/code/sound/SndEmitter.h"

#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndEmitterRef.h"
#include "common/code/sound/SndMgr.h"

#include <cmath>

namespace {

constexpr float kSmallestMove = 0.25f; // smaller moves don't change how it is heard
constexpr float kSmallestGain = 0.01f;

// These recordings are already as loud as possible: their events can only lower the level.
bool IsLoudEnough(const SoundEvent& event, bool isOwnSound)
{
    const BFString& name = event.mName;
    return name.Contains("frag_") || name.Contains("_explo") || name.Contains("breach") ||
           (isOwnSound && name.Contains("w_m_"));
}

} // namespace

void SndEmitter::SetPosition(const BFVector3& position)
{
    mRoom = position == mPosition ? mRoom : kNoRoom;
    mPosition = position;
    if (!HasFlags(kPositioned)) {
        SetFlags(kPositioned, true);
        mLastPosition = position;
    } else if (BFVector3::DistanceSquared(position, mLastPosition) >= kSmallestMove * kSmallestMove) {
        Update3D();
    }
}

void SndEmitter::Play()
{
    if (!HasFlags(kPositioned)) {
        return;
    }
    SetFlags(kStopped | kInaudible, false);
    SetFlags(kActive, true);
    SndMgr::Get()->Propagate(*this);
    if (!HasFlags(kInaudible)) {
        StartChannel();
    }
}

void SndEmitter::PlayDelayed(float seconds)
{
    if (seconds > 0) {
        mNextStart = BFClockMgr::Get()->GetTime() + seconds;
        SetFlags(kDelayed, true);
    } else {
        Play();
    }
}

void SndEmitter::Stop()
{
    SetFlags(kStopped, true);
    SetFlags(kDelayed | kRepeating | kPausing | kActive, false);
    StopChannel();
}

void SndEmitter::SetHeard(float gain, const std::optional<BFVector3>& opening)
{
    mGain = gain;
    mOpening = opening;
    SetFlags(kInaudible, gain <= kSmallestGain);
}

void SndEmitter::SetLevel(float db)
{
    mLevel = db;
    if (IsChannelPlaying()) {
        UpdateVolume();
    }
}

void SndEmitter::Update3D()
{
    mLastPosition = mPosition;
    if (!mEvent || !HasFlags(kActive)) {
        return;
    }
    const bool wasInaudible = HasFlags(kInaudible);
    SndMgr::Get()->Propagate(*this);
    if (HasFlags(kInaudible)) {
        StopChannel();
    } else if (wasInaudible) {
        StartChannel();
    } else {
        UpdateVolume();
    }
}

int SndEmitter::GetVolume() const
{
    const float db = float(mEvent->GetFirstVolume()) + mLevel;
    const bool isCapped = db > 0 && IsLoudEnough(*mEvent, HasFlags(kAtListener));
    return int(float(SndMgr::DbToVolume(isCapped ? 0 : db)) * GetGain() *
               SndMgr::Get()->GetDeafenFactor(*mEvent));
}

float SndEmitter::GetRolloffDb(float distance) const
{
    const float nearest = mEvent->mMinDistance == 0 ? 0.0001f : mEvent->mMinDistance;
    return -20 * std::log10(std::max(std::min(distance, mEvent->mMaxDistance), nearest) / nearest);
}

BFVector3 SndEmitter::GetHeardPosition() const
{
    return HasFlags(kAtListener) ? SndMgr::Get()->GetOwnSoundPosition() : mOpening.value_or(mPosition);
}

void SndEmitter::Reset()
{
    if (SndEmitterRef* const holder = std::exchange(mHolder, nullptr)) {
        holder->mEmitter = nullptr;
    }
    mEvent = nullptr;
    mFlags = 0;
    mOpening.reset();
    mRoom = kNoRoom;
    mSpeaker = kNobody;
    mGain = 1;
    mLevel = 0;
    mNextStart = 0;
    mFade = {};
}

void SndEmitter::FollowSpeaker()
{
    if (const std::optional<BFVector3> place = SndMgr::Get()->FindSpeaker(mSpeaker)) {
        SetPosition(*place);
    } else {
        Stop();
    }
}

void SndEmitter::TellSpeaker(bool talks) const
{
    if (HasFlags(kVoice)) {
        SndMgr::Get()->TellSpeaker(mSpeaker, talks ? mEvent : nullptr);
    }
}

void SndEmitter::Update()
{
    if (!mEvent) {
        Stop();
        return;
    }
    if (HasFlags(kFollows | kActive)) {
        FollowSpeaker();
    }
    const BFClockMgr& clock = *BFClockMgr::Get();
    const bool isDue = mNextStart <= clock.GetTime();
    if (HasFlags(kDelayed)) {
        if (isDue) {
            SetFlags(kDelayed, false);
            if (HasFlags(kRandomRepeat)) {
                SetFlags(kRepeating, true);
            } else {
                Play();
            }
        }
    } else if (HasFlags(kRepeating)) {
        if (!IsChannelPlaying()) {
            SetFlags(kRepeating, false);
            SetFlags(kPausing, true);
            mNextStart = clock.GetTime() +
                         BFRandom::GetShared().GetFloatInRange(mEvent->mRndDelayMin, mEvent->mRndDelayMax);
        }
    } else if (HasFlags(kPausing)) {
        if (isDue) {
            SetFlags(kPausing, false);
            SetFlags(kRepeating, true); // even if it is inaudible now
            Play();
        }
    } else {
        if (mFade.Step(clock.GetFrameTime())) {
            UpdateVolume();
        }
        if (mFade.IsSilent() || !(HasFlags(kInaudible) || IsChannelPlaying())) {
            Stop();
            mFade = {};
        }
    }
}
