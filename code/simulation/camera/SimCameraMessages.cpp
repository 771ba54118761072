// Handles the messages that control a camera.
#include "code/data/ItemData.h"
#include "code/data/MissionFile.h"
#include "code/data/PlanStep.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>

namespace {

constexpr float kShakeAmplitude = 0.1f, kShakeLength = 1, kShakePeriod = 0.1f; // for a nearby explosion
constexpr float kZoomLevels[] = {1, 6, 20};

bool IsReleased(const BFGameMessage& message) // some keys only take effect on release
{
    bool isPressed = true;
    return message.Get(0, isPressed) && !isPressed;
}

void Boom(const BFConsoleVariable*, int argc, const char* const* argv)
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    SimCamera* const camera = simulation ? simulation->GetCamera(0) : nullptr;
    if (!camera) {
        return;
    }
    if (argc == 4) {
        const auto read = [argv](int index) { return std::strtof(argv[index], nullptr); };
        camera->StartShake(read(1), read(2), read(3));
    } else {
        camera->StartShake(kShakeAmplitude, kShakeLength, kShakePeriod);
    }
}

const BFConsoleCommand kBoom("boom", Boom);

} // namespace

SimCamera::SimCamera(std::uint8_t slot)
    : mSlot(slot), mWeaponView(std::make_unique<FPWMotionControlMixer>(GetView()))
{
    using C = SimCamera;
    static constexpr BFHandlerRow<C> kRows[] = {
        {kMsgMoveForward, &C::HandleKey},
        {kMsgMoveBackward, &C::HandleKey},
        {kMsgStepLeft, &C::HandleKey},
        {kMsgStepRight, &C::HandleKey},
        {kMsgPeekLeft, &C::HandleKey},
        {kMsgPeekRight, &C::HandleKey},
        {kMsgAxisForward, &C::HandleAxis},
        {kMsgAxisSide, &C::HandleAxis},
        {kMsgLookPitch, &C::HandleTurn},
        {kMsgLookYaw, &C::HandleTurn},
        {kMsgCycleCameraView, &C::HandleCycle},
        {kMsgCameraZoomIn, &C::HandleZoom},
        {kMsgCameraZoomOut, &C::HandleZoom},
        {kMsgPlayerTakesObject, &C::HandleTakeControl},
        {kMsgSpectateSlot, &C::HandleSpectateSlot},
        {kMsgPlayerHumanDied, &C::HandleHumanSlotKnown},
        {kMsgPlayerSpawned, &C::HandleResetView},
        {kMsgRequestCameraView, &C::HandleViewRequest},
        {kMsgThirdPersonTransition, &C::HandleTransition},
        {kMsgExplosionEffect, &C::HandleExplosion},
        {kMsgWeaponFired, &C::HandleWeapon},
        {kMsgWeaponStopped, &C::HandleWeapon},
        {kMsgBeginRespawn, &C::HandleBeginCameraRespawnMode},
        {kMsgNextInsertionZone, &C::HandleChooseZone},
        {kMsgPreviousInsertionZone, &C::HandleChooseZone},
        {kMsgConfirmRespawn, &C::HandleConfirmRespawn},
        {kMsgCinematicEnd, &C::HandleCinematicEnd},
        {kMsgToggleScriptedCamera, &C::ToggleScriptedMode},
        {kMsgCameraPath, &C::StartScript},
        {kMsgCameraPathSpline, &C::StartScript},
        {kMsgCameraRotate, &C::StartScript},
        {kMsgCameraLookAt, &C::StartScript},
        {kMsgCameraTrackObject, &C::StartScript},
        {kMsgCameraZoom, &C::StartScript},
        {kMsgCameraFollowObject, &C::StartScript},
        {kMsgToggleOrbitCamera, &C::ToggleOrbitMode},
        {kMsgToggleCameraAttach, &C::ToggleAttach},
        {kMsgRecentreCamera, &C::RecenterAttach},
    };
    RegisterHandlers(*this, kRows);
}

SimCamera::~SimCamera()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
    sIsFlying = false;
}

