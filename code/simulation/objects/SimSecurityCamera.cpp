#include "code/simulation/objects/SimSecurityCamera.h"

#include "code/data/MissionFile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::array<std::uint16_t, 5> kHeard = {kMsgSetSecurityCameraState, kMsgSyncCameraSweep,
                                                 kMsgRequestCameraGas, kMsgReleaseCameraGas,
                                                 kMsgSetCameraBlind};
constexpr std::uint8_t kByScript = 0x80;
constexpr std::array kStateSounds = {0x520000, 0x520003, 0x520004};
constexpr float kGasPause = 30;

} // namespace

void SimSecurityCamera::InitializeFromMessage(const BFGameMessage& setup)
{
    constexpr std::size_t kGasPoint = 8;
    SimManipulatableObject::InitializeFromMessage(setup);
    if (!mNode) {
        return;
    }
    setup.Get(kGasPoint, mGasPoint);
    FindHead();
    SetFlag(kStartsAnimating, true);
    PlayStateSound();
}

void SimSecurityCamera::FindHead()
{
    std::vector<BFGroupNode*> moving;
    SimDynamic::CollectSceneNodes(moving);
    mHead = moving.empty() ? mNode.Get() : moving[0];
    BFGroupNode& head = *mHead->AsGroup();
    const BFBox box = head.GetChildrenBoundingBox(false, true);
    mViewOrigin = {box.max.x, box.GetCenter().y, box.GetCenter().z};
    mLight = {};
    head.GetHelperPointPosition("light", mLight);
}

void SimSecurityCamera::Reset()
{
    SimManipulatableObject::Reset();
    mCameraState = kSweeping;
    mIsAlarmLatched = mIsScripted = false;
    mStateTime = 0;
    mLastPhaseSync = -100;
    FindHead();
    SetAnimating(true);
    PlayStateSound();
}

// The light shows the state of the camera. It blinks while the camera sees someone.
void SimSecurityCamera::UpdateLight() const
{
    static constexpr std::array<BFColor, 3> kColours = {{{0, 1, 0, 1}, {1, 1, 0, 1}, {1, 0, 0, 1}}};
    const float time = BFClockMgr::Get()->GetTime() + mStateTime;
    const bool isDark = mCameraState == kSuspicious ? time - std::floor(time) <= 0.5f
                                                    : mCameraState == kOff && !mIsAlarmLatched;
    std::optional<BFColor> colour;
    if (!isDark) {
        colour = kColours[std::size_t(mCameraState == kOff ? kAlarmed : mCameraState)];
    }
    OzeEffectsMgr::Get()->ShowLamp(*mHead, mLight, "security_camera_light", colour);
}

BFVector3 SimSecurityCamera::GetViewDirection() const
{
    return mHead->GetWorld().TransformVector(OzeGameConstants::kForward).GetNormalized();
}

BFVector3 SimSecurityCamera::GetViewPoint() const
{
    return mHead->GetWorld().TransformPoint(mViewOrigin);
}

BFVector3 SimSecurityCamera::GetUsePoint() const
{
    constexpr float kAbove = 0.2f;
    return mHead->GetWorld().TransformPoint(mLight + kAbove * OzeGameConstants::kUp);
}

float SimSecurityCamera::GetMotionLevel() const
{
    float moving = 0, turning = 0;
    if (IsAnimating()) {
        mNode->SampleAnimation(moving, turning, true);
    }
    return IsNearlyZero(turning) ? 0 : 1;
}

void SimSecurityCamera::PlayStateSound()
{
    constexpr float kAlarmTime = 10;
    if (std::size_t(mCameraState) < kStateSounds.size()) {
        mSound.Play(kStateSounds[std::size_t(mCameraState)], GetPosition());
    }
    if (mCameraState == kAlarmed) {
        mAlarmEndTime = BFClockMgr::Get()->GetTime() + kAlarmTime;
    }
}

void SimSecurityCamera::StopSound()
{
    mSound.Release();
    mAlarmEndTime = 0;
}

void SimSecurityCamera::RequestState(State state) const
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetSecurityCameraState, GetObjectID(), std::uint8_t(state));
}

// Continues the sweep from where it stopped.
void SimSecurityCamera::ResumeSweep(float since)
{
    const float start = mAnimationStart + BFClockMgr::Get()->GetTime() - since;
    SetAnimating(true);
    mAnimationStart = start;
}

void SimSecurityCamera::ChangeState(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t word = 0;
    if (!message.Read(id, word)) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    const State before = mCameraState;
    mCameraState = State(std::clamp<std::int32_t>(word & ~kByScript, kSweeping, kOff));
    mIsScripted = (word & kByScript) && mCameraState != kSweeping;
    switch (mCameraState) {
    case kSweeping:
        if (before != kSweeping) {
            ResumeSweep(before == kOff ? mOffTime : mStateTime);
        }
        mIsAlarmLatched = false;
        PlayStateSound();
        break;
    case kSuspicious:
        mStateTime = now;
        PlayStateSound();
        break;
    case kAlarmed:
        if (before != kSuspicious) { // a suspicious camera has already stopped
            mStateTime = now;
        }
        mIsAlarmLatched = true;
        SetFlag(kAnimating, false);
        PlayStateSound();
        break;
    case kOff:
        if (before != kOff) { // if already off, keeps the time when the sweep stopped
            mOffTime = before == kSweeping ? now : mStateTime;
        }
        mIsAlarmLatched = false;
        SetFlag(kAnimating, false);
        StopSound();
        EndViews();
    }
}

