#include "common/code/simcore/HavokReader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFVector4.h"
#include "common/code/scene/loaders/BFChunkHeader.h"

#include <cmath>

namespace {

enum class Shape : std::int32_t { Box = 6, Capsule };
enum class Joint : std::int32_t { Ball, Hinge, LimitedHinge, Ragdoll = 7 };

// Each record is described once, for reading and writing.
template <class T> void Transfer(std::istream& in, T& value)
{
    ReadBytes(in, value);
}
template <class T> void Transfer(std::ostream& out, const T& value)
{
    WriteBytes(out, value);
}
void Transfer(std::istream& in, BFVector3& vector)
{
    vector = ReadBytes<BFVector4>(in).XYZ();
}
void Transfer(std::ostream& out, const BFVector3& vector)
{
    WriteBytes(out, BFVector4{vector.x, vector.y, vector.z, 0});
}
template <class Stream, class... Field> void TransferAll(Stream& stream, Field&&... fields)
{
    (Transfer(stream, fields), ...);
}

struct ShapeHead {
    std::int32_t userData = 0;
    float radius = 0.05f; // capsules only; boxes have sharp edges
};

template <class Stream, class Body> void TransferBody(Stream& stream, Body& body)
{
    std::uint8_t unused = 0; // types that our physics ignores
    TransferAll(stream, body.filterWord, unused);
    if constexpr (requires { stream.get(); }) {
        SkipBytes(stream, ReadCount(stream, sizeof(std::uint32_t)) * sizeof(std::uint32_t)); // properties
    } else {
        WriteBytes(stream, std::uint32_t(0));
    }
    TransferAll(stream, unused, body.contactProcessDelay, body.position, body.rotation, body.linearVelocity,
                body.angularVelocity, body.inertia.r0, body.inertia.r1, body.inertia.r2, body.centreOfMass,
                body.mass, body.linearDamping, body.angularDamping, body.friction, body.restitution,
                body.motion, body.deactivator);
}

template <class Stream, class Ragdoll> void TransferRagdoll(Stream& stream, Ragdoll& joint)
{
    TransferAll(stream, joint.pivotInA, joint.pivotInB, joint.planeInA, joint.planeInB, joint.twistInA,
                joint.twistInB, joint.limits, joint.maxFrictionTorque);
}

// Files describe the axle in the first body by two directions perpendicular to it.
BFVector3 GetSecondAcross(const PhysHingeInfo& hinge)
{
    return hinge.axleInA.Cross(hinge.perpInA);
}

BFVector3 GetAnyAcross(const BFVector3& axle)
{
    const BFVector3 other = std::abs(axle.x) < 0.7f ? BFVector3{1, 0, 0} : BFVector3{0, 1, 0};
    return axle.Cross(other).GetNormalized();
}

} // namespace

BFRef<PhysConstraint> HavokConstraint::Join(PhysBody* a, PhysBody* b) const
{
    if (const auto* const hinge = std::get_if<PhysHingeInfo>(&mForm)) {
        return PhysConstraint::MakeHinge(a, b, *hinge);
    }
    if (const auto* const ragdoll = std::get_if<PhysRagdollInfo>(&mForm)) {
        return PhysConstraint::MakeRagdoll(a, b, *ragdoll);
    }
    const Ball& ball = std::get<Ball>(mForm);
    return PhysConstraint::MakeBall(a, b, ball.pivotInA, ball.pivotInB);
}

bool HavokReader::Read(BFRef<PhysShape>& shape, float scale)
{
    const auto kind = ReadBytes<Shape>(mStream);
    if (kind != Shape::Box && kind != Shape::Capsule) {
        BFErrorRecord("HavokReader::Read") << "Unknown shape type\n";
        return false;
    }
    ShapeHead head;
    BFVector3 first, second;
    TransferAll(mStream, head.userData, head.radius, first);
    if (kind == Shape::Box) {
        shape = BFRef<PhysShape>::Take(new PhysBox(first * scale));
    } else {
        Transfer(mStream, second);
        shape = BFRef<PhysShape>::Take(new PhysCapsule(first * scale, second * scale, head.radius * scale));
    }
    shape->SetUserValue(std::uint16_t(head.userData));
    return bool(mStream);
}

