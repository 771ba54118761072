#include "code/simulation/objects/SimProjectile.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "code/simulation/objects/ProjectileThrust.h"
#include "code/simulation/objects/SimGlass.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr std::array<std::uint16_t, 4> kHeard = {kMsgProjectileStateUpdate, kMsgReconnectObject,
                                                 kMsgLaunchProjectile, kMsgIgniteProjectile};

} // namespace

SimProjectile::SimProjectile() = default;

SimProjectile::~SimProjectile()
{
    RemoveFromPhysics();
}

ProjectileClass SimProjectile::GetClass() const
{
    return mFile ? mFile->mProjectileClass : ProjectileClass::NotGrenade;
}

BFVector3 SimProjectile::PredictLanding() const
{
    constexpr float kStill = 1, kLongestFlight = 5;
    const auto* const thrower = BFGameObjectMgr::Find<SimHuman>(mThrower);
    return thrower && mState.mVelocity.Length() > kStill
               ? ThrowPath(*thrower, mState.mPosition, mState.mVelocity, kLongestFlight).GetEnd()
               : mState.mPosition;
}

void SimProjectile::InitializeFromMessage(const BFGameMessage& setup)
{
    BFString file;
    std::uint16_t roomID = 0;
    bool isPooled = false;
    if (!setup.Read(mName, file, mLaunch.mPosition, mLaunch.mVelocity, mLaunch.mTime, mThrower, roomID,
                    isPooled)) {
        return;
    }
    mFile = OzeDataMgr::Get()->FindDataFile<ProjectileFile>(file);
    SetFlag(kFromPool, isPooled);
    FindLaunchOrientation();
    if (!mFile || !InitModels(isPooled ? nullptr : BFSimScene::Get()->GetRoomByID(roomID))) {
        BFErrorRecord("SimProjectile::InitializeFromMessage", 650)
            << "Could not initialize models for projectile index " << file << '\n';
        mFile = {};
        SetFlag(kOutOfWorld, true);
        return;
    }
    CreateBody();
    mState.mPosition = mLaunch.mPosition;
    mState.mVelocity = mLaunch.mVelocity;
    if (GetRoom()) {
        AddToPhysics();
        mBody->Activate();
        mBody->SetLinearVelocity(mLaunch.mVelocity);
        StartTrail();
    }
    mLastState = mState;
    mLastStateTime = mLaunch.mTime;
    SetFlag(kOutOfWorld, isPooled);
}

void SimProjectile::StartTrail()
{
    if (GetClass() == ProjectileClass::NotGrenade) {
        OzeEffectsMgr::Get()->GetEffects().AddTrail(*mNode, mLaunch.mVelocity.Length());
    } else if (GetClass() == ProjectileClass::Phosphorous ||
               mFile->mExplosion.mVisualType == ExplosionVisual::MolotovCocktail) {
        OzeEffectsMgr::Get()->AttachSpriteCluster(mNode);
    }
}

// Lets its particles stay in the air for a while.
void SimProjectile::EndEffects()
{
    constexpr float kTrailTime = 6000;
    if (mNode) {
        OzeEffectsMgr::Get()->SetSpriteClusterValue(*mNode, 1);
        OzeEffectsMgr::Get()->GetEffects().LetRunOutOn(*mNode, kTrailTime);
    }
}

bool SimProjectile::InitModels(BFSimRoom* room)
{
    const BFRef<BFGroupNode> model = LoadThingModel(mFile->mModelFile.GetBaseName() + ".pob");
    if (!model || CollectPhysicsNodes(*model).empty()) {
        return false;
    }
    mNode = model;
    mActor = &BFMapScene::Get()->CreateActor();
    mActor->mKind = Actor::Kind::WorldNode;
    mActor->mName = mName;
    mActor->mNode = model;
    if (room) {
        SetRoom(room);
        mState.mRoom = std::int16_t(room->GetID());
    }
    PlaceNode(mLaunch.mPosition, mLaunch.mOrientation);
    return true;
}