void SimSecurityCamera::Manipulate(std::int32_t, std::uint8_t phase)
{
    if (phase != kUseCompleted) {
        return;
    }
    if (IsMissionPlayed()) {
        mIsUsed = true; // can't be undone
        RequestState(kOff);
    } else if (IsLocallyOwned()) {
        RequestState(mCameraState == kOff ? kSweeping : kOff);
    }
}

void SimSecurityCamera::OnTouched(const DamageInfo& damage)
{
    SimManipulatableObject::OnTouched(damage);
    StopSound();
    EndViews();
}

void SimSecurityCamera::Update()
{
    if (HasFlag(kOutOfWorld) || IsShot()) {
        return;
    }
    const BFClockMgr& clock = *BFClockMgr::Get();
    if (HasFlag(kActivates)) {
        Activate();
    }
    if (mCameraState == kSweeping) {
        UpdateAnimation(clock.GetTime());
        SyncBodiesToNodes();
    } else if (mCameraState == kAlarmed && clock.GetTime() >= mAlarmEndTime) {
        StopSound();
    }
    if (IsLocallyOwned()) {
        Watch();
    }
    mGasCooldown = std::max(mGasCooldown - clock.GetFrameTime(), 0.0f);
    UpdateLight();
    TellSensor();
}

void SimSecurityCamera::HandleGasRequest(const BFGameMessage& message) const
{
    std::int32_t id = -1, human = -1;
    const std::int32_t match = OzeStateMgr::Get()->GetGameInfo().mGameType;
    if (message.Read(id, human) && match != OzeGameInfo::kCoOpMission &&
        match != OzeGameInfo::kTerroristHunt && mGasCooldown <= 0 && mCameraState != kOff) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgReleaseCameraGas, id, human); // all machines show the pause
    }
}

void SimSecurityCamera::HandleGasRelease(const BFGameMessage& message)
{
    std::int32_t id = -1, human = -1;
    if (message.Read(id, human) && GetRoom() && mGasCooldown <= 0) {
        SimGasClouds::ReleaseGas(mGasPoint, *GetRoom(), OzeDataMgr::Get()->GetActiveMission().mVirusBomb,
                                 human);
        mGasCooldown = kGasPause;
    }
}

void SimSecurityCamera::RegisterMessageHandlers()
{
    SimManipulatableObject::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimSecurityCamera::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimManipulatableObject::UnregisterMessageHandlers();
}

void SimSecurityCamera::HandleMessage(const BFGameMessage& message)
{
    float phase = 0;
    switch (message.GetID()) {
    case kMsgSetSecurityCameraState:
        ChangeState(message);
        break;
    case kMsgSyncCameraSweep:
        if (message.Get(1, phase)) {
            mAnimationStart = BFClockMgr::Get()->GetTime() - phase;
        }
        break;
    case kMsgRequestCameraGas:
        HandleGasRequest(message);
        break;
    case kMsgReleaseCameraGas:
        HandleGasRelease(message);
        break;
    case kMsgSetCameraBlind:
        message.Get(1, mIsBlind);
        break;
    default:
        SimManipulatableObject::HandleMessage(message);
    }
}

void SimSecurityCamera::WriteBin(std::ostream& out) const
{
    SimManipulatableObject::WriteBin(out);
    WriteBytes(out, mLastSightCheck);
    WriteBytes(out, mStateTime);
    WriteBytes(out, mCameraState == kAlarmed ? mAlarmEndTime : mOffTime); // mOffTime is unused then
    WriteBytes(out, mCameraState);
    WriteBytes(out, mIsAlarmLatched);
    WriteBytes(out, mIgnoresDun);
    WriteBytes(out, mIsBlind);
    WriteBytes(out, mGasCooldown);
    WriteBytes(out, mGasPoint);
    WriteBytes(out, mIsScripted);
}

void SimSecurityCamera::ReadBin(std::istream& in)
{
    SimManipulatableObject::ReadBin(in);
    if (!in) {
        return;
    }
    FindHead();
    ReadFinite(in, mLastSightCheck);
    ReadFinite(in, mStateTime);
    ReadFinite(in, mOffTime);
    mCameraState = State(std::clamp<std::int32_t>(ReadBytes<std::int32_t>(in), kSweeping, kOff));
    mIsAlarmLatched = ReadBytes<std::uint8_t>(in);
    mIgnoresDun = ReadBytes<std::uint8_t>(in);
    mIsBlind = ReadBytes<std::uint8_t>(in);
    ReadFinite(in, mGasCooldown);
    ReadFinite(in, mGasPoint);
    mIsScripted = ReadBytes<std::uint8_t>(in);
    StopSound(); // a new camera has started a sound
    if (mCameraState == kSweeping) {
        SetFlag(kAnimating, true);
    }
    const bool isSilent = mCameraState == kAlarmed && mOffTime <= BFClockMgr::Get()->GetTime();
    if (!IsShot() && !isSilent) {
        PlayStateSound();
    }
    if (mCameraState == kAlarmed) {
        mAlarmEndTime = mOffTime;
    }
}