void SimCamera::SetViewMode(Mode mode)
{
    if (mCovered && mode != kScriptedView) { // during a scene: applies after it
        mCovered->mMode = mode;
        return;
    }
    mMode = mode;
    mView.mNear = mView.mFar = 0;
    sIsFlying = mode == kFly || mode == kOrbit;
    if (mode < kFly) {
        mZoom = 1;
    }
    mChase = {};
}

void SimCamera::CycleViewMode()
{
    mTransition = {};
    SetViewMode(mMode < kChase ? Mode(mMode + 1) : kEyes);
}

void SimCamera::SetDisplayVisible(bool on)
{
    if (mHidesDisplay == !on) {
        return;
    }
    mHidesDisplay = !on;
    PostToLocalSlot(kMsgSetHudVisible, GetView(), on);
    if (ShellRoot* const interface = ShellRoot::Get()) {
        interface->SetHUDInnerPanelVisible(on);
    }
}

// Selects the controls for the current view. A scene keeps its own until it ends.
void SimCamera::GiveKeys() const
{
    if (!mCovered) {
        SendLocalNotification(GetViewMode(), GetView());
    }
}

void SimCamera::ResetToFirstPerson()
{
    mHeight = mView.mPosition.z;
    mTransition = {};
    SetDisplayVisible(true);
    SetViewMode(kEyes);
    TellTransition(false);
    GiveKeys();
}

void SimCamera::StartDeathView(float length, const BFVector3& target)
{
    SetDisplayVisible(false);
    mKick.Stop();
    mTransition = {.mIsRunning = true, .mLength = std::max(length, 0.0f), .mTarget = target};
    SetViewMode(kDeathView);
    if (const SimHuman* const human = GetHuman(); human && length < 0) {
        mView.mPosition = target;
        mView.mLookDirection = human->mState.mLife.mFacing;
        FindRoom();
    }
    TellTransition(true);
    GiveKeys();
}

void SimCamera::StartRespawnView()
{
    mTransition = {};
    mKick.Stop();
    mShake.Stop();
    SetDisplayVisible(true); // the HUD has the buttons to choose another zone
    SetViewMode(kRespawnView);
    TellTransition(false);
    GiveKeys();
}

void SimCamera::StartShake(float amplitude, float length, float period)
{
    if (mMode != kScriptedView && mMode != kRespawnView) {
        mShake.Start(amplitude, period, length);
    }
}

void SimCamera::ZoomIn()
{
    const auto next = std::ranges::find_if(
        kZoomLevels, [this](float level) { return level - OzeGameConstants::kZoomTolerance > mZoom; });
    SetZoom(next == std::end(kZoomLevels) ? kZoomLevels[0] : *next);
}

void SimCamera::ZoomOut()
{
    const auto next = std::find_if(std::rbegin(kZoomLevels), std::rend(kZoomLevels), [this](float level) {
        return level + OzeGameConstants::kZoomTolerance < mZoom;
    });
    SetZoom(next == std::rend(kZoomLevels) ? *std::rbegin(kZoomLevels) : *next);
}

void SimCamera::SetZoom(float zoom)
{
    mZoom = zoom;
    mTargetFieldOfView = 2 * std::atan(std::tan(OzeGameConstants::kFieldOfView / 2) / zoom);
}

// The AI sends the same key messages for its people.
bool SimCamera::IsFromPlayer(const BFGameMessage& message) const
{
    std::int32_t id = -1;
    return mHuman >= 0 && message.Get(0, id) && id == mHuman;
}

void SimCamera::SetKeys(std::uint8_t keys, bool on)
{
    mKeys = std::uint8_t(on ? mKeys | keys : mKeys & ~keys);
}

void SimCamera::HandleKey(const BFGameMessage& message)
{
    static constexpr std::pair<std::uint16_t, Key> kKeys[] = {
        {kMsgMoveForward, kForward}, {kMsgMoveBackward, kBack}, {kMsgStepLeft, kLeft},
        {kMsgStepRight, kRight},     {kMsgPeekLeft, kUp},       {kMsgPeekRight, kDown}};
    bool isPressed = false;
    if (IsFromPlayer(message) && message.Get(1, isPressed)) {
        const auto* const row =
            std::ranges::find(kKeys, message.GetID(), &std::pair<std::uint16_t, Key>::first);
        SetKeys(row->second, isPressed);
    }
}