void SimProjectile::CreateBody()
{
    const PhysicsNode part = CollectPhysicsNodes(*mNode->AsGroup()).front();
    const BFCollisionShape& shape = *part.collision->mShapes.front();
    mShapePlace = shape.place;
    PhysBodyInfo info;
    info.shape = shape.shape.Get();
    info.position = mLaunch.mPosition;
    info.rotation = mLaunch.mOrientation;
    info.mass = part.collision->mMass;
    if (info.mass > 0) {
        info.inertia = part.collision->mInertia;
        info.centreOfMass = part.collision->mCentreOfMass;
    }
    info.restitution = 0.02f;
    info.motion = PhysMotion::BoxInertia;
    const bool isGrenade = GetClass() != ProjectileClass::NotGrenade;
    info.linearDamping = isGrenade ? 0.1f : 0;
    info.angularDamping = isGrenade ? 10 : 0;
    mBody = BFRef<PhysBody>::Take(new PhysBody(info));
    Own(*mBody);
    mBody->SetContactProcessDelay(0);

    constexpr float kSpeedPerSize = 60, kLeastSpeed = 5;
    const BFBox box = info.shape->GetBox({}, 0);
    const BFVector3 size = box.max - box.min;
    mSweepRadius = std::max(size.y, size.z) / 2;
    mBody->SetFastMotion(kSpeedPerSize * std::min({size.x, size.y, size.z}) + kLeastSpeed, mSweepRadius);
    SetCollisionFilter();
    mListener.Attach(mBody.Get());
    if (!isGrenade) {
        mThrust = BFRef<PhysAction>::Take(new ProjectileThrust(*mBody));
    }
}

// A projectile shares the collision group of its thrower, so that it never hits them.
void SimProjectile::SetCollisionFilter()
{
    constexpr std::uint32_t kCategories = 0x43;
    const auto* const thrower =
        dynamic_cast<const SimHuman*>(OzeSimulationMgr::Get()->GetSimObjectFromID(mThrower));
    const std::uint32_t group = thrower ? GetFilterGroup(thrower->mBody.mFilterWord) : 0;
    mBody->SetFilterWord(MakeFilterWord(kThrownLayer, kCategories, group));
}

void SimProjectile::AddToPhysics()
{
    if (mBody && !mBody->GetWorld()) {
        BFSimScene::Get()->AddEntity(mBody.Get());
        if (GetClass() != ProjectileClass::NotGrenade) {
            CollisionSoundRegistry::RegisterBody(*mBody, CollisionSoundRegistry::kProjectile);
        }
        if (mThrust) {
            BFSimScene::Get()->GetWorld()->Add(mThrust.Get());
        }
    }
}

void SimProjectile::RemoveFromPhysics()
{
    PhysWorld* const world = mBody ? mBody->GetWorld() : nullptr;
    if (world) {
        if (mThrust) {
            world->Remove(mThrust.Get());
        }
        world->Remove(mBody.Get());
    }
}

void SimProjectile::FindLaunchOrientation()
{
    mLaunch.mOrientation = {};
    if (mFile && mFile->mDetonateOnImpact && !mLaunch.mVelocity.IsZero()) {
        mLaunch.mOrientation.SetFromTwoVectors(OzeGameConstants::kForward, mLaunch.mVelocity.GetNormalized());
    }
}

void SimProjectile::PlaceNode(const BFVector3& position, const BFQuaternion& orientation)
{
    mNode->SetPosition(position);
    mNode->SetOrientation(orientation);
    mNode->UpdateTransform();
    InvalidateTransform();
}

void SimProjectile::Relaunch(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint16_t roomID = 0;
    if (!mBody || !message.Read(id, mLaunch.mPosition, mLaunch.mVelocity, mLaunch.mTime, mThrower, roomID)) {
        return;
    }
    SetFlag(kOutOfWorld, false);
    mIsLost = mHasDetonated = mIsSpent = false;
    FindLaunchOrientation();
    mOrientation = mLaunch.mOrientation;
    mState.Reset();
    mState.mPosition = mLaunch.mPosition;
    mState.mVelocity = mLaunch.mVelocity;
    mState.mRoom = std::int16_t(roomID);
    SetRoom(BFSimScene::Get()->GetRoomByID(roomID));
    PlaceNode(mLaunch.mPosition, mOrientation);

    SetCollisionFilter();
    mBody->SetTransform({mLaunch.mPosition, mOrientation});
    if (GetRoom()) {
        AddToPhysics();
    }
    mBody->Activate();
    mBody->SetLinearVelocity(mLaunch.mVelocity);
    mBody->SetAngularVelocity({});
    mBody->SetDeactivator(2, {-1, 0.01f, 0.005f, 0.1f, 0.2f});
    mListener.Clear();
    OzeSimulationMgr::Get()->LinkForUpdate(*this);
    mLastState = mState;
    mLastStateTime = mLaunch.mTime;
    mLastSweptHit = -1;
    ResetSounds();
    StartTrail();
}

