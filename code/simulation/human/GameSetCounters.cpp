#include "code/simulation/human/GameSetCounters.h"

#include "code/simulation/AccuracyData.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>
#include <numeric>

void GameSetCounters::Begin(const AICharacterData& character, const AITeamAccuracyData& team)
{
    constexpr std::int16_t kUsualSkill = 50;
    mChances[kSkill] = character.mSkillLevel == 0 ? kUsualSkill : character.mSkillLevel;
    mChances[kForcedMiss] = std::min<std::int16_t>(team.mForcedMiss, 0);
}

bool GameSetCounters::RollHit() const
{
    const int sum = std::accumulate(mChances.begin(), mChances.end(), 0);
    return std::max(sum, 1) >= BFRandom::GetShared().GetIntInRange(1, 100);
}

void GameSetCounters::AddModifier(const AITeamAccuracyData& team, std::size_t fireMode)
{
    const std::array steps = {team.mAdjustForcedMissSingleShot, team.mAdjustForcedMissBurst,
                              team.mAdjustForcedMissFullAuto};
    std::int16_t& chance = mChances[kForcedMiss];
    chance = std::int16_t(std::min(chance + steps.at(fireMode), 0));
}
