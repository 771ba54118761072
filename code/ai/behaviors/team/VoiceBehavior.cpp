#include "code/ai/behaviors/team/VoiceBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "common/code/framework/BFClockMgr.h"

void VoiceBehavior::Exchange(BehaviorStream& stream)
{
    stream(mDuration, mStartTime, mCue, mSoundId);
}

BehaviorOutcome VoiceBehavior::ProcessTeam(FireTeamAI& team)
{
    const float now = BFClockMgr::Get()->GetTime();
    if (mStartTime < 0) {
        mStartTime = now;
        team.PlayVoiceCue(mCue, mSoundId, AgentLink::kNobody, 0);
    }
    return now - mStartTime > mDuration;
}
