#include "code/ai/behaviors/WaitBehavior.h"

#include "code/ai/behaviors/BehaviorStream.h"
#include "common/code/framework/BFClockMgr.h"

bool WaitBehavior::IsOver()
{
    const float now = BFClockMgr::Get()->GetTime();
    if (mStartTime < 0) {
        mStartTime = now;
    }
    return now - mStartTime > mDuration;
}

void WaitBehavior::Exchange(BehaviorStream& stream)
{
    stream(mDuration, mStartTime);
}
