// Vision devices: night vision, the squad's special vision, and security cameras.
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

namespace {

constexpr float kVisionTime = 30; // seconds until it has to recharge, which takes as long

bool IsOfSquad(const SimHuman& human) // the squad has special vision, others have cameras
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return !state.IsMultiplayer() || state.GetGameInfo().mGameType == OzeGameInfo::kCoOpMission ||
           state.GetGameInfo().GetTeamOfSlot(human.GetControllerSlot()) == OzeGameInfo::kCorvale;
}

void TellDisplay(SimHuman& human, bool on)
{
    human.Tell(kMsgSpecialVisionChanged, on);
}

void EnterSpecialVision(SimHuman& human)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    HumanVision& vision = human.mVision;
    vision.mHasChanged = true;
    vision.mMode = HumanVision::kNone;
    if (human.mView.mIsScoped || (rules && rules->TestSwitch(OzeRulesMgr::kRestrictedPlayer))) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    vision.mChargeStart =
        std::exchange(vision.mIsRecharging, false) ? 2 * now - vision.mChargeStart - kVisionTime : now;
    vision.mMode = HumanVision::kSpecial;
    TellDisplay(human, true);
}

void LeaveSpecialVision(SimHuman& human)
{
    human.mVision.mMode = HumanVision::kNone;
    human.mVision.mHasChanged = true;
    TellDisplay(human, false);
}

// The next or previous camera that works; the current one if there is no other.
void ChooseCamera(SimHuman& human, bool isNext)
{
    std::vector<std::int32_t> cameras;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const camera = dynamic_cast<const SimSecurityCamera*>(object.Get());
        if (camera && (camera->GetCameraState() != SimSecurityCamera::kOff ||
                       camera->GetObjectID() == human.mVision.mCamera)) {
            cameras.push_back(camera->GetObjectID());
        }
    }
    if (!isNext) {
        std::ranges::reverse(cameras);
    }
    const auto watched = std::ranges::find(cameras, human.mVision.mCamera);
    if (watched != cameras.end()) {
        std::rotate(cameras.begin(), watched + 1, cameras.end());
    }
    if (!cameras.empty()) {
        human.mVision.mCamera = cameras.front();
    }
}

void ShowView(SimHuman& human, SimCamera::Mode view, std::uint32_t mode)
{
    PostMessageToTeamMask0(kPlayersTeam, kMsgRequestCameraView, human.GetControllerSlot(),
                           std::int32_t(view));
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetVisionMode, human.GetObjectID(), mode);
}

void EnterCameraView(SimHuman& human)
{
    HumanVision& vision = human.mVision;
    if (vision.mCamera < 0) {
        ChooseCamera(human, true);
    }
    vision.mMode = HumanVision::kNone;
    if (vision.mCamera < 0 || human.mView.mIsScoped ||
        human.IsDoing({HumanMotionSlot::kManipulate, HumanMotionSlot::kClimb})) {
        return;
    }
    vision.mMode = HumanVision::kCamera;
    if (human.IsLocallyOwned()) {
        human.StopInput();
        ShowView(human, SimCamera::kObjectView, HumanVision::kCamera);
    }
}

void LeaveCameraView(SimHuman& human)
{
    human.mVision.mMode = HumanVision::kNone;
    if (human.IsLocallyOwned()) {
        human.mVision.mCamera = -1;
        ShowView(human, SimCamera::kEyes, HumanVision::kNone);
    }
}

void LeaveVision(SimHuman& human)
{
    if (human.mVision.mMode == HumanVision::kSpecial) {
        LeaveSpecialVision(human);
    } else if (human.mVision.mMode == HumanVision::kCamera) {
        LeaveCameraView(human);
    }
    human.mVision.mMode = HumanVision::kNone;
}

// The host decides how long a flash blinds the player.
void TellHostOfNightVision(const SimHuman& human)
{
    const bool isOn = human.mVision.mMode == HumanVision::kNight;
    PostMessageToTeamMask2(kPlayersTeam, kMsgSetVisionMode, human.GetObjectID(),
                           std::uint32_t(isOn ? HumanVision::kNight : HumanVision::kNone));
}