void SimCamera::HandleAxis(const BFGameMessage& message)
{
    float value = 0;
    if (IsFromPlayer(message) && message.Get(1, value)) {
        const bool isForward = message.GetID() == kMsgAxisForward;
        SetKeys(isForward ? kForward : kRight, value > 0);
        SetKeys(isForward ? kBack : kLeft, value < 0);
    }
}

void SimCamera::HandleTurn(const BFGameMessage& message)
{
    float angle = 0;
    if (mMode < kFly || !IsFromPlayer(message) || !message.Get(1, angle)) {
        return;
    }
    BFQuaternion& orientation = mMode == kFly && GetRidden() ? mRide.mOrientation : mView.mOrientation;
    if (message.GetID() == kMsgLookPitch) {
        orientation *= BFQuaternion().SetFromAxisAngle(OzeGameConstants::kRight, -angle / mZoom);
    } else {
        orientation = BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, angle / mZoom) * orientation;
    }
}

void SimCamera::HandleCycle(const BFGameMessage& message)
{
    if (bool isPressed = false; message.Get(0, isPressed) && isPressed) {
        CycleViewMode();
    }
}

void SimCamera::HandleZoom(const BFGameMessage& message)
{
    if (bool isPressed = false; message.Get(0, isPressed) && isPressed) {
        message.GetID() == kMsgCameraZoomIn ? ZoomIn() : ZoomOut();
    }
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
    mChase = {};
    if (const SimHuman* const human = GetHuman()) {
        mFollowedSlot = BFGameObject::kNoSlot;
        mHeight = human->GetViewPoint().z;
        PostMessageToTeamMask0(kPlayersTeam, kMsgCameraFollowsHuman, id, mSlot);
        if (human->IsDead() && !BFGameStateMgr::Get()->IsMultiplayer()) { // saved games contain no bodies
            constexpr float kEyeHeight = 1.6f;
            StartDeathView(-1, human->GetPosition() + OzeGameConstants::kUp * kEyeHeight);
        } else if (mMode != kEyes) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgRequestCameraView, mSlot, std::int32_t(kEyes));
        }
    }
}

void SimCamera::HandleSpectateSlot(const BFGameMessage& message)
{
    std::uint8_t slot = 0, followed = BFGameObject::kNoSlot;
    if (message.Read(slot, followed) && slot == mSlot && followed != mSlot && followed < kPlayerSlotCount) {
        mFollowedSlot = followed;
        mHuman = -1;
        ResetToFirstPerson();
    }
}

void SimCamera::HandleHumanSlotKnown(const BFGameMessage& message)
{
    std::int32_t id = -1;
    const OzeSimController* const human =
        message.Read(id) ? OzeSimulationMgr::Get()->GetSimObjectFromID(id) : nullptr;
    if (human && mFollowedSlot != BFGameObject::kNoSlot && human->GetControllerSlot() == mFollowedSlot) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgSpectateSlot, mSlot, mFollowedSlot);
    }
}

void SimCamera::HandleResetView(const BFGameMessage& message)
{
    if (std::uint8_t slot = 0; message.Get(0, slot) && slot == mSlot) {
        ResetToFirstPerson();
    }
}

void SimCamera::HandleViewRequest(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::int32_t view = -1;
    if (!message.Get(0, slot) || !message.Get(1, view) || slot != mSlot) {
        return;
    }
    float length = 0;
    BFVector3 target;
    if (view == kEyes) {
        ResetToFirstPerson();
    } else if (view == kDeathView && message.Get(2, length) && message.Get(3, target)) {
        StartDeathView(length, target);
    } else if (view == kObjectView) {
        SetViewMode(kObjectView);
        GiveKeys();
    } else if (view == kRespawnView) {
        StartRespawnView();
    }
}