bool HavokReader::ReadRigidBody(PhysBodyInfo& body, PhysShape* shape, float scale)
{
    constexpr float kFriction = 0.5f, kRestitution = 0.05f; // override the file's values
    TransferBody(mStream, body);
    body.shape = shape;
    body.position *= scale;
    body.centreOfMass *= scale;
    body.mass *= scale;
    body.friction = kFriction;
    body.restitution = kRestitution;
    return bool(mStream);
}

bool HavokReader::Read(HavokConstraint& constraint, float scale)
{
    const auto kind = ReadBytes<Joint>(mStream);
    ReadBytes<std::int32_t>(mStream);
    if (kind == Joint::Ball) {
        HavokConstraint::Ball ball;
        TransferAll(mStream, ball.pivotInA, ball.pivotInB);
        constraint.mForm = ball;
    } else if (kind == Joint::Hinge || kind == Joint::LimitedHinge) {
        PhysHingeInfo hinge;
        BFVector3 across;
        TransferAll(mStream, hinge.pivotInA, hinge.pivotInB);
        if (kind == Joint::Hinge) {
            TransferAll(mStream, hinge.axleInB, hinge.perpInA, across);
            hinge.axleInA = hinge.perpInA.Cross(across);
            hinge.perpInB = GetAnyAcross(hinge.axleInB);
        } else {
            TransferAll(mStream, hinge.perpInB, hinge.axleInA, hinge.axleInB, hinge.perpInA, across,
                        hinge.minAngle, hinge.maxAngle, hinge.maxFrictionTorque);
            hinge.limited = true;
        }
        constraint.mForm = hinge;
    } else if (kind == Joint::Ragdoll) {
        PhysRagdollInfo ragdoll{};
        TransferRagdoll(mStream, ragdoll);
        constraint.mForm = ragdoll;
    } else {
        BFErrorRecord("HavokReader::Read") << "Unknown constraint type\n";
        return false;
    }
    std::visit(
        [scale](auto& form) {
            form.pivotInA *= scale;
            form.pivotInB *= scale;
        },
        constraint.mForm);
    return bool(mStream);
}

void HavokWriter::Write(const PhysShape& shape)
{
    ShapeHead head;
    head.userData = shape.GetUserValue();
    if (shape.GetKind() == PhysShapeKind::Box) {
        TransferAll(mStream, Shape::Box, head.userData, head.radius,
                    static_cast<const PhysBox&>(shape).GetHalf());
        return;
    }
    const auto& capsule = static_cast<const PhysCapsule&>(shape);
    TransferAll(mStream, Shape::Capsule, head.userData, capsule.GetRadius(), capsule.GetPointA(),
                capsule.GetPointB());
}

void HavokWriter::WriteRigidBody(const PhysBodyInfo& body)
{
    TransferBody(mStream, body);
}

void HavokWriter::Write(const HavokConstraint& constraint)
{
    constexpr std::int32_t kUserData = 0;
    if (const auto* const hinge = std::get_if<PhysHingeInfo>(&constraint.mForm)) {
        TransferAll(mStream, Joint::LimitedHinge, kUserData, hinge->pivotInA, hinge->pivotInB, hinge->perpInB,
                    hinge->axleInA, hinge->axleInB, hinge->perpInA, GetSecondAcross(*hinge), hinge->minAngle,
                    hinge->maxAngle, hinge->maxFrictionTorque);
    } else if (const auto* const ragdoll = std::get_if<PhysRagdollInfo>(&constraint.mForm)) {
        TransferAll(mStream, Joint::Ragdoll, kUserData);
        TransferRagdoll(mStream, *ragdoll);
    } else {
        const auto& ball = std::get<HavokConstraint::Ball>(constraint.mForm);
        TransferAll(mStream, Joint::Ball, kUserData, ball.pivotInA, ball.pivotInB);
    }
}
