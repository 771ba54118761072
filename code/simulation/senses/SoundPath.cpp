#include "code/simulation/senses/SoundPath.h"

#include "code/simulation/senses/SoundPortal.h"

#include <algorithm>
#include <cmath>

int SoundPath::CostPathDistance(const SoundRange& range) const
{
    if (mDistance >= range.mCutOff) {
        return kInaudibleLoss;
    }
    const float distance = std::min(mDistance, range.mFarthest);
    return distance > range.mNearest ? int(2000 * std::log10(distance / range.mNearest)) : 0;
}
