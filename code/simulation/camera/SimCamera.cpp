// Updates a camera in each frame, and answers queries about it.
#include "code/simulation/camera/SimCamera.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

bool IsSteep(const BFVector3& direction)
{
    return IsNearlyZero(direction.x) && IsNearlyZero(direction.y);
}

} // namespace

SimHuman* SimCamera::GetHuman() const
{
    return BFGameObjectMgr::Find<SimHuman>(mHuman);
}

BFContainer* SimCamera::FindOpenMenu()
{
    ShellRoot* const root = ShellRoot::Get();
    BFContainer* const menu = root ? root->GetInGameScreen() : nullptr;
    return menu && menu->IsVisible() ? menu : nullptr;
}

OzeInputContext SimCamera::GetViewMode() const
{
    const bool isInMenu = GetView() == 0 && FindOpenMenu(); // the second player in split screen plays on
    const SimHuman* const human = GetHuman();
    return mRespawn.mIsPending                            ? kInputRespawn
           : IsMultiplayerSlotView()                      ? kInputSpectating
           : !human || isInMenu                           ? kInputMenu
           : mMode == kDeathView                          ? kInputDeathView
           : human->mView.mIsScoped                       ? kInputScoped
           : human->mVision.mMode == HumanVision::kCamera ? kInputSecurityCamera
                                                          : kInputOnFoot;
}

bool SimCamera::IsMultiplayerSlotView() const
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    return state.IsGameType7() && state.IsMultiplayer() && mFollowedSlot != BFGameObject::kNoSlot;
}

bool SimCamera::IsSinglePlayerView() const
{
    return BFGameStateMgr::Get()->IsGameType7() && !IsMultiplayerSlotView() && mRespawn.mIsPending;
}

bool SimCamera::IsFirstPersonView() const
{
    const BFBaseOptions* const options = BFGameStateMgr::Get()->GetOptions();
    return !IsMultiplayerSlotView() && options && options->mGame.mEnableFirstPersonWeapon;
}

bool SimCamera::FindRoom()
{
    constexpr float kRaise = 0.1f;
    const BFSimScene* const scene = BFSimScene::Get();
    mRoom = scene ? scene->FindRoomBelow(mView.mPosition, true, kRaise) : nullptr;
    if (!mRoom && scene) {
        mRoom = scene->GetRoom(0);
    }
    return mRoom != nullptr;
}

void SimCamera::SetView(const View& view)
{
    mView = view;
    mTargetFieldOfView = view.mFieldOfView;
    FindRoom();
}

void SimCamera::SetOrientation(const BFQuaternion& orientation)
{
    mView.mOrientation = orientation;
    mView.mLookDirection = orientation.Rotate(OzeGameConstants::kForward);
}

void SimCamera::SetLookAtPoint(const BFVector3& point)
{
    const BFVector3 way = point - mView.mPosition;
    mView.mLookDirection =
        way.IsZero() ? mView.mOrientation.Rotate(OzeGameConstants::kForward) : way.GetNormalized();
}

void SimCamera::UpdateFieldOfView()
{
    const float step = OzeGameConstants::kFieldOfViewRate * BFClockMgr::Get()->GetFrameTime();
    const float now = std::tan(mView.mFieldOfView / 2), wanted = std::tan(mTargetFieldOfView / 2);
    mView.mFieldOfView = 2 * std::atan(std::clamp(wanted, now - step, now + step));
}

SimCamera::Mode SimCamera::StepTransition()
{
    if (!mTransition.mIsRunning) {
        return mMode;
    }
    const bool isComingBack = mMode == kEyes;
    const float dt = BFClockMgr::Get()->GetFrameTime();
    mTransition.mTime = std::clamp(mTransition.mTime + (isComingBack ? -dt : dt), 0.0f, mTransition.mLength);
    if (mTransition.mTime == (isComingBack ? 0 : mTransition.mLength)) {
        mTransition.mIsRunning = false;
        TellTransition(false);
        return mMode;
    }
    return isComingBack ? kSwingOut : mMode;
}

void SimCamera::TellTransition(bool isRunning) const
{
    PostToLocalSlot(kMsgCameraTransition, GetView(), isRunning);
}

void SimCamera::AddEffects()
{
    BFVector3 offset;
    if (mMode != kScriptedView && mMode != kRespawnView) {
        offset += mShake.GetOffset(mView.mLookDirection, true);
    }
    if (mMode == kEyes && !mTransition.mIsRunning) {
        offset += mKick.GetOffset(mView.mLookDirection, false);
    }
    if (mRoom) { // the offset may lead through an opening, but not into the room behind a closed door
        BFSimRoom* const room = GetRoomBehind(mView.mPosition, mView.mPosition + offset, mRoom);
        mRoom = mRoom->mRoom->IsLinkedTo(*room->mRoom) ? room : mRoom;
    }
    mView.mPosition += offset;
    mView.mLookDirection += offset;
    mUp = OzeGameConstants::kUp;
    if (mMode == kShoulder || (mMode == kEyes && !mTransition.mIsRunning)) {
        RockWithBoat();
    }
}

