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

// Base class of everything in the scene graph. Objects start with one reference, which their creator takes
// over: BFRef<BFGroupNode>::Take(new BFGroupNode).
class BFSceneObject : public BFCounted {
public:
    BFSceneObject& operator=(const BFSceneObject&) = delete;

    BFNodeType GetNodeType() const { return mNodeType; }
    std::uint16_t GetSerial() const { return mSerial; } // numbers all objects; wraps at 65535
    std::int32_t GetVersion() const { return mVersion; }
    virtual void SetVersion(std::int32_t version) { mVersion = version; } // version of the file record

    // A class's record is that of its base class, followed by its own fields. Returns false if the stream
    // ends early or has invalid data.
    virtual bool ReadBinary(std::istream& in);
    virtual bool WriteBinary(std::ostream& out);

protected:
    explicit BFSceneObject(BFNodeType type);
    BFSceneObject(const BFSceneObject& other); // the copy gets its own serial and reference count

private:
    BFNodeType mNodeType;
    std::int32_t mVersion = 2;
    std::uint16_t mSerial;
};
