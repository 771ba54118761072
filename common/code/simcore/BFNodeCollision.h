#pragma once

#include "common/code/scene/nodes/BFGeometryNode.h"
#include "platform/physics/PhysShape.h"

// Triangles of one class and material.
struct BFCollisionPart {
    enum Flag : std::uint16_t { // upper byte of the kind; the lower one is the class
        kOwnVertices = 0x400,   // of the description, not those that are drawn
        kPeopleOnly = 0x800,
        kMarksMaterial = 0x1000
    };
    std::uint16_t kind = 0, surface = 0, material = 0;
    std::vector<std::uint16_t> indices;

    std::uint8_t GetClass() const { return std::uint8_t(kind); }
};

// A shape as a model's file describes it. Copies of the model share it.
struct BFCollisionShape {
    enum Type : std::uint32_t { kBox, kCapsule, kSphere, kMesh, kHull, kList, kWithMeshes, kRoomTriangles };

    Type type = kBox;
    std::uint16_t material = 0;
    std::uint16_t kind = 0; // class of a mesh
    BFRef<PhysShape> shape; // null for the triangles of a room
    PhysTransform place;    // in the frame of the node
    bool isStrip = false;
    std::vector<BFCollisionPart> parts; // of a room
};

// What a model is for the physics. It follows the model in its file and hangs on its node.
class BFNodeCollision : public BFNodeData {
public:
    // null when the data can't be right
    static std::unique_ptr<BFNodeCollision> Read(std::istream& in, const BFString& name,
                                                 std::uint32_t version, BFGeometryNode& node);
    std::unique_ptr<BFNodeData> Clone(BFGeometryNode& node) const override;

    std::span<const BFVector3> GetVertices(const BFCollisionPart& part) const;

    BFString mName;
    BFGeometryNode* mNode = nullptr;
    std::shared_ptr<const std::vector<BFVector3>> mVertices;
    float mVolume = 0, mMass = 0; // no mass: none was given
    BFVector3 mCentreOfMass;
    BFMatrix3 mInertia;
    std::vector<std::shared_ptr<const BFCollisionShape>> mShapes;
};
