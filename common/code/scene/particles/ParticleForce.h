#pragma once

#include "common/code/core/BFBinaryExchange.h"
#include "common/code/scene/nodes/BFTransform.h"

#include <memory>

// Acts on the particles of emitters. Forces change their velocities in every step. Colliders are asked less
// often; they may also move a particle and say that they have touched it.
class ParticleForce {
public:
    enum Type : std::uint32_t { // files hold these numbers
        kPoint,
        kDirectional,
        kField,
        kPlaneCollider,
        kSphereCollider,
        kNodeCollider,
        kWorldCollider,
        kDrag,
        kVortex = 9 // stays out of files
    };
    static std::shared_ptr<ParticleForce> Create(std::uint32_t type); // null for a type that files don't hold

    virtual ~ParticleForce() = default;
    virtual std::shared_ptr<ParticleForce> Clone() const = 0;
    Type GetType() const { return mType; }
    bool IsCollider() const { return kPlaneCollider <= mType && mType <= kWorldCollider; }

    // The particle has come from one place to the other. The step is in seconds and grows shorter when
    // something stops the particle; the age is that of the emitter.
    virtual bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
                       float age) = 0;
    virtual BFVector3 GetContactNormal() const { return {}; } // where it touched the last particle
    virtual void Transform(const BFTransform&) {}             // into another frame

    virtual bool ReadBinary(std::istream& in);
    virtual bool WriteBinary(std::ostream& out);

    bool mIsShared = false; // copies of an emitter act with the same force, not with a copy of it
    bool mIsStored = false; // in the record of the emitter

protected:
    explicit ParticleForce(Type type) : mType(type) {}

    virtual void ListFields(BFBinaryExchange& stream) = 0;

private:
    Type mType;
};

// What all classes of forces have in common.
template <class T, ParticleForce::Type type> class ParticleForceKind : public ParticleForce {
public:
    ParticleForceKind() : ParticleForce(type) {}
    std::shared_ptr<ParticleForce> Clone() const override
    {
        return std::make_shared<T>(static_cast<const T&>(*this));
    }
};
