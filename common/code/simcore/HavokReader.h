#pragma once

#include "platform/physics/PhysConstraint.h"

#include <iosfwd>
#include <variant>

// A joint as described in a file, before it connects bodies.
struct HavokConstraint {
    struct Ball {
        BFVector3 pivotInA, pivotInB;
    };

    BFRef<PhysConstraint> Join(PhysBody* a, PhysBody* b) const;

    std::variant<Ball, PhysHingeInfo, PhysRagdollInfo> mForm;
};

// Reads the records of a ragdoll file: shapes, bodies and joints. All lengths are multiplied by the scale.
class HavokReader {
public:
    explicit HavokReader(std::istream& in) : mStream(in) {}

    // For an unknown kind, these return false and leave the rest of the record unread.
    bool Read(BFRef<PhysShape>& shape, float scale);
    bool Read(HavokConstraint& constraint, float scale);
    bool ReadRigidBody(PhysBodyInfo& body, PhysShape* shape, float scale); // false when the stream has ended

private:
    std::istream& mStream;
};

// Writes the same records. Shapes must be boxes or capsules.
class HavokWriter {
public:
    explicit HavokWriter(std::ostream& out) : mStream(out) {}

    void Write(const PhysShape& shape);
    void Write(const HavokConstraint& constraint);
    void WriteRigidBody(const PhysBodyInfo& body);

private:
    std::ostream& mStream;
};
