#pragma once

#include "common/code/scene/nodes/BFGeometryNode.h"
#include "platform/physics/PhysShape.h"

// Triangles of one class and material.
struct BFCollisionPart {
    enum Flag : std::uint16_t { // upper byte of the kind; the lower one is the class
        kOwnVertices = 0x400,   // indexes mVertices, not the drawn model's vertices
        kPeopleOnly = 0x800,
        kMarksMaterial = 0x1000
    };
    std::uint16_t kind = 0, surface = 0, material = 0;
    std::vector<std::uint16_t> indices;

    std::uint8_t GetClass() const { return std::uint8_t(kind); }
};

// A shape as described in a model's file. Copies of the model share it.
struct BFCollisionShape {
    enum Type : std::uint32_t { kBox, kCapsule, kSphere, kMesh, kHull, kList, kWithMeshes, kRoomTriangles };

    Type type = kBox;
    std::uint16_t material = 0;
    std::uint16_t kind = 0; // class of a mesh
    BFRef<PhysShape> shape; // null for the triangles of a room, and if a mesh has none
    PhysTransform place;    // relative to the node
    bool isStrip = false;
    std::vector<BFCollisionPart> parts; // rooms only
};

// The collision data of a model. It follows the model in its file and is attached to the model's node.
class BFNodeCollision : public BFNodeData {
public:
    // Null if the data is invalid.
    static std::unique_ptr<BFNodeCollision> Read(std::istream& in, const BFString& name,
                                                 std::uint32_t version, BFGeometryNode& node);
    std::unique_ptr<BFNodeData> Clone(BFGeometryNode& node) const override;

    std::span<const BFVector3> GetVertices(const BFCollisionPart& part) const;

    BFString mName;
    BFGeometryNode* mNode = nullptr;
    std::shared_ptr<const std::vector<BFVector3>> mVertices;
    float mVolume = 0, mMass = 0; // 0: not given
    BFVector3 mCentreOfMass;
    BFMatrix3 mInertia;
    std::vector<std::shared_ptr<const BFCollisionShape>> mShapes;
};
