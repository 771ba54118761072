// Events that a human passes on to its agent: hits, death, kills and stimuli.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void HumanAI::OnShotBy(SimHuman& victim)
{
    if (mFireTeam) {
        mFireTeam->OnMemberShot(*this, victim);
    }
}

void HumanAI::OnHit(bool isFriendly, bool isQuiet)
{
    if (!mFireTeam || !FindHuman()) {
        return;
    }
    mMood.mSuppression += GetSuppressionFactor();
    mFireTeam->OnMemberHit(*this, isFriendly, false, isQuiet);
    if (!isQuiet && mSimHuman->GetStatusFlag()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, mSimHumanId, kCryPain);
    }
}

void HumanAI::OnAttacked(bool isFriendly, std::int32_t attacker, bool isQuiet)
{
    if (!mFireTeam || !FindHuman() || IsPlayer()) {
        return;
    }
    if (!isQuiet) {
        mFireTeam->OnMemberHit(*this, isFriendly, true, false);
    }
    if (!isFriendly) {
        mFireTeam->ReportAttack(*this, attacker, true);
        if (const SimHuman* const enemy = BFGameObjectMgr::Find<SimHuman>(attacker)) {
            RecordStimulus(attacker, enemy->GetTargetPoint());
        }
        mMood.mSuppression += GetSuppressionFactor();
    }
    if (isQuiet) {
        return;
    }
    if (mSimHuman->GetStatusFlag()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, mSimHumanId, kCryDying);
    } else if (IsCorvale()) {
        PostToLocalSlot(kMsgVoiceCue, mSimHumanId, kCueDead);
    }
}

bool HumanAI::IsEnemy(const SimHuman& other) const
{
    const bool isHarmless = other.mRole.mActorState == std::uint32_t(ActorSide::Hostage) ||
                            other.mRole.mActorState == HumanRole::kHeldHostage || other.mSenses.mIsAlert;
    return other.mTeam != mSimHuman->mTeam && other.GetStatusFlag() != mSimHuman->GetStatusFlag() &&
           !isHarmless;
}

void HumanAI::SetAwarenessEnabled(bool on)
{
    mAwarenessEnabled = on;
    if (!on) {
        RecordStimulus(AgentLink::kNobody, {});
        mAwareness->Clear();
        mCombat->mEngaged = false;
    }
}

bool HumanAI::IsPerceptionDue() const
{
    constexpr float kInterval = 0.15f;
    return BFClockMgr::Get()->GetTime() - mLastPerceptionTime > kInterval;
}

void HumanAI::RecordStimulus(std::int32_t source, const BFVector3& position)
{
    mStimulusTime = BFClockMgr::Get()->GetTime();
    mStimulusSourceId = source;
    mStimulusPosition = position;
}

std::int32_t HumanAI::GetRecentStimulusSource(float maxAge) const
{
    return BFClockMgr::Get()->GetTime() - mStimulusTime <= maxAge ? mStimulusSourceId : AgentLink::kNobody;
}

void HumanAI::RevealToAllies(bool onlyFacing)
{
    constexpr float kAngle = kBFPi / 36, kClose = 4;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        auto* const ally = dynamic_cast<SimHuman*>(object.Get());
        if (!ally || ally == mSimHuman || ally->mTeam != mSimHuman->mTeam || ally->IsDead() ||
            !ally->IsInWorld() || !IsInRoom(ally->GetRoom()) || !ally->GetMentalImage()) {
            continue;
        }
        const BFVector3 way = mSimHuman->GetTargetPoint() - ally->GetTargetPoint();
        if (!onlyFacing || way.LengthSquared() < kClose * kClose ||
            AngleBetweenDirections(way, ally->GetViewDirection()) < kAngle) {
            ally->GetMentalImage()->SeeObjectPoint(*mSimHuman, mSimHuman->GetTargetPoint(), true,
                                                   MentalImage::kBodyPoints - 1, Awareness::kSeen);
        }
    }
}
