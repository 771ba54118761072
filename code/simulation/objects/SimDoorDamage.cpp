// How a door is shot open, blown in or knocked off its hinge.
#include "code/data/ItemData.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/FlyingLeaf.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// Bits of DamageInfo::mKind that only doors use.
constexpr std::uint16_t kHardHit = 0x10, kHingeGivesWay = 0x20, kLocksBroken = 0x40, kBlownIn = 0x80;

// Damage of a shot to the hinge and locks, by weapon class.
constexpr std::array<std::uint8_t, 9> kWeaponDamage = {4, 3, 4, 30, 30, 6, 3, 30, 30};
constexpr float kThinMetalPush = 0.7f;
constexpr int kMostDamage = 127;

// The high bits of DamageInfo::mPart hold the remaining hit points of the hinge and locks.
constexpr std::uint32_t kHingeBit = 16, kLockBits[] = {21, 26}, kPointsMask = 0x1F;

std::uint8_t Reduce(std::uint8_t points, int by)
{
    return std::uint8_t(std::max(points - by, 0));
}

} // namespace

bool SimDoor::AreLocksBroken() const
{
    return mLocks[0].mHitPoints == 0 && mLocks[1].mHitPoints == 0;
}

void SimDoor::TakeBullet(DamageInfo& damage, const Firearm& gun, float force)
{
    constexpr float kForce = 30;
    damage.mForce = force * kForce;
    if (HasFlag(kLocked) || HasFlag(kBlocked)) {
        return;
    }
    SimDynamic::TakeBullet(damage, gun, force);
    const auto weapon = std::size_t(gun.GetGun().mWeaponClass);
    if (HasFlag(kDestroyed) || mMaterial == kThickMetalDoor || weapon >= kWeaponDamage.size()) {
        return;
    }
    const int amount = kWeaponDamage[weapon];
    if (!HasFlag(kOpen) && !IsAnimating() && !HasFlag(kHangsFree) && IsNearHinge(damage.mPoint)) {
        mHinge.mHitPoints = Reduce(mHinge.mHitPoints, amount);
        damage.mKind |= mHinge.mHitPoints == 0 ? kHingeGivesWay : 0;
    }
    for (std::size_t i = 0; i < mLocks.size(); ++i) {
        if (IsNearLock(i, damage.mPoint)) {
            mLocks[i].mHitPoints = Reduce(mLocks[i].mHitPoints, amount);
            if (AreLocksBroken()) {
                damage.mKind |= kLocksBroken | kFatalDamage;
                damage.mForce = 0;
            }
        }
    }
}

void SimDoor::ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                               const BFVector3& centre, BFSimRoom*, std::span<const BFPlane> bounds,
                               const ExplosionData& explosion, bool isCore)
{
    constexpr float kPush = 0.025f;
    const ExplosionVisual kind = explosion.mVisualType;
    if (HasFlag(kLocked) || kind == ExplosionVisual::WhitePhosphorous || !HasBodies() ||
        (!isCore && !IsReached(centre, bounds, explosion.mMaxRange))) {
        return;
    }
    const float distance = BFVector3::Distance(centre, GetBoundsCentre());
    int amount = explosion.GetDamage(distance);
    if (!isCore && (amount <= 0 || IsCovered(centre, ignored))) {
        return;
    }
    const bool isStrong =
        kind == ExplosionVisual::Grenade || kind == ExplosionVisual::Claymore || kind == ExplosionVisual::C4;
    amount = isStrong ? 2 * amount : amount;
    amount = std::min(HasFlag(kBlocked) ? std::max(amount / 2, 1) : amount, kMostDamage);

    DamageInfo damage = MakeBlastRecord(attacker, centre);
    damage.mAmount = std::int8_t(amount);
    damage.mForce = explosion.GetForce(distance) * GetState().mSizeFactor * kPush;
    damage.mKind |= isCore ? kHardHit : 0;
    if (BreakIn(damage, kind, isCore) && damage.mDirection.Dot(mOpeningDirection) > 0) {
        damage.mForce = kLeafSpeed;
    }
    ApplyDamage(damage);
}

// True if the blast throws the leaf.
bool SimDoor::BreakIn(DamageInfo& damage, ExplosionVisual kind, bool isCore)
{
    const float push = mMaterial == kThinMetalDoor ? kThinMetalPush : 1;
    const bool isMetal = mMaterial == kThickMetalDoor;
    if (isCore && kind == ExplosionVisual::BreachingCharge && !isMetal) {
        damage.mKind |= kFatalDamage | kHardHit | kBlownIn;
        damage.mForce *= push;
        return true;
    }
    if (mCategory <= (isCore ? kExtraHeavy : kHeavy) && LoseHitPoints(damage.mAmount)) {
        damage.mKind |= kFatalDamage;
    }
    if (isMetal) {
        return false;
    }
    if (isCore && kind == ExplosionVisual::Missile) {
        mLocks[0].mHitPoints = mLocks[1].mHitPoints = 0;
        damage.mKind |= kLocksBroken | kFatalDamage;
        return false;
    }
    const int amount = std::min(3 * damage.mAmount, kMostDamage);
    for (WeakPoint* const point : {&mHinge, &mLocks[0], &mLocks[1]}) {
        point->mHitPoints = Reduce(point->mHitPoints, amount);
    }
    if (!AreLocksBroken()) {
        damage.mKind |= mHinge.mHitPoints == 0 ? kHingeGivesWay : 0;
        return false;
    }
    damage.mForce *= push / 2;
    damage.mKind |= kFatalDamage | kLocksBroken;
    return true;
}