void SimCamera::HandleTransition(const BFGameMessage& message)
{
    std::int32_t id = -1;
    bool isOut = false;
    float length = 0, distance = 0, height = 0;
    if (IsMultiplayerSlotView() || !message.Get(0, id) || id != mHuman || !message.Get(1, isOut) ||
        !message.Get(2, length) || (isOut && !(message.Get(3, distance) && message.Get(4, height)))) {
        return;
    }
    const Mode mode = isOut ? kSwingOut : kEyes;
    if (mode == (mCovered ? mCovered->mMode : mMode)) {
        return;
    }
    const SimHuman* const human = GetHuman();
    if (isOut) {
        mTransition = {.mHeight = height, .mDistance = distance, .mUsed = human ? human->mUse.mObject : -1};
    }
    mTransition.mIsRunning = true;
    mTransition.mLength = length;
    mTransition.mTime = isOut ? 0 : length;
    SetDisplayVisible(!isOut || (human && human->mUse.mObject != -1)); // shows the progress of work
    TellTransition(true);
    SetViewMode(mode);
}

void SimCamera::HandleExplosion(const BFGameMessage& message)
{
    constexpr float kRange = 30;
    BFVector3 place;
    const float nearness =
        message.Get(0, place) ? 1 - BFVector3::Distance(place, mView.mPosition) / kRange : 0;
    if (nearness > 0) {
        StartShake(nearness * kShakeAmplitude, kShakeLength, kShakePeriod);
    }
}

// The player's own weapon shakes the view while it fires.
void SimCamera::HandleWeapon(const BFGameMessage& message)
{
    static constexpr float kAmplitudes[] = {0.0025f, 0.01f, 0.02f, 0.04f, 0.005f, 0.015f, 0.02f};
    constexpr float kPeriod = 0.12f, kLongest = 0.12f, kBurst = 3, kEndless = 1e6f;
    std::int32_t id = -1;
    const SimHuman* const human = message.Get(0, id) && id == mHuman ? GetHuman() : nullptr;
    if (!human) {
        return;
    }
    if (message.GetID() == kMsgWeaponStopped) {
        mKick.Stop();
        return;
    }
    const BFBaseOptions* const options = BFGameStateMgr::Get()->GetOptions();
    const Firearm* const gun = human->mInventory.GetSelectedWeapon();
    if (!gun || human->IsActiveAndFlagged() || IsMultiplayerSlotView() ||
        (options && !options->mGame.mEnableGunfireCameraShake)) {
        return;
    }
    const auto kind = std::min(std::size_t(gun->GetGun().mWeaponClass), std::size(kAmplitudes) - 1);
    const std::uint8_t mode = gun->GetFireMode();
    const float shots = mode == RateOfFireSelector::kFullAuto ? kEndless
                        : mode == RateOfFireSelector::kBurst  ? kBurst
                                                              : 1;
    mKick.Start(kAmplitudes[kind], kPeriod, shots * std::min(gun->GetShotInterval(), kLongest));
}

void SimCamera::HandleBeginCameraRespawnMode(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    auto& [company, platoon, team] = mRespawn.mUnit;
    if (!message.Get(0, slot) || slot != mSlot || !message.Read(slot, company, platoon, team)) {
        return;
    }
    mHuman = -1;
    mChase = {};
    mRespawn.mIsPending = true;
    PostMessageToTeamMask0(kPlayersTeam, kMsgRequestCameraView, mSlot, std::int32_t(kRespawnView));
    const int side = FindInsertionZones(mSlot);
    if (mRespawn.mZones.empty()) {
        BFErrorRecord("SimCamera::HandleBeginCameraRespawnMode", 4031)
            << "No insertion zones for MPSide " << side << '\n';
        return;
    }
    mRespawn.mDelay = RespawnChoice::kDelay;
}

int SimCamera::FindInsertionZones(std::uint8_t slot)
{
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const int side = game.mGameType == OzeGameInfo::kFreeForAll ? -1 : game.GetTeamOfSlot(slot);
    mRespawn.mZones = OzeDataMgr::Get()->GetActiveMission().mLists.GetInsertionZones(side);
    mRespawn.mZone = mRespawn.mZone < mRespawn.mZones.size() ? mRespawn.mZone : 0;
    return side;
}

bool SimCamera::IsForView(const BFGameMessage& message) const
{
    std::int32_t player = 0; // the player who pressed the key or button
    message.Get(2, player);
    return player == GetView();
}

