#pragma once

#include "common/code/core/BFCounted.h"

#include <iosfwd>

enum BFNodeType : std::int32_t {
    kLightNode = 1,
    kModelNode = 3,
    kParticleEmitter = 4,
    kGroupNode = 5,
    kAnimatedGroupNode = 6,
    kOrientedGroupNode = 7,
    kLodGroupNode = 8,
    kParticleMesh = 10,
    kTriParticleMesh = 11,
    kDynamicMesh = 14,
    kDynamicMeshEx = 15,
    kModelGeometry = 16,
    kOpaqueGroupNode = 17,
    kFadeGroupNode = 18,
    kRayBundleNode = 19,
    kDrawMarkGroupNode = 20,
    kSceneNode = 21
};

// The root of everything in the scene graph. Its first holder is its maker:
// BFRef<BFGroupNode>::Take(new BFGroupNode).
class BFSceneObject : public BFCounted {
public:
    BFSceneObject& operator=(const BFSceneObject&) = delete;

    BFNodeType GetNodeType() const { return mNodeType; }
    std::uint16_t GetSerial() const { return mSerial; } // counts all objects; 0 follows 65535
    std::int32_t GetVersion() const { return mVersion; }
    virtual void SetVersion(std::int32_t version) { mVersion = version; } // of the record in files

    // Each class's record is that of its base and then its own fields. False when the stream ended early or
    // holds what cannot be.
    virtual bool ReadBinary(std::istream& in);
    virtual bool WriteBinary(std::ostream& out);

protected:
    explicit BFSceneObject(BFNodeType type);
    BFSceneObject(const BFSceneObject& other); // with a serial and holders of its own

private:
    BFNodeType mNodeType;
    std::int32_t mVersion = 2;
    std::uint16_t mSerial;
};
