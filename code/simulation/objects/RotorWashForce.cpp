#include "code/simulation/objects/RotorWashForce.h"

#include "common/code/framework/BFClockMgr.h"

#include <cmath>

bool RotorWashForce::GetForce(const BFVector3& point, Force& force) const
{
    constexpr float kDepth = 20, kRadius = 18.44f;
    constexpr float kWeakest = 0.8f, kStrongest = 1.6f;
    constexpr float kGusts = kBFPi / 2; // one gust every two seconds
    const float depth = mPosition.z - point.z;
    const BFVector3 out = {point.x - mPosition.x, point.y - mPosition.y, 0};
    const float distance = out.Length();
    if (depth <= 0 || depth > kDepth || distance > kRadius || distance <= 0) {
        return false;
    }
    const float gust = std::abs(std::sin(BFClockMgr::Get()->GetTime() * kGusts));
    const float strength = (1 - depth / kDepth) * (kWeakest + gust * (kStrongest - kWeakest));
    force = {out / distance, strength * strength * (1 - distance / kRadius)};
    return true;
}
