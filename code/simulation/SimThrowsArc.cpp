// The way that something would fly if it were thrown now.
#include "code/simulation/SimThrows.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

struct Flight {
    BFVector3 point, velocity;

    void Advance(float dt)
    {
        const float fall = OzeGameConstants::kGravity * dt, drag = 1 - dt * OzeGameConstants::kAirDrag;
        point += velocity * dt;
        point.z += fall * dt / 2;
        velocity.z += fall;
        velocity *= drag;
    }
};

constexpr float kStep = 0.1f;

// A step that ends lower than it began may have led over something: its highest point, or where it began.
BFVector3 FindApex(Flight flight)
{
    constexpr int kMostParts = 4;
    constexpr float kPart = 0.02f;
    BFVector3 apex = flight.point;
    for (int i = 0; i < kMostParts; ++i) {
        flight.Advance(kPart);
        if (flight.point.z <= apex.z) {
            break;
        }
        apex = flight.point;
    }
    return apex;
}

// Moves the end of the way back to what is met.
bool FindHit(const BFVector3& from, BFVector3& to, const SimHuman& thrower, float& fraction)
{
    constexpr float kRadius = 0.15f;
    BFSphereCastResult hit;
    if (!BFSimScene::Get()->SphereCast(from, to, kRadius, hit, &thrower, kThrowRay, 0)) {
        return false;
    }
    to = ClosestPointOnSegment({from, to}, hit.mPoint);
    fraction = hit.mFraction;
    return true;
}

} // namespace

bool SimThrows::PredictThrowArc(const SimHuman& human, BFVector3* end)
{
    constexpr std::size_t kMostPoints = 48;
    const auto* const item = dynamic_cast<ProjectileItem*>(human.mInventory.GetCurrentItem());
    mArc.clear();
    if (!item) {
        return false;
    }
    Flight flight = {human.GetThrowPoint(), human.GetViewDirection() * item->GetThrowStrength()};
    mArc.push_back({flight.point.x, flight.point.y, flight.point.z, 0});
    bool isHit = false;
    for (float time = 0;
         time <= item->GetProjectile().mDetonationDelay && mArc.size() < kMostPoints && !isHit;
         time += kStep) {
        const BFVector3 from = flight.point;
        BFVector3 apex = FindApex(flight);
        flight.Advance(kStep);
        BFVector3 to = flight.point;
        float length = BFVector3::Distance(from, to);
        if (to.z < from.z && apex.z > from.z && FindHit(from, apex, human, length)) {
            isHit = true;
            to = apex;
        } else {
            isHit = FindHit(from, to, human, length);
        }
        mArc.push_back({to.x, to.y, to.z, length});
    }
    if (end) {
        *end = mArc.back().XYZ();
    }
    return isHit;
}
