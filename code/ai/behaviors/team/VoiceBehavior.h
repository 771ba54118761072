#pragma once

#include "code/ai/behaviors/Behavior.h"

// Has the team say something, then waits for some time.
class VoiceBehavior final : public BehaviorOf<BehaviorInfo{.type = 40, .classID = 134}> {
public:
    explicit VoiceBehavior(std::int32_t cue = -1, std::int32_t sound = -1) : mCue(cue), mSoundId(sound) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    float mDuration = 20, mStartTime = -1;
    std::int32_t mCue, mSoundId;
};