void SimProjectile::LeaveWorld()
{
    OzeSimController::LeaveWorld();
    ResetSounds();
    EndEffects();
    mLight.Leave();
    RemoveFromPhysics();
}

void SimProjectile::SetDetonated()
{
    const bool hasSound = GetClass() == ProjectileClass::Smoke || GetClass() == ProjectileClass::Virus;
    if (!mHasDetonated && GetRoom() && hasSound) {
        StartLingeringSound();
    }
    if (!mHasDetonated && GetRoom() && GetClass() == ProjectileClass::Smoke) {
        OzeEffectsMgr::Get()->AddSmokeCloud(GetObjectID(), GetPosition(), GetRoom()->mRoom);
    }
    mHasDetonated = true;
}

void SimProjectile::Ignite()
{
    if (GetClass() == ProjectileClass::Phosphorous) {
        SetDetonated();
        StartLingeringSound();
        if (GetRoom()) {
            OzeEffectsMgr::Get()->SpawnFlareEffect(*mNode, GetRoom()->mRoom);
            OzeEffectsMgr::Get()->SetSpriteClusterValue(*mNode, 1); // frees its flames for other grenades
        }
    }
}

void SimProjectile::Update()
{
    if (HasFlag(kOutOfWorld) || !mBody) {
        return;
    }
    if (!mIsLost) {
        FollowBody();
        FindRoom();
    }
    if (GetRoom() && IsLocallyOwned()) {
        mState.mRoom = std::int16_t(GetRoom()->GetID());
    }
    CheckDetonation();
    UpdateBounceSound();
    mListener.EndFrame(!(mState.mPosition == mLastState.mPosition));
    if (!mHasDetonated) {
        return;
    }
    if (mState.mIsAwake) {
        mLingeringSound.SetPosition(GetPosition());
    }
    if (!IsLingering()) {
        ResetSounds();
        SimObjectPoolMgr::TakeOut(*this);
    }
}

void SimProjectile::UpdateVisuals()
{
    if (mActor) {
        mLight.Update(*mNode->AsGroup(), mActor->GetRoom(), mActor->IsVisibleThisFrame());
    }
}

void SimProjectile::FollowBody()
{
    mLastState = mState;
    mState.mIsAwake = mBody->IsActive() && mBody->GetWorld();
    if (!mState.mIsAwake && !mLastState.mIsAwake) {
        return;
    }
    SweepTest(mLastState.mPosition, mBody->GetTransform().position);
    BreakPane();
    const PhysTransform place = mBody->GetTransform();
    mState.mPosition = place.position;
    mState.mVelocity = mBody->GetLinearVelocity();
    mOrientation = place.rotation;
    PlaceNode(mState.mPosition, mOrientation);
    BFSimRoom* const room = FindRoomAfterMove(GetRoom(), mLastState.mPosition, mState.mPosition);
    if (room && room->mRoom && room != GetRoom()) {
        OzeEffectsMgr::Get()->GetEffects().SetNodeEffectsRoom(*mNode, *room->mRoom);
    }
    SetRoom(room);
}

void SimProjectile::FindRoom()
{
    constexpr float kRaise = 0.1f;
    if (!GetRoom() || GetRoom()->IsPointInBox(mState.mPosition)) {
        return;
    }
    BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(mState.mPosition, false, kRaise);
    if (room) {
        SetRoom(room);
        return;
    }
    mIsLost = true;
    SimObjectPoolMgr::TakeOut(*this);
}

