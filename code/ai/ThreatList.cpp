#include "code/ai/ThreatList.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>
#include <limits>

bool ThreatList::Add(const Threat& threat)
{
    if (threat.mTime > mLatestTime) {
        mLatestTime = threat.mTime;
        mLatestPosition = threat.mPosition;
    }
    const auto known = std::ranges::find(mThreats, threat.mHuman, &Threat::mHuman);
    if (known == mThreats.end()) {
        mThreats.push_back(threat);
        return true;
    }
    known->mIsHearsay &= threat.mIsHearsay;
    known->mHasAttackedUs |= threat.mHasAttackedUs;
    if (threat.mTime > known->mTime) {
        known->mPosition = threat.mPosition;
        known->mRoom = threat.mRoom;
        known->mTime = threat.mTime;
    }
    return false;
}

void ThreatList::Forget(float before)
{
    std::erase_if(mThreats, [before](const Threat& threat) {
        const SimHuman* const human = BFGameObjectMgr::Find<SimHuman>(threat.mHuman);
        return threat.mTime < before || !human || human->IsDead();
    });
}

const Threat* ThreatList::GetLatest() const
{
    const auto latest = std::ranges::max_element(mThreats, {}, &Threat::mTime);
    return latest == mThreats.end() ? nullptr : &*latest;
}

const Threat* ThreatList::GetNearest(const BFVector3& point) const
{
    const auto nearest = std::ranges::min_element(mThreats, {}, [&point](const Threat& threat) {
        return BFVector3::DistanceSquared(threat.mPosition, point);
    });
    return nearest == mThreats.end() ? nullptr : &*nearest;
}

const Threat* ThreatList::Find(std::int32_t human) const
{
    const auto found = std::ranges::find(mThreats, human, &Threat::mHuman);
    return found == mThreats.end() ? nullptr : &*found;
}

const Threat* ThreatList::FindPending() const
{
    const auto found = std::ranges::find_if(
        mThreats, [](const Threat& threat) { return threat.mHasAttackedUs && !threat.mIsHearsay; });
    return found == mThreats.end() ? nullptr : &*found;
}

const Threat* ThreatList::FindInCone(const BFVector3& from, const BFVector3& direction, float halfAngle,
                                     float since) const
{
    const Threat* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (const Threat& threat : mThreats) {
        const BFVector3 way = {threat.mPosition.x - from.x, threat.mPosition.y - from.y, 0};
        const float distance = way.LengthSquared();
        if (threat.mTime >= since && distance < least && AngleBetweenDirections(way, direction) < halfAngle) {
            nearest = &threat;
            least = distance;
        }
    }
    return nearest;
}

std::vector<BFVector3> ThreatList::CollectPositions(float since) const
{
    std::vector<BFVector3> positions;
    for (const Threat& threat : mThreats) {
        if (threat.mTime > since) {
            positions.push_back(threat.mPosition);
        }
    }
    return positions;
}
