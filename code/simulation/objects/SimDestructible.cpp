#include "code/simulation/objects/SimDestructible.h"

#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "code/simulation/objects/ModelProperties.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr std::array<float, 4> kBreakSpeeds = {1, 2.5f, 5, 7}; // per category; kIndestructible has none
constexpr float kDegree = kBFPi / 180;

} // namespace

bool SimDestructible::InitializeModels()
{
    if (!SimDynamic::InitializeModels()) {
        return false;
    }
    BFString name = mName;
    name.MakeLower();
    mWakesOnTouch = name.Contains("deadguy");
    mIsHinged = !FindHelperPoints(*mStates[0].mNode, "hinge").empty();
    AddBrokenModel();
    return true;
}

void SimDestructible::AddBrokenModel()
{
    const auto file = ModelProperties(*mStates[0].mNode).Find("HavokDamageState=");
    if (const auto broken = file ? LoadThingModel(BFString(*file)) : BFRef<BFGroupNode>()) {
        mStates.back().mNode->SetAttachedNode(broken);
        AddState(*broken);
    }
}

std::uint32_t SimDestructible::GetCollisionCategories() const
{
    return mCategories | kDestructible;
}

BFLayer SimDestructible::GetCollisionLayer() const
{
    return mIsHinged ? kHingedLayer : kLooseLayer;
}

void SimDestructible::PrepareBody(PhysBodyInfo& info, bool) const
{
    info.motion = PhysMotion::BoxInertia;
    info.friction = 0.8f;
    info.restitution = 0.3f;
}

void SimDestructible::CreatePhysics()
{
    SimDynamic::CreatePhysics();
    const float radiusSquared = (mBox.max - mBox.min).LengthSquared() / 4;
    for (const SimDamageState& state : mStates) {
        for (const SimBody& body : state.mBodies) {
            for (const SimBody::Piece& piece : body.mPieces) {
                piece.body->SetDeactivator(2, {radiusSquared, 0.01f, 0.005f, 0.1f, 0.2f});
            }
        }
    }
    mLastPlace = GetPosition();
    if (!GetBody()) {
        return;
    }
    MakeHinges();
    if (mWakesOnTouch) {
        GetBody()->SetMotion(PhysMotion::Keyframed);
    }
    WatchImpacts();
}

void SimDestructible::MakeHinges()
{
    PhysBody& fixed = *BFSimScene::Get()->GetWorld()->GetFixedBody();
    for (const BFHelperPoint* const point : FindHelperPoints(*mNode->AsGroup(), "hinge")) {
        const BFVector3 axle = point->orientation.Rotate(OzeGameConstants::kUp);
        PhysHingeInfo info = PhysConstraint::HingeInWorld(
            *GetBody(), fixed, GetPlace().TransformPoint(point->position), GetPlace().TransformVector(axle));
        const std::vector<float> numbers = ReadNumbersInBrackets(point->name);
        info.maxFrictionTorque = numbers.empty() ? 0 : numbers[0];
        const bool hasLimits = numbers.size() > 2;
        info.limited = hasLimits || info.maxFrictionTorque > 0;
        if (hasLimits) {
            info.minAngle = std::min(numbers[1], numbers[2]) * kDegree;
            info.maxAngle = std::max(numbers[1], numbers[2]) * kDegree;
        }
        mStates[0].mHinges.push_back(PhysConstraint::MakeHinge(GetBody(), &fixed, info));
    }
    ActivateStateBodies();
}

void SimDestructible::WatchImpacts()
{
    const bool isWatched = mCategory != kIndestructible || mWakesOnTouch;
    mListener.Attach(isWatched ? GetBody() : nullptr);
    if (PhysBody* const body = GetBody(); body && body->GetWorld()) {
        CollisionSoundRegistry::RegisterBody(*body, CollisionSoundRegistry::kThing);
    }
}

float SimDestructible::GetMotionLevel() const
{
    const PhysBody* const body = GetBody();
    if (!HasFlag(kAwake) || !body) {
        return 0;
    }
    const float level = mIsHinged ? body->GetAngularVelocity().Length() / OzeGameConstants::kMotionTurnRate
                                  : body->GetLinearVelocity().Length() / OzeGameConstants::kMaxSpeed;
    return std::min(level, 1.0f);
}