void SimCamera::RockWithBoat()
{
    constexpr float kShortest = 0.1f; // seconds
    const OzeDisplayMgr::BoatMotion& boat = OzeDisplayMgr::Get()->GetBoatMotion();
    if (!boat.isOn) {
        return;
    }
    const float swing = std::sin(2 * kBFPi * BFClockMgr::Get()->GetTime() / std::max(boat.period, kShortest));
    const auto [sin, cos] = SinCos(boat.heading);
    mUp = BFVector3{boat.roll * swing * cos, boat.roll * swing * sin, 1}.GetNormalized();
    mView.mPosition.z += boat.lift * swing;
}

void SimCamera::PlaceDisplay() const
{
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    display.SetCameraPosition(mView.mPosition);
    display.SetCameraOrientation({});
    display.SetCameraLookDirection(mView.mLookDirection);
    display.SetCameraUpVector(mUp);
    display.SetCameraFOV(mView.mFieldOfView);
}

void SimCamera::ShowToDisplay()
{
    mUp = IsSteep(mView.mLookDirection) ? OzeGameConstants::kRight : mUp;
    mRight = mView.mLookDirection.Cross(mUp).GetNormalized();
    PlaceDisplay();
    SetPlanes();
    if (!mRoom && !FindRoom()) {
        const BFVector3& place = mView.mPosition;
        BFErrorRecord("SimCamera::UpdateFollowerCameraMovement", 2107)
            << "Failed to get room for camera at location: <" << place.x << ", " << place.y << ", " << place.z
            << ">\n";
        return;
    }
    OzeDisplayMgr::Get()->SetCameraRoom(mRoom->mRoom);
    PostToLocalSlot(kMsgCameraMoved, mView.mPosition, mView.mLookDirection, std::int32_t(GetView()));
}

// Applies the clipping planes of a script or zone until EndFrame, as another player's view may be next.
void SimCamera::SetPlanes()
{
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    ResetPlanes();
    if (mView.mFar > mView.mNear) {
        mUsualPlanes = {display.GetNearPlane(), display.GetFarPlane()};
        display.SetNearPlane(mView.mNear);
        display.SetFarPlane(mView.mFar);
    }
}

void SimCamera::ResetPlanes()
{
    if (const auto planes = std::exchange(mUsualPlanes, std::nullopt)) {
        OzeDisplayMgr::Get()->SetNearPlane(planes->first);
        OzeDisplayMgr::Get()->SetFarPlane(planes->second);
    }
}

void SimCamera::UpdateFollowerCameraMovement()
{
    static constexpr void (SimCamera::* kViews[])() = {// indexed by Mode
                                                       &SimCamera::LookFromEyes,
                                                       &SimCamera::LookOverShoulder,
                                                       &SimCamera::Chase,
                                                       &SimCamera::RunScript,
                                                       &SimCamera::Fly,
                                                       &SimCamera::Orbit,
                                                       &SimCamera::SwingOut,
                                                       &SimCamera::LookAtKiller,
                                                       &SimCamera::LookThroughObject,
                                                       &SimCamera::LookFromZone};
    (this->*kViews[StepTransition()])();
    AddEffects();
    ShowToDisplay();
}

void SimCamera::Update()
{
    UpdateFieldOfView();
    UpdateFollowerCameraMovement();
}

void SimCamera::RunScript()
{
    mScript.Update(*this, BFClockMgr::Get()->GetFrameTime());
}

void SimCamera::BeginFrame()
{
    OzeDisplayMgr::Get()->FitCameraToWindow(true);
    OzeDisplayMgr::Get()->RefreshCamera();
    constexpr float kHead = 0.4f; // radius of the head, where scenes and moves to third person begin
    SimHuman* const human = GetHuman();
    const bool isMoving = mTransition.mIsRunning || mMode == kScriptedView;
    const bool isInHead = isMoving
                              ? human && BFVector3::Distance(mView.mPosition, human->GetViewPoint()) < kHead
                              : mMode == kEyes;
    if (isInHead && human && human->mNode && !human->mNode->IsHidden()) {
        human->mNode->SetHidden(true);
        mHiddenBody = mHuman;
        OzeDisplayMgr::Get()->SetOwnBody(human->mNode.Get());
    }
    ShowWeaponView();
}

void SimCamera::EndFrame()
{
    ResetPlanes();
    mWeaponView->SetShown(false); // other players' views must not show it
    OzeDisplayMgr::Get()->SetOwnBody(nullptr);
    if (std::exchange(mHiddenBody, -1) == mHuman && mHuman >= 0 && GetHuman()) {
        GetHuman()->mNode->SetHidden(false);
    }
}
