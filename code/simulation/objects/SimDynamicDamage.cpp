// How objects take damage, break and show their next damage state.
#include "code/data/ItemData.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDynamic.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr int kMostDamage = 127;
constexpr float kReach = 0.1f; // makes sure that a ray reaches its target

} // namespace

float SimDynamic::ApplyPenetration(int power, std::uint32_t material, float remaining) const
{
    return GetRemainingShot(material, power, remaining);
}

bool SimDynamic::LoseHitPoints(int points)
{
    mHitPoints = std::int8_t(std::max(mHitPoints - points, 0));
    return mHitPoints == 0;
}

void SimDynamic::TakeBullet(DamageInfo& damage, const Firearm&, float)
{
    if (mCategory <= kMedium && LoseHitPoints(damage.mAmount)) {
        damage.mKind |= kFatalDamage;
    }
}

void SimDynamic::ProcessHitMessage(const BFGameMessage& shotHit, float travelled, float power)
{
    DamageInfo damage;
    bool notify = false;
    std::uint8_t slot = 0;
    std::int32_t target = -1;
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!shotHit.Read(damage.mSource, notify, slot, damage.mOrigin, damage.mDirection, target, damage.mPart,
                      damage.mPoint, damage.mNormal)) {
        return;
    }
    OzeSimController* const shooter = simulation.GetSimObjectFromID(damage.mSource);
    const Firearm* const gun = SimShots::FindGun(shooter, slot);
    if (!gun) {
        return;
    }
    const BFVector3 point = GetPointInWorld(damage);
    // A shot reported by another machine may be blocked on this one. Loose objects may lie elsewhere on that
    // machine, so they are hit all the same, but the bullet doesn't pass through.
    BFRayCastResult hit;
    const BFVector3 way = point - damage.mOrigin;
    const bool isReached = travelled > 0 || shooter->IsLocallyOwned() ||
                           (BFSimScene::Get()->CastRay({damage.mOrigin, way.GetNormalized()}, hit,
                                                       way.Length() + kReach, shooter, kShotRay) &&
                            hit.mOwner == this);
    if (!isReached && !IsLoose()) {
        return;
    }
    const float distance = travelled + way.Length(), force = gun->GetBlast(distance);
    damage.mAmount = std::int8_t(std::min(float(gun->GetDamage(distance)) * power, float(kMostDamage)));
    const float left = std::max(ApplyPenetration(damage.mAmount, damage.mPart >> 8 & 0xFF, power), 0.0f);
    damage.mKind = kBulletDamage | (left > 0 ? kPassedThroughDamage : 0);
    damage.mForce = force * std::max(0.5f, 1 - left / power) * 2;
    TakeBullet(damage, *gun, force);
    ApplyDamage(damage);
    if (left > 0 && isReached) {
        OzeSimulationMgr::Get()->ContinueBullet({*shooter, slot, point, damage.mDirection}, distance, this,
                                                power, left);
    }
}

// False if the object is too far away, or outside the bounds of the blast.
bool SimDynamic::IsReached(const BFVector3& centre, std::span<const BFPlane> bounds, float range) const
{
    const BFTransform& place = GetPlace();
    const auto isOutside = [&](const BFPlane& plane) {
        return std::ranges::all_of(mBox.GetCorners(), [&](const BFVector3& corner) {
            return plane.GetDistance(place.TransformPoint(corner)) < 0;
        });
    };
    return BFVector3::DistanceSquared(centre, GetBoundsCentre()) <= range * range &&
           std::ranges::none_of(bounds, isOutside);
}

bool SimDynamic::IsCovered(const BFVector3& centre, const OzeSimController* ignored) const
{
    const BFVector3 way = GetBoundsCentre() - centre;
    BFRayCastResult hit;
    return BFSimScene::Get() &&
           BFSimScene::Get()->CastRay({centre, way.GetNormalized()}, hit, way.Length(), ignored,
                                      SimBlasts::kBlastRay) &&
           hit.mOwner != this;
}

