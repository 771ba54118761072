// The physics bodies of an object: one for each collision shape of its models.
#include "code/simulation/objects/ModelProperties.h"
#include "code/simulation/objects/SimDynamic.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

bool IsAnimated(BFXformObject& node)
{
    return node.GetAnimationController() || (node.GetParent() && IsAnimated(*node.GetParent()));
}

bool HasMesh(const PhysShape& shape)
{
    if (shape.GetKind() == PhysShapeKind::List) {
        return std::ranges::any_of(static_cast<const PhysList&>(shape).GetChildren(),
                                   [](const PhysList::Child& child) { return HasMesh(*child.shape); });
    }
    return shape.GetKind() == PhysShapeKind::Mesh;
}

// Objects with the same sub-group share a group. Their groups count down, as those of people count up from 1.
std::uint32_t GetCollisionGroup(std::uint16_t subGroup)
{
    constexpr std::uint32_t kGroups = 2047;
    return subGroup == 0 ? 0 : kGroups - (subGroup - 1u) % kGroups;
}

// Puts a body to sleep once it lies still; large ones take longer.
void SetDeactivator(PhysBody& body)
{
    const BFBox box = body.GetShape()->GetBox({}, 0);
    body.SetDeactivator(2, {((box.max - box.min) / 2).LengthSquared(), 0.01f, 0.005f, 0.1f, 0.005f});
}

} // namespace

const SimDamageState& SimDynamic::GetState() const
{
    static const SimDamageState kNone;
    return mState < mStates.size() ? mStates[mState] : kNone;
}

PhysBody* SimDynamic::GetBody() const
{
    const std::vector<SimBody>& bodies = GetState().mBodies;
    return bodies.empty() || bodies[0].mPieces.empty() ? nullptr : bodies[0].mPieces[0].body.Get();
}

void SimDynamic::CreatePhysics()
{
    for (SimDamageState& state : mStates) {
        CreateRigidBodies(state);
    }
    ActivateStateBodies();
}

std::uint32_t SimDynamic::GetCollisionCategories() const
{
    return mCategories | kProp;
}

BFLayer SimDynamic::GetCollisionLayer() const
{
    return kPropLayer;
}

void SimDynamic::PrepareBody(PhysBodyInfo& info, bool isAnimated) const
{
    const auto isLoose = [](const BFSimEntity* parent) {
        const auto* const thing = dynamic_cast<const SimDynamic*>(parent);
        return thing && thing->IsMovedByPhysics();
    };
    info.motion =
        isAnimated || std::ranges::any_of(GetParents(), isLoose) ? PhysMotion::Keyframed : PhysMotion::Fixed;
}

void SimDynamic::CreateRigidBodies(SimDamageState& state)
{
    constexpr float kUsualMass = 2.5f;
    state.mBodies.clear();
    for (const auto& [group, collision] : CollectPhysicsNodes(*state.mNode)) {
        PhysBodyInfo info;
        info.filterWord = MakeFilterWord(GetCollisionLayer(), GetCollisionCategories(),
                                         GetCollisionGroup(state.mCollisionSubGroup));
        info.restitution = 0.5f;
        info.mass = collision->mMass;
        if (info.mass > 0) {
            info.centreOfMass = collision->mCentreOfMass;
            info.inertia = collision->mInertia;
        }
        PrepareBody(info, IsAnimated(*group));
        info.restitution =
            ModelProperties(*group).FindFloat("HavokRestitution0_0=").value_or(info.restitution);
        if (info.motion == PhysMotion::BoxInertia && info.mass <= 0) {
            BFErrorRecord("SimDynamic::CreateRigidBodies", 1126)
                << "SimDynamic: Mass not set for " << mName << '\n';
            info.mass = kUsualMass;
        }
        state.mBodies.push_back({group, group->GetLocal(), {}});
        CreateBodiesForNode(*collision, info, state.mBodies.back());
    }
}

void SimDynamic::CreateBodiesForNode(const BFNodeCollision& collision, PhysBodyInfo info, SimBody& into)
{
    const PhysMotion motion = info.motion;
    for (const auto& shape : collision.mShapes) {
        if (!shape->shape) {
            continue;
        }
        SimBody::Piece piece = {{}, shape->place};
        const PhysTransform place = into.GetPlace(piece);
        info.shape = shape->shape.Get();
        info.position = place.position;
        info.rotation = place.rotation;
        info.motion = HasMesh(*shape->shape) ? PhysMotion::Fixed : motion;
        piece.body = BFRef<PhysBody>::Take(new PhysBody(info));
        SetDeactivator(*piece.body);
        Own(*piece.body);
        into.mPieces.push_back(piece);
    }
}

void SimDynamic::AddHinge(PhysConstraint& hinge)
{
    mStates[mState].mHinges.emplace_back(&hinge);
    if (!HasFlag(kOutOfWorld)) {
        BFSimScene::Get()->AddConstraint(&hinge);
    }
}

