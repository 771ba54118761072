#include "code/simulation/camera/SimCamera.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

SimCamera::SimCamera(std::uint8_t slot)
    : mSlot(slot), mLookDirection(OzeGameConstants::kForward), mRight(OzeGameConstants::kRight),
      mFieldOfView(OzeGameConstants::kFieldOfView)
{
    OzeMessageMgr::Get()->RegisterHandler(kMsgPlayerTakesObject,
                                          BFMemberCallback(this, &SimCamera::HandleTakeControl));
}

SimCamera::~SimCamera()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

SimHuman* SimCamera::GetHuman() const
{
    return dynamic_cast<SimHuman*>(BFGameObjectMgr::Instance()->GetObject(mHuman));
}

void SimCamera::HandleTakeControl(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    if (!message.Read(id, slot) || slot != mSlot) {
        return;
    }
    if (mHuman >= 0) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgCameraLeavesHuman, mHuman);
    }
    mHuman = id;
    if (const SimHuman* const human = GetHuman()) {
        mHeight = human->GetViewPoint().z;
        PostMessageToTeamMask0(kPlayersTeam, kMsgCameraFollowsHuman, id, mSlot);
        mMode = kEyes;
    }
}

// Steps of stairs are no jolts; what is higher is a jump.
void SimCamera::SmoothHeight(float eye, float dt)
{
    constexpr float kSharpness = 4.5f, kRate = 3.6f, kJump = 2 / kSharpness;
    const float gap = eye - mHeight;
    const float step = std::clamp(gap * kSharpness, -1.0f, 1.0f) * dt * kRate;
    mHeight = std::abs(gap) >= kJump || std::abs(step) >= std::abs(gap) ? eye : mHeight + step;
}

void SimCamera::LookFromEyes()
{
    const SimHuman* const human = GetHuman();
    BFSimRoom* const room = human ? human->FindRoomAt(human->GetViewPoint()) : nullptr;
    if (!room) {
        return;
    }
    mRoom = room;
    mLookDirection = human->GetViewDirection();
    mPosition = human->GetViewPoint();
    SmoothHeight(mPosition.z, BFClockMgr::Get()->GetFrameTime());
    mPosition.z = mHeight;
    mFieldOfView = human->mState.mLife.mFieldOfView;
}

bool SimCamera::FindRoom()
{
    constexpr float kRaise = 0.1f;
    const BFSimScene* const scene = BFSimScene::Get();
    mRoom = scene ? scene->FindRoomBelow(mPosition, true, kRaise) : nullptr;
    if (!mRoom && scene) {
        mRoom = scene->GetRoom(0);
    }
    return mRoom != nullptr;
}

void SimCamera::ShowToDisplay()
{
    const bool isUpright = IsNearlyZero(mLookDirection.x) && IsNearlyZero(mLookDirection.y);
    const BFVector3 up = isUpright ? OzeGameConstants::kRight : OzeGameConstants::kUp;
    mRight = mLookDirection.Cross(up).GetNormalized();
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    display.SetCameraPosition(mPosition);
    display.SetCameraOrientation({});
    display.SetCameraLookDirection(mLookDirection);
    display.SetCameraUpVector(up);
    display.SetCameraFOV(mFieldOfView);
    if (!mRoom && !FindRoom()) {
        BFErrorRecord("SimCamera::UpdateFollowerCameraMovement", 2107)
            << "Failed to get room for camera at location: <" << mPosition.x << ", " << mPosition.y << ", "
            << mPosition.z << ">\n";
        return;
    }
    display.SetCameraRoom(mRoom->mRoom);
    PostToLocalSlot(kMsgCameraMoved, mPosition, mLookDirection, std::int32_t(GetView()));
}

void SimCamera::UpdateFollowerCameraMovement()
{
    if (mMode == kEyes) {
        LookFromEyes();
    }
    ShowToDisplay();
}

void SimCamera::Update()
{
    UpdateFollowerCameraMovement();
}

void SimCamera::BeginFrame()
{
    OzeDisplayMgr::Get()->FitCameraToWindow(true);
    OzeDisplayMgr::Get()->RefreshCamera();
    SimHuman* const human = mMode == kEyes ? GetHuman() : nullptr;
    if (human && human->mNode && !human->mNode->IsHidden()) {
        human->mNode->SetHidden(true);
        mHiddenBody = mHuman;
    }
}

void SimCamera::EndFrame()
{
    if (std::exchange(mHiddenBody, -1) == mHuman && mHuman >= 0 && GetHuman()) {
        GetHuman()->mNode->SetHidden(false);
    }
}
