// Speech of a fire team.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void FireTeamAI::Remark(const HumanAI& speaker, std::int32_t cue)
{
    constexpr float kPause = 5;
    const float now = BFClockMgr::Get()->GetTime();
    if (!speaker.KeepsQuiet() && now - mCueTime >= kPause) {
        mCueTime = now;
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, speaker.mSimHumanId, cue);
    }
}

void FireTeamAI::PostTeamEvent(Event event) const
{
    const SimHuman* const first = mMembers.empty() ? nullptr : mMembers[0]->mSimHuman;
    if (first) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgTeamEvent, std::uint32_t(first->mTeam),
                               first->mRole.mPlatoon, first->mRole.mFireTeam, event);
    }
}

bool FireTeamAI::PlayVoiceCue(std::int32_t cue, std::int32_t sound, std::int32_t speaker, float value)
{
    constexpr float kPause = 2;
    constexpr std::size_t kCompanyOfTwo = 2;
    std::int32_t first = speaker;
    if (speaker < 0) {
        const float now = BFClockMgr::Get()->GetTime();
        if (now - mVoiceTime < kPause || mMembers.empty()) {
            return false;
        }
        mVoiceTime = now;
        speaker = mMembers[0]->mSimHumanId;
        first = GetLeader() ? GetLeader()->mSimHumanId : AgentLink::kNobody;
    }
    const SimHuman* const human = BFGameObjectMgr::Find<SimHuman>(speaker);
    const CompanyAI* const company =
        human ? OzeAIMgr::Get()->GetCompany(std::uint32_t(human->mTeam)) : nullptr;
    if (!company || (!human->GetStatusFlag() && company->CountAlive() < kCompanyOfTwo)) {
        return false; // the last survivor has no one to talk to
    }
    if (cue >= 0) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgTeamVoice, first, cue, value, speaker,
                               std::int32_t(BFRandom::GetShared().GetIntInRange(0, 100)));
    }
    if (sound >= 0) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgAgentVoice, first, std::uint16_t(sound));
    }
    return true;
}
