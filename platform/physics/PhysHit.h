#pragma once

#include "platform/physics/PhysShape.h"

class PhysCollidable;

// What rays, casts, closest points and overlaps report.
struct PhysHit {
    PhysCollidable* object = nullptr;
    const PhysShape* leaf = nullptr;
    PhysTransform leafAt;
    int child = -1;                  // of a list, or a ray child
    int subpart = -1, triangle = -1; // of a mesh only
    float fraction = 1;              // closest points: signed distance
    BFVector3 point, normal;
};

// Chooses what a query meets, and takes its hits.
class PhysHitCollector {
public:
    virtual ~PhysHitCollector() = default;
    virtual bool AcceptObject(const PhysCollidable&) { return true; } // once, before its shapes are tested
    virtual bool AcceptLeaf(const PhysCollidable&, int /*child*/, std::uint32_t /*word*/) { return true; }
    virtual void AddHit(const PhysHit& hit) = 0;

    float mLimit = 1; // nothing beyond it is reported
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
