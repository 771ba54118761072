#include "code/ai/behaviors/agent/GrenadeRisk.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/ThrowAim.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/SimHuman.h"

#include <algorithm>

namespace {

// Where the grenade ends up if a person's feet stop it.
BFVector3 GetStoppedShort(const BFVector3& place, const BFVector3& from)
{
    constexpr float kShort = 1.5f;
    return place + BFVector3{from.x - place.x, from.y - place.y, 0}.GetNormalized() * kShort;
}

} // namespace

GrenadeRisk::GrenadeRisk(const HumanAI& thrower, const std::optional<BFVector3>& shelter,
                         const ExplosionData& explosion)
    : mThrower(thrower), mExplosion(explosion)
{
    constexpr float kRuns = 0.5f;
    if (shelter) {
        mSpared.push_back(*shelter);
    }
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        if (!human || human == thrower.mSimHuman || !human->IsInWorld()) {
            continue;
        }
        const bool isMate = human->mTeam == thrower.mSimHuman->mTeam,
                   isRunning = human->GetVelocity().Length() > kRuns;
        if (human->IsDead() || thrower.IsEnemy(*human) || (!shelter && isMate && isRunning)) {
            mInItsWay.push_back(human);
        } else if (isMate ? bool(shelter) : !explosion.mIsStunOnly) {
            mSpared.push_back(human->GetFeetPosition());
        }
    }
}

void GrenadeRisk::SparePlayers()
{
    for (const BFRef<HumanAI>& member : mThrower.mFireTeam->ActingMembers()) {
        if (member->IsPlayer()) {
            mSpared.push_back(member->mFeetPosition);
        }
    }
}

bool GrenadeRisk::IsSafe(const BFVector3& place) const
{
    return IsSafe(BlastShelter(mExplosion, place, BlastShelter::kRolls));
}

bool GrenadeRisk::IsSafe(const BlastShelter& shelter) const
{
    return std::ranges::all_of(mSpared, [&](const BFVector3& feet) { return shelter.Covers(feet); });
}

bool GrenadeRisk::IsSafeIfShort(const BFVector3& place, const BFVector3& from) const
{
    return IsSafe(place) && IsSafe(GetStoppedShort(place, from));
}

// Whether a grenade at that height may hit a corpse, or a person who may have run there by then.
bool GrenadeRisk::MayBeStopped(const BFVector3& place, float height, float time) const
{
    constexpr float kLength = 2, kWidth = 0.5f, kTurnsAside = 0.7f, kLying = 0.5f, kStanding = 2.2f;
    return std::ranges::any_of(mInItsWay, [&](const SimHuman* human) {
        const bool isDead = human->IsDead(); // corpses keep their last velocity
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
        return false; // the grenade may just miss what it should hit there
    }
    if (aim.mLanding.z - floor.z > kOnGround && !IsSafe(BlastShelter(mExplosion, aim.mRest))) {
        return false; // the grenade bounces back from a wall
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
            if (MayBeStopped(place, z - place.z, time) && !IsSafe(BlastShelter(mExplosion, place))) {
                return false;
            }
        }
        from = to;
        return true;
    };
    return std::ranges::all_of(path.GetPoints(), isSafeTo, &BFVector4::XYZ) && isSafeTo(aim.mRest);
}