void ToggleNightVision(SimHuman& human, const BFGameMessage& message)
{
    if (IsPressed(message) && human.IsLocalPlayerControlled() && !human.IsDead()) {
        const bool isOn = human.mVision.mMode == HumanVision::kNight;
        LeaveVision(human);
        human.mVision.mMode = isOn ? HumanVision::kNone : HumanVision::kNight;
        TellHostOfNightVision(human);
    }
}

void ToggleSpecialVision(SimHuman& human, const BFGameMessage& message)
{
    if (!IsPressed(message) || !human.IsLocalPlayerControlled() || human.IsDead() ||
        human.mVision.mHasChanged) {
        return;
    }
    if (human.mVision.mMode > HumanVision::kNight) {
        LeaveVision(human);
    } else if (human.IsSpecialVisionUnavailable()) {
        human.mVision.mMode = HumanVision::kNone;
    } else if (IsOfSquad(human)) {
        EnterSpecialVision(human);
    } else {
        EnterCameraView(human);
    }
    TellHostOfNightVision(human);
}

void FollowVisionMode(SimHuman& human, const BFGameMessage& message) // only applies to remote players
{
    std::uint32_t mode = HumanVision::kNone;
    if (human.IsLocallyOwned() || !message.Get(1, mode) || mode > HumanVision::kCamera) {
        return;
    }
    if (human.IsPlayerOfThisMachine()) { // true in a replay, which needs the display, too
        LeaveVision(human);
        if (mode == HumanVision::kSpecial) {
            EnterSpecialVision(human);
        }
    }
    human.mVision.mMode = mode;
}

bool IsWatchingCameras(const SimHuman& human)
{
    return human.IsLocalPlayerControlled() && human.mVision.mMode == HumanVision::kCamera;
}

void ChangeCamera(SimHuman& human, const BFGameMessage& message) // sent when the key is released
{
    if (IsWatchingCameras(human)) {
        ChooseCamera(human, message.GetID() == kMsgNextSecurityCamera);
    }
}

void OperateCamera(SimHuman& human, const BFGameMessage& message)
{
    if (IsPressed(message) && IsWatchingCameras(human)) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestCameraGas, human.mVision.mCamera,
                               human.GetObjectID());
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgToggleNightVision, ToggleNightVision, true},
    {kMsgToggleSpecialVision, ToggleSpecialVision, true},
    {kMsgSetVisionMode, FollowVisionMode},
    {kMsgNextSecurityCamera, ChangeCamera, true},
    {kMsgPreviousSecurityCamera, ChangeCamera, true},
    {kMsgOperateSecurityCamera, OperateCamera, true},
};

} // namespace

std::span<const HumanMessageRow> GetHumanVisionMessages()
{
    return kRows;
}

// While in use, the charge is the share used up; afterwards, the share recharged.
void SimHuman::UpdateVisionCharge()
{
    mVision.mHasChanged = false;
    const float now = BFClockMgr::Get()->GetTime();
    if (mVision.mMode == HumanVision::kSpecial) {
        const bool isInScene = OzeSimulationMgr::IsInScene(); // a scene would use it up
        mVision.mCharge = (now - mVision.mChargeStart) / kVisionTime;
        if (mVision.mCharge >= 1 || IsDead() || isInScene) {
            LeaveSpecialVision(*this);
        }
    }
    const bool isOn = mVision.mMode == HumanVision::kSpecial;
    if (std::exchange(mVision.mWasSpecial, isOn) && !isOn && !mVision.mIsRecharging) {
        mVision.mIsRecharging = true;
        mVision.mChargeStart = now + std::min(now - mVision.mChargeStart, kVisionTime) - kVisionTime;
    }
    if (mVision.mIsRecharging) {
        mVision.mCharge = std::clamp((now - mVision.mChargeStart) / kVisionTime, 0.0f, 1.0f);
        mVision.mIsRecharging = mVision.mCharge < 1;
    }
}

bool SimHuman::IsSpecialVisionUnavailable() const
{
    return mVision.mIsRecharging && mVision.mCharge <= 0.5f;
}

float SimHuman::GetVisionCharge() const // as the display shows it
{
    const bool isUsed = !mVision.mIsRecharging && mVision.mCharge > 0 && mVision.mCharge < 1;
    return isUsed ? 1 - mVision.mCharge : mVision.mCharge;
}
