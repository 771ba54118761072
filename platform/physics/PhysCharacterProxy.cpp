#include "platform/physics/PhysCharacterProxy.h"

#include "platform/physics/PhysImpl.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// Collects the planes that block the proxy: only the nearest for each object and direction.
struct PlaneCollector : PhysHitCollector {
    PlaneCollector(const PhysPhantom& own, PhysHitCollector* chooser) : phantom(own), accept(chooser) {}

    bool AcceptObject(const PhysCollidable& object) override
    {
        return (accept || !object.IsPhantom()) && // other people are phantoms, too
               CanCollide(*phantom.GetWorld(), phantom.GetFilterWord(), object.GetFilterWord()) &&
               (!accept || accept->AcceptObject(object));
    }
    void AddHit(const PhysHit& hit) override
    {
        const auto isSame = [&hit](const PhysProxyPlane& plane) {
            return plane.hit.object == hit.object && plane.normal.Dot(hit.normal) > 0.999f;
        };
        const auto found = std::ranges::find_if(planes, isSame);
        if (found == planes.end()) {
            planes.push_back({hit.normal, hit.fraction, hit});
        } else if (hit.fraction < found->distance) {
            *found = {found->normal, hit.fraction, hit};
        }
    }

    const PhysPhantom& phantom;
    PhysHitCollector* accept;
    std::vector<PhysProxyPlane> planes;
};

// The part of a move that all planes allow. Nothing if the proxy is wedged between them.
std::optional<BFVector3> Slide(BFVector3 move, const std::vector<PhysProxyPlane>& planes, float keepDistance)
{
    constexpr int kTries = 24;
    constexpr float kMostPush = 0.05f, kMostCrossing = 0.005f;
    for (int i = 0; i < kTries; ++i) {
        bool isFree = true;
        for (const PhysProxyPlane& plane : planes) {
            const float push = std::min(keepDistance - plane.distance, kMostPush);
            const float lacks = plane.normal.Dot(move) - push;
            if (plane.enabled && lacks < -1e-5f) {
                move -= plane.normal * lacks;
                isFree = false;
            }
        }
        if (isFree) {
            return move;
        }
    }
    const auto crosses = [&move](const PhysProxyPlane& plane) {
        return plane.enabled && -(plane.normal.Dot(move) + plane.distance) > kMostCrossing;
    };
    return std::ranges::any_of(planes, crosses) ? std::nullopt : std::optional(move);
}

} // namespace

PhysCharacterProxy::PhysCharacterProxy(const PhysProxyInfo& info) : mInfo(info), mPhantom(info.phantom)
{
    SetPosition(info.position);
}

void PhysCharacterProxy::SetPosition(const BFVector3& position)
{
    mPosition = position;
    mPhantom->SetTransform({position, mPhantom->GetTransform().rotation});
}

std::vector<PhysProxyPlane> PhysCharacterProxy::FindPlanes(float distance) const
{
    constexpr float kSoftEdge = 0.08f; // edges of stairs ahead must not stop the legs
    PlaneCollector near(*mPhantom, mAccept);
    near.mLimit = distance + mInfo.keepDistance + 0.01f;
    mPhantom->GetClosestPoints(near);
    if (mListener) {
        mListener->ProcessPlanes(near.planes);
    }
    for (PhysProxyPlane& plane : near.planes) {
        plane.distance += plane.normal.Dot(mInfo.up) > mInfo.slope ? kSoftEdge : 0;
    }
    // Nearest first: farther parts of a flat wall have slanted normals and would block the way along it.
    std::ranges::sort(near.planes, {}, &PhysProxyPlane::distance);
    return std::move(near.planes);
}

bool PhysCharacterProxy::IsWedged() const
{
    return !Slide({}, FindPlanes(0), mInfo.keepDistance);
}

void PhysCharacterProxy::Integrate(float dt)
{
    constexpr float kPart = 0.15f; // longest move between two searches for planes
    const BFVector3 way = mVelocity * dt;
    const int parts = std::clamp(int(std::ceil(way.Length() / kPart)), 1, mInfo.iterations);
    const BFVector3 move = way / float(parts);
    for (int i = 0; i < parts; ++i) {
        const std::vector<PhysProxyPlane> planes = FindPlanes(move.Length());
        SetPosition(mPosition + Slide(move, planes, mInfo.keepDistance).value_or(BFVector3()));
    }
}
