#pragma once

#include "platform/physics/PhysCollidable.h"
#include "platform/physics/PhysHit.h"

#include <functional>

// An object that rays and other phantoms detect, but without a collision response.
class PhysPhantom : public PhysCollidable {
public:
    PhysPhantom(PhysShape* shape, std::uint32_t filterWord, const PhysTransform& at);
    PhysPhantom(const BFBox& box, std::uint32_t filterWord);
    ~PhysPhantom() override;

    void SetTransform(const PhysTransform& at);
    void SetBox(const BFBox& box);
    void SetShape(PhysShape* shape);
    void GetOverlaps(PhysHitCollector& out, bool exact); // one hit per leaf, without triangles
    // The collector's limit is the largest distance. With 0, every triangle that is touched is reported.
    void GetClosestPoints(PhysHitCollector& out, PhysCollidable* only = nullptr);
    void CastLinear(const BFVector3& to, PhysHitCollector& out);

protected:
    // Called when a move makes two phantoms overlap, if the filter allows the pair. False: the overlap isn't
    // kept, and the next move reports it again.
    virtual bool OnOverlapAdded(PhysPhantom&) { return false; }
    virtual void OnOverlapRemoved(PhysPhantom&) {}

private:
    friend class PhysWorld;
    void UpdateOverlaps();
    void LeaveOverlaps(const std::function<bool(PhysPhantom*)>& hasLeft);
};