void SimCamera::HandleChooseZone(const BFGameMessage& message)
{
    if (IsForView(message)) {
        message.GetID() == kMsgNextInsertionZone ? mRespawn.ChooseNext() : mRespawn.ChoosePrevious();
    }
}

void SimCamera::HandleConfirmRespawn(const BFGameMessage& message)
{
    if (IsForView(message)) {
        RequestRespawn();
    }
}

void SimCamera::RequestRespawn()
{
    BFVector3 place;
    float heading = 0;
    const SetupFileZoneEntry* const zone = mRespawn.GetZone();
    if (zone && std::exchange(mRespawn.mIsPending, false)) {
        zone->GetRandomPosition(place, heading);
        const auto& [company, platoon, team] = mRespawn.mUnit;
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestRespawn, mSlot, company, platoon, team, place,
                               heading);
    }
}

// After a scene in a sniper mission, the player looks through the scope again.
void SimCamera::HandleCinematicEnd(const BFGameMessage&)
{
    const SimHuman* const human = GetHuman();
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    if (human && human->IsActiveAndFlagged() && rules && rules->TestSwitch(OzeRulesMgr::kRestrictedPlayer)) {
        PostToLocalSlot(kMsgPressScope, mHuman, true);
    }
}

void SimCamera::ToggleScriptedMode(const BFGameMessage&)
{
    if (mMode == kScriptedView) {
        const Covered covered = std::exchange(mCovered, std::nullopt).value_or(Covered{mView, kEyes});
        SetView(covered.mView);
        SetViewMode(covered.mMode);
        mScript.Leave();
        GiveKeys();
    } else {
        mCovered = {mView, mMode};
        SetViewMode(kScriptedView);
    }
}

void SimCamera::StartScript(const BFGameMessage& message)
{
    constexpr float kDegree = kBFPi / 180;
    std::int32_t id = -1;
    BFVector3 vector;
    float first = 0, second = 0;
    mScript.DropUnfinished();
    switch (message.GetID()) {
    case kMsgCameraPath:
    case kMsgCameraPathSpline:
        if (message.Get(0, id)) {
            for (const SetupFilePlanEntry& plan :
                 OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFilePlanEntry>()) {
                if (plan.mScriptId == id) {
                    mScript.Play(plan);
                }
            }
        }
        break;
    case kMsgCameraRotate:
        if (message.Read(vector.x, vector.y, vector.z, first, second)) {
            mScript.Rotate(mView.mOrientation, BFQuaternion().SetFromAxisAngle(vector, first), second);
        }
        break;
    case kMsgCameraLookAt:
        if (message.Get(0, vector)) {
            SetLookAtPoint(vector);
        }
        break;
    case kMsgCameraTrackObject:
        if (message.Get(0, id)) {
            mScript.Track(id);
        }
        break;
    case kMsgCameraZoom:
        if (message.Read(first, second)) {
            mScript.Zoom(first * kDegree, std::abs(second) * kDegree);
        }
        break;
    case kMsgCameraFollowObject:
        if (message.Read(id, vector)) {
            mScript.Follow(id, vector);
        }
        break;
    }
}

void SimCamera::ToggleOrbitMode(const BFGameMessage&)
{
    SetViewMode(mMode == kOrbit ? kEyes : kOrbit);
}

// Attaches the camera to the object it looks at, or detaches it.
void SimCamera::ToggleAttach(const BFGameMessage& message)
{
    constexpr float kRange = 10000;
    if (mMode < kFly || !IsReleased(message)) {
        return;
    }
    const bool wasRiding = mRide.mObject >= 0;
    mRide = {};
    BFRayCastResult hit;
    if (!wasRiding &&
        BFSimScene::Get()->CastRay({mView.mPosition, mView.mLookDirection}, hit, kRange, nullptr, kUseRay)) {
        if (const auto* const object = dynamic_cast<OzeSimController*>(hit.mOwner)) {
            mRide.mObject = object->GetObjectID();
            mRide.mOffset = object->GetPlace().ToLocalPoint(hit.mPoint);
        }
    }
}

void SimCamera::RecenterAttach(const BFGameMessage& message)
{
    if (GetRidden() && IsReleased(message)) {
        mRide.mOffset = {};
        mRide.mOrientation = {};
    }
}
