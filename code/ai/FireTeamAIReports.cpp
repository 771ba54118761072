// What the members of a fire team report, and how the team reacts.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>
#include <array>

namespace {

float GetNow()
{
    return BFClockMgr::Get()->GetTime();
}

bool IsFighting(const HumanAI& member)
{
    return Alertness::IsCombat(member.mSimHuman->mState.mControls.mAlertness);
}

} // namespace

const Threat* FireTeamAI::NoteThreat(HumanAI& member, std::int32_t object, float time, bool isNew)
{
    constexpr float kClose = 6;
    const SimHuman* const enemy = BFGameObjectMgr::Find<SimHuman>(object);
    const HumanAI* const agent = OzeAIMgr::Get()->GetHumanAIForSimHuman(enemy);
    if (!enemy || enemy->IsDead() || (agent && agent->IsHarmless())) {
        return nullptr;
    }
    if (!mThreats.Add({object, enemy->GetPosition(), enemy->GetRoom(), time, false, isNew})) {
        return nullptr;
    }
    if (member.IsCorvale() && !member.IsPlayer()) {
        PostToLocalSlot(kMsgVoiceCue, member.mSimHumanId, kCueEnemySpotted);
    } else if (!member.IsCorvale()) {
        const bool isClose =
            (enemy->GetPosition() - member.mPosition).XY().LengthSquared() <= kClose * kClose;
        Remark(member, isClose ? kCryStartled : kCryIntruder);
    }
    return mThreats.Find(object);
}

void FireTeamAI::ReportContact(HumanAI& member, std::int32_t object, Awareness& record)
{
    if (record.mConfidence == Awareness::kCertain) {
        RaiseAlert(kWary);
        if (mAlertLevel == kCalm) {
            return;
        }
    }
    const Threat* const added = NoteThreat(member, object, record.mTime, false);
    const bool isStartled = added && record.mConfidence != Awareness::kCertain &&
                            member.mSimHuman->GetStatusFlag() && !IsFighting(member);
    for (const BFRef<HumanAI>& mate : mMembers) {
        if (!mate->IsAlive() || mate.Get() == &member) {
            continue;
        }
        if (isStartled) {
            mate->RequestLookAt(added->mPosition + kAimHeight, AgentLook::kStep, true);
        }
        if (MentalImage* const image = mate->mSimHuman->GetMentalImage()) {
            image->AddReport(record);
        }
    }
}

void FireTeamAI::ReportSuspiciousPoint(HumanAI& member, const BFVector3& point)
{
    if (member.IsCaptive() || GetFirstPlayerMember()) {
        return;
    }
    member.GlanceAt(point, IsFighting(member));
    if (!member.IsCorvale() && !IsFighting(member)) {
        Remark(member, kCrySearch);
    }
}

void FireTeamAI::ReportNoise(HumanAI& member, Awareness& record)
{
    constexpr float kRemarkInterval = 120, kMuchNearer = 25; // the latter squared
    constexpr int kSeldom = 10;                              // percent
    const HumanAI* const leader = GetLeader();
    const SimHuman* const cause = BFGameObjectMgr::Find<SimHuman>(record.mCause);
    if (!leader || !cause) {
        return;
    }
    const float now = GetNow();
    mLastNoiseTime = mThreats.IsEmpty() ? now : 0;
    if (mThreats.IsEmpty() && !member.IsCorvale() && !member.KeepsQuiet() && leader == &member &&
        (mLastIdleRemark == 0 || now - mLastIdleRemark > kRemarkInterval) &&
        BFRandom::GetShared().GetIntInRange(0, 99) < kSeldom) {
        mLastIdleRemark = now;
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, member.mSimHumanId, kCryIntruder);
    }
    if (!member.IsEnemy(*cause) || !leader->IsInRoom(cause->GetRoom())) {
        return;
    }
    if (mBehaviors.IsCurrentType(TeamRushToBehavior::kType)) {
        auto& rush = static_cast<TeamRushToBehavior&>(*mBehaviors.GetCurrent());
        if (BFVector3::DistanceSquared(record.mPosition, leader->mPosition) + kMuchNearer <
            BFVector3::DistanceSquared(rush.mTarget, leader->mPosition)) {
            rush.mTarget = record.mPosition;
        }
        return;
    }
    mInvestigation = {record.mPosition, record.mTime, BFRandom::GetShared().GetBool()};
}

