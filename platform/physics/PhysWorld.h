#pragma once

#include "common/code/core/BFSphere.h"
#include "platform/physics/PhysBody.h"
#include "platform/physics/PhysConstraint.h"
#include "platform/physics/PhysPhantom.h"

// Called before each step.
class PhysAction : public BFCounted {
public:
    virtual void Apply(PhysWorld& world, float dt) = 0;
};

// Decides by filter words which objects collide: not those of the same group, nor layers of a disabled pair.
class PhysGroupFilter : public BFCounted {
public:
    PhysGroupFilter();
    void DisablePair(int layerA, int layerB);
    std::uint32_t NextGroup(); // 1 to 2047, then 1 again
    virtual bool CanCollide(std::uint32_t a, std::uint32_t b) const;

private:
    std::array<std::uint32_t, 32> mLayerMasks;
    std::uint32_t mLastGroup = 0;
};

struct PhysWorldInfo {
    BFVector3 gravity;
    BFBox bounds;
    float collisionTolerance = 0.1f;
};

class PhysWorld {
public:
    struct Impl;

    explicit PhysWorld(const PhysWorldInfo& info);
    ~PhysWorld();
    const PhysWorldInfo& GetInfo() const { return mInfo; }
    void SetFilter(PhysGroupFilter* filter);
    PhysGroupFilter* GetFilter() const { return mFilter.Get(); }
    PhysBody* GetFixedBody(); // anchor for constraints

    void Add(PhysBody* body);
    void Add(PhysPhantom* phantom);
    void Add(PhysConstraint* constraint); // add its bodies first; removing one of them removes it, too
    void Add(PhysAction* action);
    // Removals during a step take effect at its end.
    void Remove(PhysBody* body);
    void Remove(PhysPhantom* phantom);
    void Remove(PhysConstraint* constraint);
    void Remove(PhysAction* action);
    void Step(float dt);

    void CastRay(const BFVector3& from, const BFVector3& to, std::uint32_t word, PhysHitCollector& out);
    static void CastRay(PhysCollidable& only, const BFVector3& from, const BFVector3& to, std::uint32_t word,
                        PhysHitCollector& out);
    void CastSphere(const BFVector3& from, const BFVector3& to, float radius, PhysHitCollector& out);
    // The collector's limit is the largest distance. With 0, every triangle that is touched is reported.
    void GetClosestPoints(const BFSphere& sphere, PhysHitCollector& out, PhysCollidable* only = nullptr);
    std::vector<PhysCollidable*> QueryBox(const BFBox& box) const; // only compares bounding boxes
    Impl& GetImpl() const { return *mImpl; }

private:
    void SweepBody(PhysBody& body, float dt);

    PhysWorldInfo mInfo;
    BFRef<PhysGroupFilter> mFilter;
    std::unique_ptr<Impl> mImpl;
};
