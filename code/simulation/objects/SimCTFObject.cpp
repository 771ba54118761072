// How the flag is picked up, carried, dropped and returned.
#include "code/simulation/objects/SimCTFObject.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/sound/Announcer.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::array<std::uint16_t, 3> kHeard = {kMsgReturnCaptureObject, kMsgCaptureReturnWarning,
                                                 kMsgPlaceCaptureObject};
constexpr std::uint8_t kNoItem = 255;
enum Sound : std::int32_t { kReturnIsNear = 0x4F0001, kReturned = 0x4F0002, kTakenOrDropped = 0x4F0003 };

void PlayToAll(Sound sound)
{
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->PlaySound(sound);
    }
}

} // namespace

SimHuman* SimCTFObject::GetCarryingHuman() const
{
    return SimQueries::GetSimHumanFromID(mCarrierID);
}

std::int32_t SimCTFObject::GetCarrierTeam() const
{
    if (OzeStateMgr::Get()->IsGameMode1()) {
        return BFRandom::GetShared().GetIntInRange(kFirstTeam, kSecondTeam);
    }
    const SimHuman* const carrier = GetCarryingHuman();
    return carrier ? OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(carrier->GetControllerSlot()) : -1;
}

void SimCTFObject::Reset()
{
    RestoreCarrierItem();
    SimManipulatableObject::Reset();
    mCarrierID = -1;
    mDropped = mReturnWarned = false;
    mLastTouchCheck = mDropTime = 0;
    ShowGoalIcon(true);
}

void SimCTFObject::PlaceIn(BFSimRoom* room, const BFVector3& position, const BFQuaternion& orientation)
{
    Place(position, orientation);
    if (room) {
        SetRoom(room);
    }
    if (mCarrierID < 0) {
        ActivateStateBodies();
    } else { // the bodies would push the carrier, and block shots
        RemoveStateBodies();
    }
    SyncBodiesToNodes();
}

void SimCTFObject::Manipulate(std::int32_t user, std::uint8_t phase)
{
    SimHuman* const human = SimQueries::GetSimHumanFromID(user);
    if (!human) {
        return;
    }
    mReturnWarned = false;
    if (phase == kUseStarted) {
        PickUp(*human);
    } else {
        Drop(*human);
    }
    UpdateSkin();
    mNode->SetHidden(false);
    PlayToAll(kTakenOrDropped);
}

void SimCTFObject::PickUp(SimHuman& human)
{
    constexpr std::uint8_t kSecondary = 1;
    mDropped = false;
    mDropTime = 0;
    mCarrierID = human.GetObjectID();
    FollowCarrier(human);
    PlayTeamAnnouncer(OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(human.GetControllerSlot()));
    mCarrierItem = human.mInventory.mWeaponSlot == kSecondary ? 0 : human.mInventory.mWeaponSlot;
    human.mHands.mNextWeapon = kSecondary; // a pistol in hand may be on its way to the holster
    ShowGoalIcon(false);
}

void SimCTFObject::Drop(const SimHuman& human)
{
    constexpr float kRaise = 0.1f;
    BFVector3 place = human.GetPosition();
    BFFloorQueryResult floor;
    if (BFSimScene::Get()->FindFloor(place + kRaise * OzeGameConstants::kUp, floor)) {
        place.z = floor.mHeight;
    }
    mCarrierItem = kNoItem;
    mCarrierID = -1;
    PlaceIn(human.GetRoom(), place, mHomeRotation);
    ShowGoalIcon(true);
    if (GetRoom()) {
        SendMessageToTeamMask3(kPlayersTeam, kMsgPlaceCaptureObject, GetObjectID(), place, mHomeRotation,
                               BFVector3(), GetRoom()->GetID());
    }
}

void SimCTFObject::DropByCarrier(std::int32_t human)
{
    if (IsAuthority(kPlayersTeam) && mCarrierID != -1 && human == mCarrierID) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgUseObject, human, GetObjectID(),
                               std::uint8_t(kUseCompleted));
        mDropped = true;
        mDropTime = BFClockMgr::Get()->GetTime();
    }
}

void SimCTFObject::RestoreCarrierItem()
{
    SimHuman* const carrier = GetCarryingHuman();
    if (carrier && mCarrierItem != kNoItem && !carrier->IsDead() &&
        carrier->mInventory.mWeaponSlot != mCarrierItem) {
        carrier->mHands.mNextWeapon = mCarrierItem;
    }
    mCarrierItem = kNoItem;
}

// Attaches the pole to the carrier's belt. It leans with their back, and the cloth blows backwards.
void SimCTFObject::FollowCarrier(const SimHuman& carrier)
{
    constexpr float kBehindSpine = 0.2f;
    const BFVector3 belt = carrier.GetBodyPoint(0), way = (carrier.GetBodyPoint(1) - belt).GetNormalized();
    const BFVector3& facing = carrier.mState.mLife.mFacing;
    BFQuaternion tilt, heading;
    tilt.SetFromTwoVectors(OzeGameConstants::kUp, way);
    heading.SetFromAxisAngle(OzeGameConstants::kUp, std::atan2(-facing.y, -facing.x));
    mWaveTarget = carrier.GetVelocity().Length() / 2 + 1;
    PlaceIn(carrier.GetRoom(), belt - mCarryDistance * way - kBehindSpine * facing, tilt * heading);
}