DamageInfo SimDynamic::MakeBlastRecord(const OzeSimController* attacker, const BFVector3& centre) const
{
    DamageInfo damage;
    damage.mSource = attacker ? attacker->GetObjectID() : -1;
    damage.mOrigin = centre;
    damage.mDirection = (GetBoundsCentre() - centre).GetNormalized();
    damage.mKind = kBlastDamage;
    damage.mPoint = GetBoundsCentre();
    damage.mNormal = -damage.mDirection;
    WorldToPart(0, damage.mPoint, damage.mNormal);
    return damage;
}

void SimDynamic::ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                                  const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                                  const ExplosionData& explosion, bool isCore)
{
    constexpr int kScale = 3;
    constexpr float kPush = 2, kCoveredPush = 0.25f, kNearPart = 0.25f;
    if (!HasBodies() || (!isCore && !IsReached(centre, bounds, explosion.mMaxRange))) {
        return;
    }
    const float distance = BFVector3::Distance(centre, GetBoundsCentre());
    const int amount = std::min(explosion.GetDamage(distance) * kScale, kMostDamage);
    if (!isCore && amount <= 0) {
        return;
    }
    DamageInfo damage = MakeBlastRecord(attacker, centre);
    damage.mForce = explosion.GetForce(distance) * GetState().mSizeFactor * kPush;
    if (!isCore && IsCovered(centre, ignored)) {
        if (IsLoose() && GetRoom() == room && distance < kNearPart * explosion.mMaxRange) {
            damage.mForce *= kCoveredPush;
            ApplyDamage(damage);
        }
        return;
    }
    if (isCore && mCategory <= kExtraHeavy) {
        mHitPoints = 0;
        damage.mKind = kFatalDamage | kBlastDamage | kBlastCoreDamage;
    } else if (mCategory <= kHeavy) {
        const int doubled = std::min(distance <= explosion.mKillRange ? 2 * amount : amount, kMostDamage);
        damage.mAmount = std::int8_t(doubled);
        damage.mKind |= LoseHitPoints(doubled) ? kFatalDamage : 0;
    }
    ApplyDamage(damage);
}

DamageInfo SimDynamic::MakeMinorRecord(const BFVector3& point, const BFVector3& direction) const
{
    DamageInfo damage;
    damage.mOrigin = point;
    damage.mDirection = direction;
    damage.mPoint = point;
    damage.mNormal = -direction;
    WorldToPart(0, damage.mPoint, damage.mNormal);
    damage.mAmount = 1;
    damage.mKind = kPassedThroughDamage | kBlastCoreDamage;
    return damage;
}

void SimDynamic::ApplyMinorHit(const BFVector3& point, const BFVector3& direction, float)
{
    DamageInfo damage = MakeMinorRecord(point, direction);
    damage.mKind |= mCategory != kIndestructible && LoseHitPoints(1) ? kFatalDamage : 0;
    ApplyDamage(damage);
}

void SimDynamic::OnDamage(const DamageInfo& damage)
{
    SetFlag(kChanged, true);
    if (damage.mKind & kFatalDamage && !HasFlag(kDestroyed)) {
        if (mDefersDestruction) {
            if (!mDeferredDamage) {
                mDeferredDamage = std::make_unique<DamageInfo>(damage);
            }
            return;
        }
        OnTouched(damage);
        if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
            script->TriggerMapObjectDestroyed(GetObjectID());
        }
        return;
    }
    const ImpulseInfo push = {damage.mSource, damage.mForce, GetPointInWorld(damage), damage.mDirection,
                              damage.mPart};
    for (BFSimEntity* const parent : GetParents()) {
        if (auto* const thing = dynamic_cast<SimDynamic*>(parent); thing && thing->IsMovedByPhysics()) {
            thing->ApplyImpulse(push);
        }
    }
    ApplyImpulse(push);
    if (damage.mKind & kBulletDamage && (damage.mPart & 0xFF) < GetState().mBodies.size()) {
        SpawnImpactEffects(damage);
    }
}

