/*
 * Makes a force from its stored type number and moves its fields to or from a stream. Reading and
 * writing both go through ListFields, so one list fixes the order for both directions.
 */
#include "common/code/scene/particles/ParticleForce.h"

#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/particles/ParticleForces.h"

std::shared_ptr<ParticleForce> ParticleForce::Create(std::uint32_t type)
{
    switch (type) {
    case kPoint:
        return std::make_shared<ParticlePointForce>();
    case kDirectional:
        return std::make_shared<ParticleDirectionalForce>();
    case kField:
        return std::make_shared<ParticleFieldForce>();
    case kPlaneCollider:
        return std::make_shared<ParticlePlaneColliderForce>();
    case kSphereCollider:
        return std::make_shared<ParticleSphereColliderForce>();
    case kNodeCollider:
        return std::make_shared<ParticleNodeColliderForce>();
    case kWorldCollider:
        return std::make_shared<ParticleColliderForce>();
    case kDrag:
        return std::make_shared<ParticleDragForce>();
    default:
        // Also reached by kVortex and by numbers outside the enum, so a caller that reads the type
        // from a file must check for null.
        return nullptr;
    }
}

bool ParticleForce::ReadBinary(std::istream& in)
{
    BFBinaryExchange stream(in);
    ListFields(stream);
    return bool(in);
}

bool ParticleForce::WriteBinary(std::ostream& out)
{
    BFBinaryExchange stream(out);
    ListFields(stream);
    return bool(out);
}