void FireTeamAI::ReportAttack(HumanAI& member, std::int32_t attacker, bool isAttacked)
{
    const SimHuman* const enemy = BFGameObjectMgr::Find<SimHuman>(attacker);
    if (mAIDisabled || !enemy || !member.mSimHuman) {
        return;
    }
    if (mSecondaryMode == kHoldFire && !member.IsCorvale()) {
        mSecondaryOrderMode = kAssault;
        mOrderDelay = 0;
    }
    const Firearm* const gun = enemy->mInventory.GetSelectedWeapon();
    if (gun && gun->IsSuppressed()) {
        if (isAttacked && !HasWitness(member)) {
            return; // nobody has noticed the shot
        }
        mSkipOpeningFire |= mBehaviors.IsEmpty();
    }
    if (!member.mSimHuman->GetStatusFlag()) {
        ++mThreatAckCount;
    }
    for (const BFRef<HumanAI>& mate : mMembers) {
        if (mate->IsAlive() && !mate->IsPlayer()) {
            mate->RequestLookAt(enemy->GetTargetPoint(), AgentLook::kStep, true);
            mate->CallToArms();
        }
    }
    RaiseAlert();
    ClearPlatoonHoldFire();
    if (mAlertLevel != kAlert) {
        return;
    }
    const HumanAI* const agent = OzeAIMgr::Get()->GetHumanAIForSimHuman(enemy);
    if (member.IsCorvale() && !member.IsPlayer() && agent &&
        agent->mCombat->GetTarget() == member.mSimHuman) {
        PostToLocalSlot(kMsgVoiceCue, member.mSimHumanId, kCueTakingFire);
    }
    NoteThreat(member, attacker, GetNow(), true);
    if (member.IsPlayer() && GetLeader() == &member) {
        const Behavior* const current = mBehaviors.GetCurrent();
        if (current && current->GetType() == TeamFollowLeaderBehavior::kType && !mLadderInUse && agent) {
            static_cast<TeamFollowLeaderBehavior*>(mBehaviors.GetCurrent())
                ->OnLeaderAttacked(*this, member, *agent);
        } else if (current && current->GetType() == ClearRoomBehavior::kType && !HasJustThrown() &&
                   static_cast<const ClearRoomBehavior*>(current)->GetPhase() <=
                       ClearRoomBehavior::kOpening) {
            CancelOrders();
            ClearBehaviors(); // the members come to help, even if told to hold
            PostToLocalSlot(kMsgTeamVoiceCue, member.mSimHumanId, kCueNegative);
        }
    }
    ConsiderFlight(member, *enemy);
}

// Whether a teammate may have seen this member being shot.
bool FireTeamAI::HasWitness(const HumanAI& member) const
{
    constexpr float kNear = 1;
    return std::ranges::any_of(mMembers, [&member](const BFRef<HumanAI>& mate) {
        const BFVector3 way = mate->mPosition - member.mPosition;
        return mate.Get() != &member && mate->IsAlive() &&
               (way.LengthSquared() < kNear * kNear || way.Dot(member.mForward) > 0);
    });
}

// Members of a mob may panic.
void FireTeamAI::ConsiderFlight(HumanAI& member, const SimHuman& enemy)
{
    constexpr float kSpread = kBFPi / 12, kFlees = 0.5f;
    if (mUpdateCount <= kFirstUpdates || mEngagementMode == kCarryOn || !member.Is(ActorSide::Mob) ||
        !member.IsAlive() || member.IsOnLadder() || member.HasSurrendered() ||
        member.IsCurrentBehaviorType(FleeBehavior::kType)) {
        return;
    }
    const BFVector3 eyes = enemy.GetEyePoint();
    const CoverPlace cover = member.GetCoverPoint();
    const bool isSafe = cover && cover.mPoint->IsPointInArc(eyes);
    const bool isAfraid = member.mMood.mSuppressionStage == AgentMood::kTerrified ||
                          member.mSimHuman->mState.mControls.mAlertness == Alertness::kGivenUp;
    if (isSafe && isAfraid && member.IsSettledAtCoverPoint() && member.mAwareness->GetPrimaryThreat()) {
        if (!member.IsCurrentBehaviorType(GuardPositionBehavior::kType)) {
            member.ResetBehaviors();
            member.mBehaviors.PushFront(GuardPositionBehavior::Watching(eyes, kSpread));
        }
    } else if (!isSafe && BFRandom::GetShared().GetFloat() < kFlees) {
        member.SetAlertness(Alertness::kGivenUp);
        member.ResetBehaviors();
        member.mBehaviors.PushFront(MakeBehavior<FleeBehavior>(eyes, enemy.GetObjectID()));
    }
}

