#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/particles/ParticleForce.h"

#include <functional>
#include <optional>

// An infinite plane that particles bounce off.
class ParticlePlaneColliderForce final
    : public ParticleForceKind<ParticlePlaneColliderForce, ParticleForce::kPlaneCollider> {
public:
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    BFVector3 GetContactNormal() const override { return mPlane.normal; }
    void Transform(const BFTransform& frame) override { mOrigin = frame.TransformPoint(mOrigin); }

    float mRestitution = 0; // share of its speed that a particle keeps
    BFPlane mPlane;

protected:
    void ListFields(BFBinaryExchange& stream) override
    {
        stream(mRestitution, mSpare, mOrigin, mAxisU, mAxisV, mPlane);
    }

private:
    std::array<float, 2> mSpare{};
    BFVector3 mOrigin, mAxisU{1, 0, 0}, mAxisV{0, 1, 0}; // only used by the authoring tools
};

// A sphere that particles bounce off. It may move.
class ParticleSphereColliderForce final
    : public ParticleForceKind<ParticleSphereColliderForce, ParticleForce::kSphereCollider> {
public:
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    void Transform(const BFTransform& frame) override { mCentre = frame.TransformPoint(mCentre); }

    float mRestitution = 0;
    BFVector3 mCentre;
    float mSquaredRadius = 0;
    BFVector3 mStep; // movement of the sphere in one particle step

protected:
    void ListFields(BFBinaryExchange& stream) override
    {
        stream(mRestitution, mSpare[0], mCentre, mSpare[1], mSquaredRadius, mSpare[2], mSpare[3]);
    }

private:
    std::array<float, 4> mSpare{};
};

// Holds a node and reports contact with every particle, but doesn't affect them.
class ParticleNodeColliderForce final
    : public ParticleForceKind<ParticleNodeColliderForce, ParticleForce::kNodeCollider> {
public:
    bool Apply(const BFVector3&, BFVector3&, BFVector3&, float&, float) override { return true; }
    bool ReadBinary(std::istream& in) override
    {
        return ParticleForce::ReadBinary(in) && mNode->ReadBinary(in);
    }
    bool WriteBinary(std::ostream& out) override
    {
        return ParticleForce::WriteBinary(out) && mNode->WriteBinary(out);
    }

protected:
    void ListFields(BFBinaryExchange& stream) override { stream(mSpare); }

private:
    std::array<float, 5> mSpare{};
    BFRef<BFGroupNode> mNode = CreateSceneNode(); // shared by copies
};

// Collides particles with the level.
class ParticleColliderForce final
    : public ParticleForceKind<ParticleColliderForce, ParticleForce::kWorldCollider> {
public:
    struct Hit {
        BFVector3 point, normal;
    };
    using RayTest = std::function<std::optional<Hit>(const BFVector3& from, const BFVector3& to)>;

    static void SetRayTest(RayTest test) { sRayTest = std::move(test); } // provided by the simulation
    static std::optional<Hit> TestRay(const BFVector3& from, const BFVector3& to)
    {
        return sRayTest ? sRayTest(from, to) : std::nullopt;
    }
    static void SetParticleDetail(int level) { sIsEnabled = level == kMostDetail; } // level: a video option
    bool mIsOptional = true; // disabled below the highest particle detail

    ParticleColliderForce() { mIsStored = true; }
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    BFVector3 GetContactNormal() const override { return mContactNormal; }

    float mScatter = 0; // particles bounce within a cone; tangent of its half-angle
    float mRestitution = 0.5f;

protected:
    void ListFields(BFBinaryExchange& stream) override { stream(mScatter, mRestitution); }

private:
    static constexpr int kMostDetail = 2;
    inline static bool sIsEnabled = false;
    inline static RayTest sRayTest;
    BFVector3 mContactNormal;
};