// Marks where a bullet has entered, and where it has left.
void SimDynamic::SpawnImpactEffects(const DamageInfo& damage) const
{
    constexpr float kBeyond = 20, kLength = 30, kBefore = 0.25f;
    const auto spawn = [this](const BFVector3& point, const BFVector3& normal, std::uint32_t part) {
        // Each side of a door is lit by a different room.
        const BFSimRoom* const before = BFSimScene::Get()->FindRoomBelow(point + kBefore * normal, false);
        const BFSimRoom* const room = before ? before : GetRoom();
        PostToLocalSlot(kMsgImpactDecal, point, normal, (room ? room->GetID() & 0xFF : 0u) | (part & 0xFF00));
        if (const std::size_t body = part & 0xFF; body < GetState().mBodies.size()) {
            MarkBody(GetState().mBodies[body], point, normal, part >> 8 & 0xFF, room);
        }
    };
    BFVector3 point = damage.mPoint, normal = damage.mNormal;
    PartToWorld(damage.mPart, point, normal);
    spawn(point, normal, damage.mPart);
    BFRayCastResult exit;
    if (damage.mKind & kPassedThroughDamage &&
        RayCastOwnBodies({point + kBeyond * damage.mDirection, -damage.mDirection}, exit, kLength,
                         kShotRay)) {
        spawn(exit.mPoint, exit.mNormal, exit.mPart);
    }
}

// Adds a bullet hole that moves with the body.
void SimDynamic::MarkBody(const SimBody& body, const BFVector3& point, const BFVector3& normal,
                          std::uint32_t material, const BFSimRoom* room) const
{
    std::vector<PhysBody*> shapes;
    for (const SimBody::Piece& piece : body.mPieces) {
        shapes.push_back(piece.body.Get());
    }
    OzeEffectsMgr::Get()->AddObjectBulletHole(point, normal, material, *body.mGroup, shapes, room);
}

void SimDynamic::ApplyImpulse(const ImpulseInfo& impulse)
{
    SetFlag(kChanged, true);
    if (!HasFlag(kDestroyed) && IsMovedByPhysics()) {
        ApplyImpulseToBodies(impulse.mPoint, impulse.mForce * impulse.mDirection);
    }
}

BFVector3 SimDynamic::GetPointInWorld(const DamageInfo& damage) const
{
    return GetPartPlace(damage.mPart).TransformPoint(damage.mPoint);
}

void SimDynamic::BreakChildren(const DamageInfo& damage)
{
    const std::vector<BFSimEntity*> children = GetChildren(); // a copy, as children detach themselves
    for (BFSimEntity* const child : children) {
        if (auto* const thing = dynamic_cast<SimDynamic*>(child)) {
            thing->HasFlag(kDestroyed) ? thing->PostDestroyedMessage() : thing->OnTouched(damage);
        }
    }
}

void SimDynamic::OnTouched(const DamageInfo& damage)
{
    if (HasFlag(kDestroyed)) {
        return;
    }
    SetFlag(kChanged, true);
    SetFlag(kDestroyed, true);
    SetAnimating(false);
    if (mSoundKind >= 0) {
        PlayDestructionSound(mSoundKind, GetPosition());
    }
    if (!IsLoose() || mState == 0) {
        BreakChildren(damage);
    }
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.GetEffects().StopOn(*mNode);
    effects.RemoveNodeDecals(*mNode->AsGroup());
    if (GetRoom()) {
        effects.SpawnModelEffects(*mNode->AsGroup(), GetRoom()->mRoom, {}, "[d]", false);
        if (mShatters && mState == 0) {
            effects.ShatterModel(*mNode->AsGroup(), *GetRoom()->mRoom, GetPointInWorld(damage),
                                 damage.mForce);
        }
    }
    const bool plays = HasFlag(kPlaysDestruction);
    mNode->SetHidden(!plays);
    SpawnFragments(damage, GetPointInWorld(damage));
    if (plays) {
        PlayAnimation(mDestructionAnimation);
    }
    if (HasFlag(kAdvances) && mState + 1 < mStates.size()) {
        AdvanceState();
        RestartAnimation();
    } else if (!plays) {
        RemoveStateBodies();
        PostRemoval();
    }
}

void SimDynamic::ResolveDebris()
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    for (Debris& piece : mDebris) {
        piece.mID = simulation.RegisterPhysicsModel(piece.mModel);
    }
    if (const auto model = ModelProperties(*mStates[0].mNode).Find("HavokElements=")) {
        mFragments = simulation.RegisterPhysicsModel(BFString(*model));
    }
}