void FireTeamAI::ReportGrenade(HumanAI& member, std::int32_t object)
{
    const auto* const grenade =
        dynamic_cast<SimProjectile*>(OzeSimulationMgr::Get()->GetSimObjectFromID(object));
    const SimHuman* const thrower =
        grenade ? BFGameObjectMgr::Find<SimHuman>(grenade->GetThrower()) : nullptr;
    if (!grenade || !thrower) {
        return;
    }
    const bool isOwn = thrower->mTeam == member.mSimHuman->mTeam;
    if (isOwn && !thrower->IsAIEnabled()) {
        ClearPlatoonHoldFire();
    } else if (!isOwn) {
        ReportAttack(member, grenade->GetThrower(), false);
        if (!member.IsCorvale()) {
            Remark(member, kCryGrenade);
        }
    }
    const ProjectileClass kind = grenade->GetClass();
    const bool isHarmless = kind == ProjectileClass::Smoke && grenade->HasDetonated();
    const bool isOrdered = isOwn && mBehaviors.IsCurrentType(GrenadeOrderBehavior::kType); // all keep clear
    const bool isOlderThanOrder = // the order stands, but nobody may stay in gas
        kind != ProjectileClass::Virus && grenade->GetLaunchTime() < mLastOrderTime;
    if (mBehaviors.IsCurrentType(TeamWatchDirectionBehavior::kType) || isHarmless || isOrdered ||
        isOlderThanOrder || (!mAILed && OzeAIMgr::Get()->mSquadAIDisabled)) {
        return;
    }
    if (mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        const std::int32_t phase = static_cast<const ClearRoomBehavior*>(mBehaviors.GetCurrent())->GetPhase();
        if (phase == ClearRoomBehavior::kAfterGrenade || (isOwn && phase >= ClearRoomBehavior::kOpening)) {
            return; // part of their own plan
        }
        if (phase != ClearRoomBehavior::kEntering) {
            CancelOrders();
            if (!mAILed && phase < ClearRoomBehavior::kEntering) { // else the room is already clear
                PostToLocalSlot(kMsgTeamVoiceCue, member.mSimHumanId, kCueNegative);
            }
        }
    }
    AvoidGrenade(*grenade);
}

void FireTeamAI::AvoidGrenade(const SimProjectile& grenade)
{
    const HumanAI* const player = GetFirstPlayerMember();
    if (player && mBehaviors.IsCurrentType(TeamFollowLeaderBehavior::kType)) {
        static_cast<TeamFollowLeaderBehavior*>(mBehaviors.GetCurrent())
            ->WaitAt(player->mPosition, player->mRoom);
    }
    const float end = GetNow() + BFRandom::GetShared().GetFloatInRange(3.5f, 5);
    mBehaviors.PushFront(TeamWatchDirectionBehavior::From(
        grenade, mAILed ? end : std::max(end, TeamWatchDirectionBehavior::GetSafeTime(grenade))));
}

void FireTeamAI::OnMemberShot(HumanAI& member, SimHuman& victim)
{
    if (!member.mSimHuman || member.mSimHuman->GetStatusFlag()) {
        return;
    }
    if (victim.mTeam == member.mSimHuman->mTeam) {
        PostTeamEvent(kMateHitsMate);
    } else if (!member.IsPlayer()) {
        PostToLocalSlot(kMsgVoiceCue, member.mSimHumanId, kCueEnemyKilled);
    }
}

