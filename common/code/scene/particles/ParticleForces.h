#pragma once

#include "common/code/scene/particles/ParticleForce.h"

// Pushes in one direction or away from a point, more weakly with distance.
class ParticlePointForce final : public ParticleForceKind<ParticlePointForce, ParticleForce::kPoint> {
public:
    enum Mode : std::uint32_t { kOneDirection, kAway };

    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    void Transform(const BFTransform& frame) override { mCentre = frame.TransformPoint(mCentre); }

    Mode mMode = kOneDirection;
    float mStrength = 0, mFalloff = 0;
    BFVector3 mCentre, mDirection;

protected:
    void ListFields(BFBinaryExchange& stream) override
    {
        stream(mMode, mStrength, mFalloff, mCentre, mDirection);
    }
};

// Pushes equally everywhere, like gravity or wind.
class ParticleDirectionalForce final
    : public ParticleForceKind<ParticleDirectionalForce, ParticleForce::kDirectional> {
public:
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    void Transform(const BFTransform& frame) override { mDirection = frame.TransformVector(mDirection); }

    float mStrength = 0;
    BFVector3 mDirection;
    float mTurbulence = 0; // largest random push along each axis

protected:
    void ListFields(BFBinaryExchange& stream) override { stream(mStrength, mDirection, mTurbulence); }
};

// Pushes away from a point, line or plane for a limited time, like an explosion.
class ParticleFieldForce final : public ParticleForceKind<ParticleFieldForce, ParticleForce::kField> {
public:
    enum Falloff : std::uint32_t { kNone, kLinear, kExponential, kNoneWithin }; // only kNone is unlimited
    // kByDistance pushes more strongly farther from the centre.
    enum Shape : std::uint32_t { kSphere, kCylinder, kPlane, kByDistance };

    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    void Transform(const BFTransform& frame) override;

    float mDuration = 0, mStrength = 0, mRadius = 0;
    Falloff mFalloff = kNoneWithin;
    BFVector3 mCentre, mAxis;
    Shape mShape = kByDistance;
    float mStart = 0; // age of the emitter at which the force begins

protected:
    void ListFields(BFBinaryExchange& stream) override
    {
        stream(mDuration, mStrength, mRadius, mFalloff, mCentre, mAxis, mShape, mStart, mSpare);
    }

private:
    float mSpare = 0;
};

// Slows particles in proportion to their speed.
class ParticleDragForce final : public ParticleForceKind<ParticleDragForce, ParticleForce::kDrag> {
public:
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;

    float mDamping = 0;

protected:
    void ListFields(BFBinaryExchange& stream) override { stream(mDamping); }
};

// A vortex below a point. Its core pushes in a direction that rotates over time; the rest pushes outwards.
class ParticleVortexForce final : public ParticleForceKind<ParticleVortexForce, ParticleForce::kVortex> {
public:
    bool Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float& step,
               float age) override;
    void Transform(const BFTransform& frame) override { mCentre = frame.TransformPoint(mCentre); }

    BFVector3 mCentre;
    float mInnerRadius = 9, mOuterRadius = 18, mHeight = 20;
    float mStrength = 1;
    float mLift = 10; // the largest push up or down
    float mAngularRate = 2;

protected:
    void ListFields(BFBinaryExchange& stream) override
    {
        stream(mCentre, mInnerRadius, mOuterRadius, mHeight, mStrength, mLift, mAngularRate);
    }
};