void SimDestructible::Reset()
{
    SimDynamic::Reset(); // puts nodes and bodies back
    mLastVelocity = {};
    mLastPlace = GetPosition();
    if (PhysBody* const body = GetBody(); body && body->GetMotion() != PhysMotion::Fixed) {
        body->SetMotion(mWakesOnTouch ? PhysMotion::Keyframed : PhysMotion::BoxInertia);
        body->SetLinearVelocity({});
        body->SetAngularVelocity({});
    }
    WatchImpacts();
}

void SimDestructible::EnterWorld()
{
    SimDynamic::EnterWorld();
    WatchImpacts();
}

void SimDestructible::Update()
{
    PhysBody* const body = GetBody();
    if (HasFlag(kOutOfWorld) || !body || !body->GetWorld()) {
        return;
    }
    if (HasFlag(kActivates)) {
        Activate();
    }
    SetFlag(kWasAwake, HasFlag(kAwake));
    SetFlag(kAwake, body->IsActive() && body->GetMotion() == PhysMotion::BoxInertia);
    if (mListener.TakeTouch() && mWakesOnTouch) {
        body->SetMotion(PhysMotion::BoxInertia);
    }
    if (HasFlag(kAwake) || HasFlag(kWasAwake)) {
        SyncNodesToBodies();
        const BFVector3 place = GetBoundsCentre(), before = std::exchange(mLastPlace, place);
        if (GetRoom()) {
            SetRoom(FindRoomAfterMove(GetRoom(), before, place));
        }
        BreakOnImpact();
    }
}

// Breaks on a sudden loss of speed. All machines simulate that, but only the owner decides.
void SimDestructible::BreakOnImpact()
{
    constexpr float kLeft = 0.8f;
    const BFVector3 velocity = GetBody()->GetLinearVelocity();
    const float before = std::exchange(mLastVelocity, velocity).Length();
    if (!mListener.TakeImpact() || mCategory >= kBreakSpeeds.size() || mState != 0 || !IsLocallyOwned() ||
        before < kBreakSpeeds[mCategory] || velocity.Length() >= kLeft * before) {
        return;
    }
    DamageInfo damage;
    damage.mSource = GetObjectID();
    damage.mKind = kFatalDamage | kPassedThroughDamage | kBlastCoreDamage;
    ApplyDamage(damage);
}

void SimDestructible::OnTouched(const DamageInfo& damage)
{
    const bool isWhole = !HasFlag(kDestroyed);
    SimDynamic::OnTouched(damage);
    if (isWhole && !HasFlag(kDestroyed)) { // the next damage state receives the impulse
        WatchImpacts();
        ApplyImpulseToBodies(GetPointInWorld(damage), damage.mForce * damage.mDirection);
    }
}

void SimDestructible::WriteBin(std::ostream& out) const
{
    SimDynamic::WriteBin(out);
    if (GetRoom()) {
        const PhysBody* const body = GetBody();
        WriteBytes(out, GetPosition());
        WriteBytes(out, GetOrientation());
        WriteBytes(out, body ? body->GetLinearVelocity() : BFVector3());
        WriteBytes(out, body ? body->GetAngularVelocity() : BFVector3());
    }
}

void SimDestructible::ReadBin(std::istream& in)
{
    SimDynamic::ReadBin(in);
    if (!in || !GetRoom()) {
        return;
    }
    const auto position = ReadFinite<BFVector3>(in);
    const auto rotation = ReadFinite<BFQuaternion>(in);
    const auto velocity = ReadFinite<BFVector3>(in), turning = ReadFinite<BFVector3>(in);
    SetWorldPlace(*mNode, {position, rotation.ToMatrix3(), GetPlace().scale});
    MarkMoved();
    SyncBodiesToNodes();
    if (PhysBody* const body = GetBody()) {
        const bool isAtRest = velocity.IsZero() && turning.IsZero();
        if (mWakesOnTouch) {
            body->SetMotion(isAtRest ? PhysMotion::Keyframed : PhysMotion::BoxInertia);
        }
        body->SetLinearVelocity(velocity);
        body->SetAngularVelocity(turning);
        if (isAtRest) {
            body->Deactivate();
        }
    }
    mLastPlace = GetBoundsCentre();
    mLastVelocity = velocity;
    WatchImpacts();
}