// Finds people in its way. They aren't solid for the physics body, and a fast projectile would skip them.
void SimProjectile::SweepTest(const BFVector3& from, const BFVector3& to)
{
    const OzeSimController* const thrower = OzeSimulationMgr::Get()->GetSimObjectFromID(mThrower);
    BFSphereCastResult hit;
    if (BFVector3::DistanceSquared(from, to) == 0 ||
        !BFSimScene::Get()->SphereCast(from, to, mSweepRadius, hit, thrower, kAlive, kAlive)) {
        return;
    }
    auto* const struck = dynamic_cast<OzeSimController*>(hit.mOwner);
    if (struck && struck->GetObjectID() != mLastSweptHit) {
        mLastSweptHit = struck->GetObjectID();
        HandleSweepHit(*struck, hit.mCentre, hit.mNormal);
    }
}

void SimProjectile::HandleSweepHit(OzeSimController& struck, const BFVector3& point, const BFVector3& normal)
{
    constexpr float kBounce = 0.05f;
    mListener.mNotes.mHasHit = true;
    mListener.mNotes.mHitObject = struck.GetObjectID();
    mBody->Activate();
    mBody->SetTransform({point, mBody->GetTransform().rotation});
    const BFVector3 velocity = mBody->GetLinearVelocity();
    const float into = velocity.Dot(normal);
    if (mFile->mDetonateOnImpact) {
        mBody->SetLinearVelocity({});
    } else if (into < 0) {
        mBody->SetLinearVelocity(kBounce * (velocity - 2 * into * normal));
    }
}

void SimProjectile::BreakPane()
{
    constexpr float kStrength = 1000;
    const ProjectileContactListener::Notes& notes = mListener.mNotes;
    if (notes.mBrokenPane < 0) {
        return;
    }
    mBody->SetLinearVelocity(mBody->GetLinearVelocity() / 2);
    auto* const pane =
        dynamic_cast<SimGlass*>(OzeSimulationMgr::Get()->GetSimObjectFromID(notes.mBrokenPane));
    if (pane) {
        pane->ApplyMinorHit(notes.mPanePoint, notes.mPaneDirection, kStrength);
    }
}

void SimProjectile::CheckDetonation()
{
    if (mIsLost || mHasDetonated || mIsSpent || !IsAuthority(kPlayersTeam)) {
        return;
    }
    const ProjectileContactListener::Notes& notes = mListener.mNotes;
    const bool isDue = BFClockMgr::Get()->GetTime() >= GetDetonationTime();
    if (!isDue && !(notes.mHasHit && mFile->mDetonateOnImpact)) {
        return;
    }
    mIsSpent = true; // prevents another request before the detonation
    if (GetClass() == ProjectileClass::Smoke) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgDetonateSmoke, GetObjectID());
        return;
    }
    if (GetClass() != ProjectileClass::Phosphorous && GetClass() != ProjectileClass::Virus) {
        RemoveFromPhysics();
    }
    PostToLocalSlot(kMsgDetonateProjectile, GetObjectID(), mThrower,
                    mFile->mDetonateOnImpact ? notes.mHitObject : -1);
}

bool SimProjectile::IsLingering()
{
    switch (GetClass()) {
    case ProjectileClass::Virus:
        return OzeSimulationMgr::Get()->MoveAttachedGasCloud(GetObjectID(), GetPosition(), GetRoom());
    case ProjectileClass::Smoke:
        return OzeEffectsMgr::Get()->MovePersistentEffect(GetObjectID(), GetPosition());
    case ProjectileClass::Phosphorous:
        return OzeEffectsMgr::Get()->GetEffects().HasEffectsOn(*mNode) ||
               OzeEffectsMgr::Get()->GetEffects().TakeBackSaved(*mNode);
    default:
        return false;
    }
}

void SimProjectile::RegisterMessageHandlers()
{
    OzeSimController::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimProjectile::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    OzeSimController::UnregisterMessageHandlers();
}

void SimProjectile::HandleMessage(const BFGameMessage& message)
{
    switch (message.GetID()) {
    case kMsgProjectileStateUpdate:
        ApplyUpdate(message);
        break;
    case kMsgReconnectObject:
        RestoreBody();
        break;
    case kMsgLaunchProjectile:
        Relaunch(message);
        break;
    case kMsgIgniteProjectile:
        Ignite();
        break;
    default:
        OzeSimController::HandleMessage(message);
    }
}