// Fragments are parts of the object and start from their places in it. Debris starts anywhere within it.
void SimDynamic::SpawnFragments(const DamageInfo& damage, const BFVector3& point)
{
    constexpr float kLifetime = 40;
    const bool hasForce = mFragmentForce > 0;
    const BFVector3 origin = hasForce ? GetPlace().TransformPoint(mFragmentOrigin) : point;
    const float force = hasForce ? mFragmentForce : damage.mForce;
    SpawnDebris(force, origin);
    if (mFragments >= 0) {
        SimRigidBody::Start start;
        start.room = GetRoom();
        start.place = {GetPosition(), GetOrientation()};
        start.lifetime = start.unseenLimit = kLifetime;
        OzeSimulationMgr::Get()->SpawnDebris(mFragments, start, &origin, force);
    }
}

void SimDynamic::SpawnDebris(float force, const BFVector3& origin)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    BFRandom& random = simulation.GetRandom();
    for (std::size_t i = 0; i < mDebrisCount && !mDebris.empty(); ++i) {
        const BFVector3 local = {random.GetFloatInRange(mDebrisBox.min.x, mDebrisBox.max.x),
                                 random.GetFloatInRange(mDebrisBox.min.y, mDebrisBox.max.y),
                                 random.GetFloatInRange(mDebrisBox.min.z, mDebrisBox.max.z)};
        SimRigidBody::Start start;
        start.room = GetRoom();
        start.place = {GetPlace().TransformPoint(local), GetOrientation()};
        start.velocity = force * (start.place.position - origin).GetNormalized();
        if (i == 0 || i + 1 == mDebrisCount) { // of many pieces, only two make sounds
            start.sound = CollisionSoundRegistry::kPiece;
        }
        simulation.SpawnDebris(mDebris[i % mDebris.size()].mID, start, nullptr, 0);
    }
}

void SimDynamic::PostDestroyedMessage()
{
    for (BFSimEntity* const child : GetChildren()) {
        if (auto* const thing = dynamic_cast<SimDynamic*>(child); thing && thing->HasFlag(kDestroyed)) {
            thing->PostDestroyedMessage();
        }
    }
    PostRemoval();
}

void SimDynamic::PostRemoval() const
{
    if (mIsOfMap) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgRemoveCreatedObject, GetObjectID());
    } else if (BFGameObjectMgr::Instance()->IsObjectIndexActive(GetObjectID())) {
        PostMessageToTeamMask0(kPlayersTeam, HasFlag(kFromPool) ? kMsgReturnToPool : kMsgDeleteGameObject,
                               GetObjectID());
    }
}

void SimDynamic::ShowState(std::size_t state)
{
    BFGroupNode& next = *mStates[state].mNode;
    RemoveStateBodies();
    if (&next != mNode.Get()) {
        if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
            effects->GetEffects().StopOn(*mNode);
        }
        next.SetLocal(mNode->GetLocal());
        BFGroupNode* const parent = mNode->GetParent() ? mNode->GetParent()->AsGroup() : nullptr;
        if (parent) {
            parent->ReplaceChild(*mNode, &next);
        } else if (mActor) {
            mActor->mNode = &next;
        }
        mNode = &next;
        next.UpdateTransform();
    }
    next.SetHidden(false);
    mState = state;
    ActivateStateBodies();
    SyncBodiesToNodes();
    MarkMoved();
}

void SimDynamic::AdvanceState()
{
    ShowState(mState + 1);
    SetFlag(kHasAdvanced, true);
    SetFlag(kDestroyed, false); // the next state can break, too
    StartEffects();
}

void SimDynamic::RestartAnimation()
{
    PoseNode(0);
    ReadAnimationLength();
    if (mAnimationLength > 0) {
        SetAnimating(true);
    }
}

void SimDynamic::SetDamageState(bool advance)
{
    if (!advance) {
        ShowState(0);
        SetFlag(kHasAdvanced, false);
        StartEffects();
    } else if (mState + 1 < mStates.size()) {
        AdvanceState();
    }
    RestartAnimation();
}