void SimDynamic::ActivateStateBodies()
{
    mBox = GetState().mBox;
    if (HasFlag(kOutOfWorld) || !BFSimScene::Get()) {
        return;
    }
    VisitBodies([](PhysBody& body) {
        if (!body.GetWorld()) {
            BFSimScene::Get()->AddEntity(&body);
        }
    });
    for (const BFRef<PhysConstraint>& hinge : GetState().mHinges) {
        BFSimScene::Get()->AddConstraint(hinge.Get());
    }
}

void SimDynamic::RemoveBodies(const SimDamageState& state)
{
    for (const BFRef<PhysConstraint>& hinge : state.mHinges) {
        BFSimScene::Get()->RemoveConstraint(hinge.Get());
    }
    for (const SimBody& body : state.mBodies) {
        for (const SimBody::Piece& piece : body.mPieces) {
            if (PhysWorld* const world = piece.body->GetWorld()) {
                world->Remove(piece.body.Get());
            }
        }
    }
}

void SimDynamic::SyncBodiesToNodes()
{
    for (const SimBody& body : GetState().mBodies) {
        for (const SimBody::Piece& piece : body.mPieces) {
            piece.body->SetTransform(body.GetPlace(piece));
        }
    }
    for (BFSimEntity* const child : GetChildren()) {
        if (auto* const thing = dynamic_cast<SimDynamic*>(child)) {
            thing->SyncBodiesToNodes();
        }
    }
}

// Moving the first body moves the whole object, whose own node holds its position.
void SimDynamic::PlaceGroup(const SimBody& body, const BFVector3& position, const BFQuaternion& rotation)
{
    const bool isFirst = &body == &GetState().mBodies.front();
    BFXformObject& node = isFirst ? *mNode : *body.mGroup;
    const BFTransform &group = body.mGroup->GetWorld(), &moved = node.GetWorld();
    const BFQuaternion turn = rotation * BFQuaternion::FromMatrix(group.rotation).Conjugate();
    SetWorldPlace(node, {position + turn.Rotate(moved.position - group.position),
                         (turn * BFQuaternion::FromMatrix(moved.rotation)).ToMatrix3(), moved.scale});
}

void SimDynamic::SyncNodesToBodies()
{
    if (HasFlag(kAwake) || HasFlag(kWasAwake)) {
        for (const SimBody& body : GetState().mBodies) {
            if (body.mPieces.empty()) {
                continue;
            }
            const auto& [moved, place] = body.mPieces[0];
            const PhysTransform at = moved->GetTransform();
            const BFQuaternion turn = at.rotation * place.rotation.Conjugate();
            const float scale = body.mGroup->GetWorld().scale;
            PlaceGroup(body, at.position - turn.Rotate(place.position * scale), turn);
        }
        MarkMoved();
    }
    for (BFSimEntity* const child : GetChildren()) {
        if (auto* const thing = dynamic_cast<SimDynamic*>(child)) {
            thing->SyncNodesToBodies();
        }
    }
}

void SimDynamic::ApplyImpulseToBodies(const BFVector3& point, const BFVector3& impulse)
{
    VisitBodies([&](PhysBody& body) { body.ApplyPointImpulse(impulse, point); });
}

std::uint32_t SimDynamic::DescribeHit(const PhysHit& hit) const
{
    std::uint32_t part = 0;
    for (std::uint32_t i = 0; const SimBody& body : GetState().mBodies) {
        if (std::ranges::any_of(
                body.mPieces, [&](const SimBody::Piece& piece) { return piece.body.Get() == hit.object; })) {
            part = i;
        }
        ++i;
    }
    return part | GetContactSurfaceMaterial(hit) << 8;
}

bool SimDynamic::RayCastOwnBodies(const BFRay& ray, BFRayCastResult& result, float length,
                                  std::uint32_t mask) const
{
    PhysClosestHit nearest;
    VisitBodies([&](PhysBody& body) { PhysWorld::CastRay(body, ray.origin, ray.At(length), mask, nearest); });
    if (nearest.mHit.object) {
        result.mPart = DescribeHit(nearest.mHit);
        result.mDistance = nearest.mHit.fraction * length;
        result.mPoint = nearest.mHit.point;
        result.mNormal = nearest.mHit.normal;
    }
    return nearest.mHit.object;
}

const BFTransform& SimDynamic::GetPartPlace(std::uint32_t part) const
{
    const std::vector<SimBody>& bodies = GetState().mBodies;
    const std::size_t index = part & 0xFF;
    return index < bodies.size() ? bodies[index].mGroup->GetWorld() : GetPlace();
}

void SimDynamic::WorldToPart(std::uint32_t part, BFVector3& point, BFVector3& direction) const
{
    const BFTransform& place = GetPartPlace(part);
    point = place.ToLocalPoint(point);
    direction = place.ToLocalVector(direction);
}

void SimDynamic::PartToWorld(std::uint32_t part, BFVector3& point, BFVector3& direction) const
{
    const BFTransform& place = GetPartPlace(part);
    point = place.TransformPoint(point);
    direction = place.TransformVector(direction);
}
