#include "platform/physics/PhysImpl.h"

#include <BulletDynamics/ConstraintSolver/btGeneric6DofSpring2Constraint.h>

#include <algorithm>

namespace {

// The frame of a joint in a body, from its x and z axes.
btTransform MakeFrame(const PhysBody& body, const BFVector3& pivot, const btVector3& x, const btVector3& z)
{
    const btVector3 y = z.cross(x);
    const btMatrix3x3 basis(x.x(), y.x(), z.x(), x.y(), y.y(), z.y(), x.z(), y.z(), z.z());
    return BodyImpl(body).centre.inverse() * btTransform(basis, ToBt(pivot));
}

btVector3 MakePerpendicular(const BFVector3& v, const btVector3& axis)
{
    return (ToBt(v) - axis * axis.dot(ToBt(v))).normalized();
}

btTransform MakeHingeFrame(const PhysBody& body, const BFVector3& pivot, const BFVector3& axle,
                           const BFVector3& perpendicular)
{
    const btVector3 z = ToBt(axle).normalized();
    return MakeFrame(body, pivot, MakePerpendicular(perpendicular, z), z);
}

btTransform MakeRagdollFrame(const PhysBody& body, const BFVector3& pivot, const BFVector3& twist,
                             const BFVector3& plane)
{
    const btVector3 x = ToBt(twist).normalized();
    return MakeFrame(body, pivot, x, x.cross(MakePerpendicular(plane, x)));
}

} // namespace

PhysConstraint::PhysConstraint(PhysBody* a, PhysBody* b)
    : mBodyA(a), mBodyB(b), mImpl(std::make_unique<Impl>())
{
}

PhysConstraint::~PhysConstraint() = default;

BFRef<PhysConstraint> PhysConstraint::MakeBall(PhysBody* a, PhysBody* b, const BFVector3& inA,
                                               const BFVector3& inB)
{
    const auto made = BFRef<PhysConstraint>::Take(new PhysConstraint(a, b));
    const PhysBodyImpl &first = BodyImpl(*a), &second = BodyImpl(*b);
    made->mImpl->constraint = std::make_unique<btPoint2PointConstraint>(
        *first.body, *second.body, first.centre.inverse() * ToBt(inA), second.centre.inverse() * ToBt(inB));
    return made;
}

PhysHingeInfo PhysConstraint::HingeInWorld(const PhysBody& a, const PhysBody& b, const BFVector3& pivot,
                                           const BFVector3& axle)
{
    const btVector3 axis = ToBt(axle).normalized();
    btVector3 perpendicular, other;
    btPlaneSpace1(axis, perpendicular, other);
    const btTransform inA = BodyImpl(a).GetFrame().inverse(), inB = BodyImpl(b).GetFrame().inverse();
    PhysHingeInfo info;
    info.pivotInA = FromBt(inA * ToBt(pivot));
    info.pivotInB = FromBt(inB * ToBt(pivot));
    info.axleInA = FromBt(inA.getBasis() * axis);
    info.axleInB = FromBt(inB.getBasis() * axis);
    info.perpInA = FromBt(inA.getBasis() * perpendicular);
    info.perpInB = FromBt(inB.getBasis() * perpendicular);
    return info;
}

BFRef<PhysConstraint> PhysConstraint::MakeHinge(PhysBody* a, PhysBody* b, const PhysHingeInfo& info)
{
    const auto made = BFRef<PhysConstraint>::Take(new PhysConstraint(a, b));
    auto hinge = std::make_unique<btHingeConstraint>(
        *BodyImpl(*a).body, *BodyImpl(*b).body, MakeHingeFrame(*a, info.pivotInA, info.axleInA, info.perpInA),
        MakeHingeFrame(*b, info.pivotInB, info.axleInB, info.perpInB), false); // true would mirror its angles
    constexpr float kFullTurn = 6.2f, kSoftness = 1, kBias = 0.3f, kBounce = 0;
    if (info.limited && info.maxAngle - info.minAngle < kFullTurn) {
        hinge->setLimit(info.minAngle, info.maxAngle, kSoftness, kBias, kBounce);
    } else {
        hinge->setLimit(1, -1); // free
    }
    made->mImpl->kind = Impl::kHinge;
    made->mImpl->constraint = std::move(hinge);
    made->mImpl->frictionTorque = info.maxFrictionTorque;
    made->SetStrength(1);
    return made;
}

BFRef<PhysConstraint> PhysConstraint::MakeRagdoll(PhysBody* a, PhysBody* b, const PhysRagdollInfo& info)
{
    const auto made = BFRef<PhysConstraint>::Take(new PhysConstraint(a, b));
    made->mImpl->kind = Impl::kRagdoll;
    made->mImpl->constraint = std::make_unique<btGeneric6DofSpring2Constraint>(
        *BodyImpl(*a).body, *BodyImpl(*b).body,
        MakeRagdollFrame(*a, info.pivotInA, info.twistInA, info.planeInA),
        MakeRagdollFrame(*b, info.pivotInB, info.twistInB, info.planeInB), RO_XYZ);
    made->mImpl->constraint->setOverrideNumSolverIterations(20);
    made->mImpl->frictionTorque = info.maxFrictionTorque;
    made->SetLimits(info.limits);
    made->SetStrength(1);
    return made;
}

void PhysConstraint::SetStrength(float factor)
{
    constexpr float kStep = 1 / 60.0f;
    const float torque = mImpl->frictionTorque * factor;
    if (mImpl->kind == Impl::kHinge) { // friction is a motor with target speed 0
        static_cast<btHingeConstraint&>(*mImpl->constraint).enableAngularMotor(torque > 0, 0, torque * kStep);
    } else if (mImpl->kind == Impl::kRagdoll) {
        auto& joint = static_cast<btGeneric6DofSpring2Constraint&>(*mImpl->constraint);
        for (int axis = 3; axis < 6; ++axis) {
            joint.enableMotor(axis, torque > 0);
            joint.setTargetVelocity(axis, 0);
            joint.setMaxMotorForce(axis, torque * kStep);
        }
    }
}

void PhysConstraint::SetLimits(const std::array<float, 5>& limits)
{
    if (mImpl->kind != Impl::kRagdoll) {
        return;
    }
    const auto [cone, planeMin, planeMax, twistMin, twistMax] = limits;
    const float swing = std::min(cone, 1.5f); // gimbal lock at a quarter turn
    auto& joint = static_cast<btGeneric6DofSpring2Constraint&>(*mImpl->constraint);
    joint.setLinearLowerLimit({0, 0, 0});
    joint.setLinearUpperLimit({0, 0, 0});
    joint.setAngularLowerLimit({twistMin, -swing, planeMin});
    joint.setAngularUpperLimit({twistMax, swing, planeMax});
}
