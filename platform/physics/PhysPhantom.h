#pragma once

#include "platform/physics/PhysCollidable.h"
#include "platform/physics/PhysHit.h"

#include <functional>

// Seen by rays and by other phantoms; nothing bounces off it.
class PhysPhantom : public PhysCollidable {
public:
    PhysPhantom(PhysShape* shape, std::uint32_t filterWord, const PhysTransform& at);
    PhysPhantom(const BFBox& box, std::uint32_t filterWord);
    ~PhysPhantom() override;

    void SetTransform(const PhysTransform& at);
    void SetBox(const BFBox& box);
    void SetShape(PhysShape* shape);
    void GetOverlaps(PhysHitCollector& out, bool exact); // leaf by leaf, without triangles
    // The collector's limit is the largest distance; 0 names each triangle that is touched.
    void GetClosestPoints(PhysHitCollector& out, PhysCollidable* only = nullptr);
    void CastLinear(const BFVector3& to, PhysHitCollector& out);

protected:
    // At once when either moves, if the filter lets them; false: the overlap is not kept.
    virtual bool OnOverlapAdded(PhysPhantom&) { return false; }
    virtual void OnOverlapRemoved(PhysPhantom&) {}

private:
    friend class PhysWorld;
    void UpdateOverlaps();
    void LeaveOverlaps(const std::function<bool(PhysPhantom*)>& hasLeft);
};
