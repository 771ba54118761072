#pragma once

#include "platform/physics/PhysConstraint.h"

#include <iosfwd>
#include <variant>

// A joint as a file describes it, before it has bodies.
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

    // False, and nothing more is read of the record, for a kind that is unknown.
    bool Read(BFRef<PhysShape>& shape, float scale);
    bool Read(HavokConstraint& constraint, float scale);
    bool ReadRigidBody(PhysBodyInfo& body, PhysShape* shape, float scale); // false when the stream has ended

private:
    std::istream& mStream;
};

// The same records for those who make such files. Shapes are boxes and capsules.
class HavokWriter {
public:
    explicit HavokWriter(std::ostream& out) : mStream(out) {}

    void Write(const PhysShape& shape);
    void Write(const HavokConstraint& constraint);
    void WriteRigidBody(const PhysBodyInfo& body);

private:
    std::ostream& mStream;
};
