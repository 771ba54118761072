#include "common/code/effects/ProjectileEffect.h"

void ProjectileEffect::Begin(const ProjectileRequest& request, const EffectFrames& frames)
{
    mType = request.mType;
    mRequest = request;
    mFrames = frames;
    mDelay = request.mDelay;
    const float way = BFVector3::Distance(request.mStart, request.mEnd);
    mTravelTime = request.mSpeed > 0 ? 1000 * way / request.mSpeed : 0;
}

void ProjectileEffect::Reset()
{
    ResetTime();
    mSprite.SetCount(0);
}

bool ProjectileEffect::Update(const BFCamera*, float now)
{
    const std::optional<float> age = GetAge(now);
    if (!age) {
        return true;
    }
    if (*age >= mTravelTime) {
        return false;
    }
    const BFVector3 way = mRequest.mEnd - mRequest.mStart;
    const BFVector3 streak = mRequest.mLength * way.GetNormalized();
    mPosition = mRequest.mStart + *age / mTravelTime * way;
    mSprite.SetRay(0, mPosition - 0.5f * streak, streak, mRequest.mWidth, mRequest.mColour);
    mSprite.SetMaterial(mFrames.GetAt(*age));
    mSprite.SetCount(1);
    return true;
}