void SimDoor::ApplyMinorHit(const BFVector3& point, const BFVector3& direction, float strength)
{
    constexpr float kForce = 30;
    if (HasFlag(kLocked)) {
        return;
    }
    DamageInfo damage = MakeMinorRecord(point, direction);
    damage.mForce = strength * kForce;
    if (!HasFlag(kDestroyed) && mMaterial != kThickMetalDoor) {
        damage.mKind |= kHingeGivesWay | (LoseHitPoints(1) ? kFatalDamage : 0);
    }
    ApplyDamage(damage);
    if (GetRoom() && IsAuthority(kPlayersTeam)) { // stuns people behind it
        constexpr std::uint32_t kStunning = 3;
        OzeSimulationMgr::Get()->QueueExplosion(*GetRoom(), point, direction, kStunning);
    }
}

void SimDoor::BreachByHuman(const OzeSimController& human)
{
    mLocks[0].mHitPoints = mLocks[1].mHitPoints = 0;
    DamageInfo damage;
    damage.mSource = human.GetObjectID();
    damage.mKind = kFatalDamage | kBulletDamage | kLocksBroken;
    damage.mOrigin = human.GetViewPoint();
    damage.mPoint = mBox.GetCenter();
    damage.mDirection = -mOpeningDirection;
    ApplyDamage(damage);
}

void SimDoor::ApplyDamage(const DamageInfo& damage)
{
    DamageInfo told = damage;
    told.mPart = (damage.mPart & 0xFFFF) | std::uint32_t(mHinge.mHitPoints) << kHingeBit |
                 std::uint32_t(mLocks[0].mHitPoints) << kLockBits[0] |
                 std::uint32_t(mLocks[1].mHitPoints) << kLockBits[1];
    SimDynamic::ApplyDamage(told);
}

void SimDoor::OnDamage(const DamageInfo& damage)
{
    if (!IsAuthority(kPlayersTeam)) {
        mHinge.mHitPoints = std::uint8_t(damage.mPart >> kHingeBit & kPointsMask);
        mLocks[0].mHitPoints = std::uint8_t(damage.mPart >> kLockBits[0] & kPointsMask);
        mLocks[1].mHitPoints = std::uint8_t(damage.mPart >> kLockBits[1] & kPointsMask);
    }
    constexpr std::uint16_t kCauses = kBulletDamage | kBlastDamage | kPassedThroughDamage;
    const bool isKick = (damage.mKind & kCauses) == kPassedThroughDamage, wasClosed = !IsPassage();
    DamageInfo rest = damage;
    if (damage.mKind & kHingeGivesWay && !(damage.mKind & kFatalDamage) && !HasFlag(kDestroyed) &&
        !HasFlag(kHangsFree)) {
        HangOnHinge();
        if (wasClosed && !isKick) { // swings it fully open, wherever the hit came from
            constexpr float kPush = 100;
            ApplyImpulseToBodies(GetBoundsCentre(), kPush * mMaxAngle * mOpeningDirection);
            rest.mForce = 0;
        }
    }
    SimDynamic::OnDamage(rest);
    if (HasFlag(kDestroyed) || HasFlag(kHangsFree)) {
        UpdatePortals();
    }
}

void SimDoor::HangOnHinge()
{
    SetAnimating(false);
    for (const DoorFlag flag : {kOutOfUse, kBlocked, kFollows, kAjar, kIsSlowed, kAwaitsSquad}) {
        SetFlag(flag, false);
    }
    SetFlag(kOpen, true);
    SetFlag(kSwings, true);
    SetFlag(kHangsFree, true);
    SetFlag(kMovedByPhysics, true);
    ReleaseLeaf();
    if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
        script->TriggerDoorOpened(GetObjectID());
    }
}

void SimDoor::ReleaseLeaf()
{
    VisitBodies([](PhysBody& body) {
        if (body.GetMotion() != PhysMotion::Fixed) {
            body.SetMotion(PhysMotion::BoxInertia);
        }
    });
    if (mConstraint && mState == 0) {
        mStates[0].mHinges = {mConstraint};
        ActivateStateBodies();
    }
}

