#pragma once

#include "platform/physics/PhysShape.h"

class PhysCollidable;

// The result of a ray, cast, closest-point or overlap query.
struct PhysHit {
    PhysCollidable* object = nullptr;
    const PhysShape* leaf = nullptr;
    PhysTransform leafAt;
    int child = -1;                  // index in a list or among ray children
    int subpart = -1, triangle = -1; // meshes only
    float fraction = 1;              // closest points: signed distance
    BFVector3 point, normal;
};

// Selects what a query can hit, and collects the hits.
class PhysHitCollector {
public:
    virtual ~PhysHitCollector() = default;
    virtual bool AcceptObject(const PhysCollidable&) { return true; } // once per object, before its shapes
    virtual bool AcceptLeaf(const PhysCollidable&, int /*child*/, std::uint32_t /*word*/) { return true; }
    virtual void AddHit(const PhysHit& hit) = 0;

    float mLimit = 1; // hits beyond it aren't reported
};

class PhysClosestHit : public PhysHitCollector {
public:
    void AddHit(const PhysHit& hit) override
    {
        if (hit.fraction < mLimit) {
            mHit = hit;
            mLimit = hit.fraction;
        }
    }

    PhysHit mHit;
};
