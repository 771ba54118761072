#include "code/ai/behaviors/agent/CaptiveBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/data/MissionTypes.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

void CaptiveBehavior::Free(const HumanAI* rescuer)
{
    mRescuer = AgentLink(rescuer);
    mState = kFreed;
}

void CaptiveBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState);
}

BehaviorOutcome CaptiveBehavior::ProcessAgent(HumanAI& agent)
{
    bool isDone = false;
    if (mState == kStart) {
        agent.PutWeaponAway();
        agent.mMood.mCaptive = true;
        agent.mSimHuman->SetAIAlert(true);
        agent.mFireTeam->mFollowThreats = agent.mFireTeam->mInvestigateEnabled = false;
        mState = kHeld;
    } else if (mState == kHeld) {
        Wait(agent);
    } else if (mState == kFreed) {
        isDone = Join(agent);
    }
    mSubList.ProcessAgent(agent);
    return isDone;
}

void CaptiveBehavior::Wait(HumanAI& agent)
{
    agent.mSimHuman->SetAIAlert(true);
    if (agent.mSimHuman->GetStance() != kStanding && !EnemyNearby(agent)) {
        agent.SetStance(kStanding);
    }
    const OzeStateMgr* const state = OzeStateMgr::Get();
    if (state && state->IsMultiplayer() && state->GetGameInfo().mGameType == kRivalry && mSubList.IsEmpty()) {
        Wander(agent);
    }
}

// In Rivalry, where players have to find the hostages, they wander about.
void CaptiveBehavior::Wander(HumanAI& agent)
{
    BFRandom& random = BFRandom::GetShared();
    const BFSimScene& scene = *BFSimScene::Get();
    BFSimRoom* const room =
        scene.GetRoom(std::size_t(random.GetIntInRange(0, int(scene.GetRooms().size()) - 1)));
    if (!room) {
        return;
    }
    const BFBox& box = room->mBox;
    BFVector3 point = {random.GetFloatInRange(box.min.x, box.max.x),
                       random.GetFloatInRange(box.min.y, box.max.y), box.min.z};
    if (scene.GetNavMesh().FindNearestNodes(room->GetID(), point, &point) != kNoNavNode) {
        auto way = MakeBehavior<LocationBehavior>();
        way->SetLocationAndRoom(point, room);
        way->mPace = AgentBody::kWalk;
        mSubList.PushFront(way);
        agent.SetStance(kStanding);
    }
}

// In a game on one machine, a player leads the hostage even if a teammate has freed them.
HumanAI* CaptiveBehavior::FindLeader() const
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const bool isAlone = state.IsGameMode1();
    const auto canLead = [](const HumanAI* agent) { return agent && agent->mFireTeam && agent->IsAlive(); };
    HumanAI* const rescuer = mRescuer.Get();
    if (canLead(rescuer) && (rescuer->IsPlayer() || !isAlone)) {
        return rescuer;
    }
    for (std::uint8_t player = 0; isAlone && player < 2; ++player) { // two on a split screen
        HumanAI* const agent = OzeAIMgr::Get()->FindAgent(state.GetLocalPlayerObjectID(player));
        if (canLead(agent)) {
            return agent;
        }
    }
    return nullptr;
}

bool CaptiveBehavior::Join(HumanAI& agent)
{
    constexpr std::size_t kFirstSlot = 3;
    mSubList.Clear();
    agent.mSimHuman->SetAIAlert(false);
    agent.SetStance(kStanding);
    HumanAI* const leader = FindLeader();
    if (!leader) {
        mState = kHeld;
        return false;
    }
    FireTeamAI& team = *leader->mFireTeam;
    team.PostTeamEvent(FireTeamAI::kHostageIsFreed);
    team.AttachAgent(agent);
    agent.mEscortLeader = AgentLink(leader);
    agent.mFormationSlot = team.CountAttachedObjects() + kFirstSlot;
    agent.mSimHuman->SetHostageState(HumanRole::kLedHostage);
    if (IsAuthority(kPlayersTeam)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgHostageAttached, leader->mSimHuman->GetControllerSlot(),
                               true);
    }
    if (OzeScriptMgr* const scripts = OzeScriptMgr::Get()) {
        scripts->TriggerEscortInitiated(agent.mSimHumanId);
    }
    mState = kJoined;
    return true;
}

bool CaptiveBehavior::EnemyNearby(const HumanAI& agent)
{
    constexpr float kNear = 10;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        if (human && !human->IsDead() && human->IsInWorld() && human->mTeam != agent.mSimHuman->mTeam &&
            (human->GetPosition() - agent.mPosition).XY().LengthSquared() < kNear * kNear) {
            return true;
        }
    }
    return false;
}