void SimDoor::OnTouched(const DamageInfo& damage)
{
    if (HasFlag(kDestroyed)) {
        return;
    }
    const bool wasClosed = !IsPassage();
    SetFlag(kDestroyed, true);
    SetFlag(kAwake, false); // it may have swung freely
    SetAnimating(false);
    DamageInfo ofChildren = damage;
    ofChildren.mKind = kFatalDamage | kBlastDamage | kLocksBroken;
    ofChildren.mDirection = {};
    ofChildren.mForce = 0;
    BreakChildren(ofChildren);
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.GetEffects().StopOn(*mNode);
    if (GetRoom()) {
        effects.SpawnModelEffects(*mNode->AsGroup(), GetRoom()->mRoom, {}, "[d]", false);
    }
    PlaySound(DoorEmitter::kSilent);
    mNode->SetHidden(!HasFlag(kPlaysDestruction));
    RemoveStateBodies();
    if (GetVersion() >= 2 && damage.mKind & (kLocksBroken | kBlownIn)) {
        ThrowLeaf(damage.mForce, wasClosed);
    }
    effects.RemoveNodeDecals(*mNode->AsGroup());
    SetFlag(kMovedByPhysics, false);
    SetFlag(kOpen, true);
    UpdatePortals();
    if (OzeScriptMgr* const script = OzeScriptMgr::Get()) {
        script->TriggerDoorOpened(GetObjectID());
    }
    PostRemoval();
}

void SimDoor::ThrowLeaf(float force, bool wasClosed)
{
    constexpr float kLifetime = 120;
    const std::vector<PhysicsNode> nodes = CollectPhysicsNodes(*GetState().mNode);
    if (nodes.empty()) {
        return;
    }
    BFVector3 direction = mOpeningDirection;
    if (!wasClosed) { // perpendicular to the leaf in its current position
        direction = GetPlace().TransformVector(mSides[1] - mSides[0]).GetNormalized();
        direction = direction.Dot(mOpeningDirection) < 0 ? -direction : direction;
    }
    const float speed = std::max(force, kLeafSpeed);
    SimRigidBody::Start start;
    start.model = nodes[0].collision;
    start.room = GetRoom();
    start.place = {GetPosition(), GetOrientation()};
    start.velocity = speed * direction;
    start.usualMass = kUsualMass;
    start.restitution = 0.1f;
    start.lifetime = start.unseenLimit = kLifetime;
    start.isRecyclable = false;
    start.sound = CollisionSoundRegistry::kLeaf;
    if (const SimRigidBody* const leaf = OzeSimulationMgr::Get()->CreateSimRigidBody(start)) {
        BFSimScene::Get()->GetWorld()->Add(
            BFRef<FlyingLeaf>::Take(new FlyingLeaf(*leaf->GetBody(), direction, speed)).Get());
        OzeEffectsMgr::Get()->MoveNodeDecals(*nodes[0].group, leaf->GetNode());
    }
}

void SimDoor::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    WriteBytes(out, mDoorFlags);
    WriteBytes(out, std::uint16_t(HasFlag(kHangsFree) ? kHingeGivesWay : 0));
    for (const WeakPoint* const point : {&mHinge, &mLocks[0], &mLocks[1]}) {
        WriteBytes(out, point->mHitPoints);
    }
    if (HasFlag(kMovedByPhysics)) {
        for (const SimBody& body : GetState().mBodies) {
            WriteBytes(out, body.mGroup->GetWorld().position);
            WriteBytes(out, BFQuaternion::FromMatrix(body.mGroup->GetWorld().rotation));
            WriteBytes(out, body.mPieces.empty() ? BFVector3() : body.mPieces[0].body->GetLinearVelocity());
        }
    }
}

void SimDoor::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    if (!in) {
        return;
    }
    ReadBytes(in, mDoorFlags);
    SetFlag(kFollows, false);     // nobody is moving it after a load
    ReadBytes<std::uint16_t>(in); // whether the hinge has given way; kHangsFree holds that, too
    for (WeakPoint* const point : {&mHinge, &mLocks[0], &mLocks[1]}) {
        point->mHitPoints = std::min(ReadBytes<std::uint8_t>(in), kSoundPoints);
    }
    if (HasFlag(kMovedByPhysics)) {
        ReleaseLeaf();
        for (const SimBody& body : GetState().mBodies) {
            const auto position = ReadFinite<BFVector3>(in);
            const auto rotation = ReadFinite<BFQuaternion>(in);
            const auto velocity = ReadFinite<BFVector3>(in);
            PlaceGroup(body, position, rotation);
            for (const SimBody::Piece& piece : body.mPieces) {
                piece.body->SetTransform(body.GetPlace(piece));
                piece.body->SetLinearVelocity(velocity);
                if (velocity.IsZero()) {
                    piece.body->Deactivate();
                }
            }
        }
        MarkMoved();
    }
    UpdatePortals();
}
