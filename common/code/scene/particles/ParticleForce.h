#pragma once

#include "common/code/core/BFBinaryExchange.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <memory>

// Acts on the particles of emitters. Forces change velocities in every step. Colliders are applied less
// often; they may also move a particle, and report whether they touched it.
class ParticleForce {
public:
    enum Type : std::uint32_t { // stored in files
        kPoint,
        kDirectional,
        kField,
        kPlaneCollider,
        kSphereCollider,
        kNodeCollider,
        kWorldCollider,
        kDrag,
        kVortex = 9 // never stored
    };
    static std::shared_ptr<ParticleForce> Create(std::uint32_t type); // null for types that are never stored

    virtual ~ParticleForce() = default;
    virtual std::shared_ptr<ParticleForce> Clone() const = 0;
    Type GetType() const { return mType; }
    bool IsCollider() const { return kPlaneCollider <= mType && mType <= kWorldCollider; }

    // The particle has moved between the two points. The step is in seconds; a collision may shorten it. The
    // age is the emitter's.
    virtual bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
                       float age) = 0;
    virtual BFVector3 GetContactNormal() const { return {}; } // belongs to the last particle touched
    virtual void Transform(const BFTransform&) {}             // converts it to another space

    virtual bool ReadBinary(std::istream& in);
    virtual bool WriteBinary(std::ostream& out);

    bool mIsShared = false; // copied emitters share this force instead of cloning it
    bool mIsStored = false; // stored in the emitter's record

protected:
    explicit ParticleForce(Type type) : mType(type) {}

    virtual void ListFields(BFBinaryExchange& stream) = 0;

private:
    Type mType;
};

// Implements Clone for each class of forces.
template <class T, ParticleForce::Type type> class ParticleForceKind : public ParticleForce {
public:
    ParticleForceKind() : ParticleForce(type) {}
    std::shared_ptr<ParticleForce> Clone() const override
    {
        return std::make_shared<T>(static_cast<const T&>(*this));
    }
};