void FireTeamAI::OnMemberHit(HumanAI& member, bool isFriendly, bool isRepeat, bool isQuiet)
{
    if (mAIDisabled || !member.mSimHuman) {
        return;
    }
    if (mSecondaryMode == kHoldFire && !member.IsCorvale()) {
        mSecondaryOrderMode = kAssault;
        mOrderDelay = 0;
    }
    if (isQuiet) {
        return;
    }
    if (isRepeat) {
        PostTeamEvent(isFriendly ? kMateHitsMate : kMateIsHit);
    } else if (member.IsCorvale() && !member.IsPlayer()) {
        PostToLocalSlot(kMsgVoiceCue, member.mSimHumanId, isFriendly ? kCueFriendlyFire : kCueWounded);
    }
}

// The member has fired or placed something, which alerts the team unless the weapon is suppressed.
void FireTeamAI::OnMemberUsedItem(HumanAI& member)
{
    const Firearm* const gun = member.mSimHuman ? member.mSimHuman->mInventory.GetSelectedWeapon() : nullptr;
    if (!gun || !gun->IsSuppressed()) {
        RaiseAlert();
        ClearPlatoonHoldFire();
    }
    if (mBehaviors.IsCurrentType(TeamFollowLeaderBehavior::kType) && !mLadderInUse) {
        static_cast<TeamFollowLeaderBehavior*>(mBehaviors.GetCurrent())->OnMemberUsedItem(*this, member);
    }
}

SimHuman* FireTeamAI::RaiseSuppressionAll()
{
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsAlive()) {
            member->RaiseSuppressionByShots(1);
        }
    }
    const auto any = std::size_t(BFRandom::GetShared().GetIntInRange(0, int(mMembers.size()) - 1));
    if (HumanAI* const member = GetMember(any);
        member && member->IsAlive() && !member->IsHarmless() && member->mSimHuman->GetStatusFlag()) {
        member->mSimHuman->ArmVoiceEvent12();
    }
    return BFGameObjectMgr::Find<SimHuman>(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
}

// Corpses

void FireTeamAI::AddCorpseReport(const HumanAI& member, std::int32_t human)
{
    const SimHuman* const corpse = BFGameObjectMgr::Find<SimHuman>(human);
    if (corpse && corpse->IsDead() && !IsCorpseKnown(human)) {
        const bool isFriendly = corpse->mTeam == member.mSimHuman->mTeam;
        mCorpseReports.push_back(
            {human, corpse->GetPosition(), corpse->GetRoom(), GetNow(), isFriendly, false});
        if (isFriendly && !member.KeepsQuiet()) {
            member.mSimHuman->ArmVoiceEvent13(); // shouts that a teammate is down
        }
    }
}

bool FireTeamAI::IsCorpseKnown(std::int32_t human) const
{
    const CompanyAI* const company = OzeAIMgr::Get()->GetCompany(std::uint32_t(mCompanyIndex));
    return std::ranges::find(mCorpseReports, human, &CorpseReport::mHuman) != mCorpseReports.end() ||
           (company && company->IsCorpseKnown(human));
}

void FireTeamAI::ProcessCorpseReports()
{
    const HumanAI* const leader = GetLeader();
    const auto side = std::size_t(leader ? leader->mCharacterClass : -1);
    if (side >= CorpseDelays::kSides) {
        return;
    }
    const float reaction = CorpseDelays::sReaction[side], report = CorpseDelays::sReport[side];
    CompanyAI* const company = OzeAIMgr::Get()->GetCompany(std::uint32_t(mCompanyIndex));
    const float now = GetNow();
    for (CorpseReport& corpse : mCorpseReports) {
        if (!corpse.mHasReacted && now - corpse.mTime >= std::min(reaction, report)) {
            corpse.mHasReacted = true;
            ReactToCorpse(corpse);
        }
    }
    std::erase_if(mCorpseReports, [&](const CorpseReport& corpse) {
        const bool isDue = now - corpse.mTime >= report;
        if (isDue && company) {
            company->AddCorpse(mCompanyIndex, corpse);
        }
        return isDue;
    });
}

void FireTeamAI::ReactToCorpse(const CorpseReport& corpse)
{
    for (const BFRef<HumanAI>& member : mMembers) {
        if (corpse.mIsFriendly && member->IsAlive() && !member->IsPlayer()) {
            member->CallToArms();
            member->RaiseSuppressionByShots(1);
        }
    }
    const Behavior* const current = mBehaviors.GetCurrent();
    if (corpse.mIsFriendly && mAILed && (!current || current->AllowsRegroup())) {
        LookAround();
    }
}
