#include "code/ai/behaviors/agent/GrenadeRisk.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/ThrowAim.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/BlastReach.h"
#include "code/simulation/human/SimHuman.h"

#include <algorithm>

GrenadeRisk::GrenadeRisk(const HumanAI& thrower, const std::optional<BFVector3>& shelter,
                         const ExplosionData& explosion)
    : mThrower(thrower), mExplosion(explosion)
{
    if (shelter) {
        mSpared.push_back(*shelter);
    }
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        if (!human || human == thrower.mSimHuman || !human->IsInWorld()) {
            continue;
        }
        if (human->IsDead() || thrower.IsEnemy(*human)) {
            mInItsWay.push_back(human);
        } else if (shelter || human->mTeam != thrower.mSimHuman->mTeam) {
            mSpared.push_back(human->GetFeetPosition());
        }
    }
}

bool GrenadeRisk::IsSafe(const BFVector3& place, float off) const
{
    const BFVector3 ways[] = {{off, 0, 0}, {-off, 0, 0}, {0, off, 0}, {0, -off, 0}};
    return std::ranges::none_of(mSpared, [&](const BFVector3& feet) {
        return std::ranges::any_of(
            ways, [&](const BFVector3& way) { return IsOpenToBlast(feet, mExplosion, place + way); });
    });
}

// By who lies there, or may have run there by then, unless it flies over him.
bool GrenadeRisk::MayBeStopped(const BFVector3& place, float height, float time) const
{
    constexpr float kLength = 2, kWidth = 0.5f, kTurnsAside = 0.7f, kLying = 0.5f, kStanding = 2.2f;
    return std::ranges::any_of(mInItsWay, [&](const SimHuman* human) {
        const bool isDead = human->IsDead(); // his velocity is still that of his last step
        const BFVector3 there = human->GetPosition() + human->GetVelocity() * (isDead ? 0 : time);
        const float reach = isDead ? kLength : kWidth + kTurnsAside * time;
        return height < (isDead ? kLying : kStanding) && (there - place).XY().LengthSquared() < reach * reach;
    });
}

bool GrenadeRisk::IsSafeOnItsWay(const ThrowAim& aim) const
{
    constexpr float kLongest = 3, kStep = 0.4f, kStepTime = 0.05f, kOnGround = 0.2f, kSwing = 0.5f;
    BFVector3 floor = aim.mLanding;
    if (!SimQueries::SnapToFloor(floor) || !IsSafe(aim.mPast)) {
        return false; // it may as well just miss what it is to meet there
    }
    if (aim.mLanding.z - floor.z > kOnGround && !IsSafe(aim.mRest, kBounces)) {
        return false; // it comes back from a wall
    }
    const ThrowPath path(*mThrower.mSimHuman, aim.mHand, aim.mDirection * aim.mSpeed, kLongest);
    BFVector3 from = aim.mHand;
    float time = kSwing;
    const auto isSafeTo = [&](const BFVector3& to) {
        const int steps = int(BFVector3::Distance(from, to) / kStep) + 1;
        for (int step = 1; step <= steps; ++step) {
            BFVector3 place = from + (to - from) * (float(step) / float(steps));
            const float z = place.z;
            SimQueries::SnapToFloor(place);
            time += kStepTime;
            if (MayBeStopped(place, z - place.z, time) && !IsSafe(place, kBounces)) {
                return false;
            }
        }
        from = to;
        return true;
    };
    return std::ranges::all_of(path.GetPoints(), isSafeTo, &BFVector4::XYZ) && isSafeTo(aim.mRest);
}