void SimCTFObject::ReturnHome()
{
    RestoreCarrierItem();
    mCarrierID = -1;
    mDropped = mReturnWarned = false;
    mDropTime = 0;
    PlaceIn(mHomeRoom, mHomePosition, mHomeRotation);
    UpdateSkin();
    ShowGoalIcon(true);
    mNode->SetHidden(false);
    PlayToAll(kReturned);
}

void SimCTFObject::WaitForReturn()
{
    constexpr float kReturn = OzeGameConstants::kCaptureReturnTime,
                    kWarning = kReturn - OzeGameConstants::kCaptureWarningTime;
    const float now = BFClockMgr::Get()->GetTime(), waited = now - mDropTime;
    if (mDropped && waited >= kReturn) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgReturnCaptureObject, GetObjectID(), true);
    } else if (mDropped && !mReturnWarned && waited >= kWarning) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgCaptureReturnWarning, GetObjectID());
    }
    if (mReturnWarned) { // the flag blinks before it returns
        mNode->SetHidden(now - std::floor(now) < 0.5f);
    }
}

void SimCTFObject::FindToucher()
{
    constexpr float kPause = 0.04f, kReach = 0.8f;
    const float now = BFClockMgr::Get()->GetTime();
    if (now - mLastTouchCheck < kPause || !GetRoom()) {
        return;
    }
    mLastTouchCheck = now;
    const BFSimPortal* const portal = GetRoom()->FindPortalNear(GetPosition(), kReach);
    const SimHuman* toucher = nullptr;
    for (const BFSimRoom* const room : {GetRoom(), portal ? portal->GetOtherRoom(GetRoom()) : nullptr}) {
        for (const BFSimEntity* const entity : room ? room->GetObjects() : std::vector<BFSimEntity*>()) {
            const auto* const human = dynamic_cast<const SimHuman*>(entity);
            toucher = human && IsTouchedBy(*human) ? human : toucher;
        }
    }
    if (toucher) {
        PostToLocalSlot(kMsgUseObject, toucher->GetObjectID(), GetObjectID(), std::uint8_t(kUseStarted));
    }
}

bool SimCTFObject::IsTouchedBy(const SimHuman& human) const
{
    constexpr float kReach = 0.8f;
    const BFVector3 centre = GetBoundsCentre(), feet = human.GetPosition(), head = human.GetBodyPoint(1);
    const float bottom = GetPosition().z;
    const BFVector3 level = {feet.x - centre.x, feet.y - centre.y, 0};
    if (human.IsDead() || human.HasFlag(kOutOfWorld) || head.z < bottom || feet.z > bottom + mBox.max.z ||
        level.LengthSquared() > kReach * kReach) {
        return false;
    }
    BFRayCastResult hit;
    const BFVector3 way = human.GetBodyPoint(0) - centre;
    return !BFSimScene::Get()->CastRay({centre, way.GetNormalized()}, hit, way.Length(), this,
                                       kLetsThrownThingsThrough) ||
           hit.mOwner == &human;
}

void SimCTFObject::Update()
{
    if (HasFlag(kOutOfWorld) || HasFlag(kDestroyed)) {
        return;
    }
    if (HasFlag(kActivates)) {
        Activate();
    }
    if (const SimHuman* const carrier = GetCarryingHuman()) {
        FollowCarrier(*carrier);
    } else {
        mWaveTarget = 1;
        WaitForReturn();
        if (IsAuthority(kPlayersTeam)) {
            FindToucher();
        }
    }
    const float dt = BFClockMgr::Get()->GetFrameTime();
    mWaveSpeed += std::clamp(mWaveTarget - mWaveSpeed, -2 * dt, 2 * dt);
    mWaveTime += dt * mWaveSpeed;
}

void SimCTFObject::RegisterMessageHandlers()
{
    SimManipulatableObject::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimCTFObject::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimManipulatableObject::UnregisterMessageHandlers();
}

void SimCTFObject::HandleMessage(const BFGameMessage& message)
{
    std::int32_t id = -1;
    BFVector3 position, velocity;
    BFQuaternion orientation;
    std::uint16_t room = 0;
    switch (message.GetID()) {
    case kMsgReturnCaptureObject:
        ReturnHome();
        break;
    case kMsgCaptureReturnWarning:
        mReturnWarned = true;
        PlayToAll(kReturnIsNear);
        break;
    case kMsgPlaceCaptureObject:
        if (message.Read(id, position, orientation, velocity, room)) {
            PlaceIn(BFSimScene::Get()->GetRoomByID(room), position, orientation);
        }
        break;
    case kMsgLeaveWorld:
        RestoreCarrierItem();
        mCarrierID = -1;
        [[fallthrough]];
    default:
        SimManipulatableObject::HandleMessage(message);
    }
}
