// Members of a fire team, and queries about them.
#include "code/ai/FireTeamAI.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

template <class Test> HumanAI* FindMember(const std::vector<BFRef<HumanAI>>& members, const Test& test)
{
    const auto found = std::ranges::find_if(members, test);
    return found == members.end() ? nullptr : found->Get();
}

} // namespace

HumanAI* FireTeamAI::AddMember(std::uint32_t member, const BFString& name, std::int32_t human)
{
    if (member < mMembers.size() || member >= kMostMembers) {
        return nullptr;
    }
    const auto agent = BFRef<HumanAI>::Take(new HumanAI(name, human));
    SetMember(member, *agent);
    return agent.Get();
}

void FireTeamAI::SetMember(std::uint32_t member, HumanAI& agent)
{
    if (member >= kMostMembers) {
        return;
    }
    while (mMembers.size() <= member) { // placeholders for empty places and later members
        mMembers.push_back(BFRef<HumanAI>::Take(new HumanAI));
        mMembers.back()->mFireTeam = this;
    }
    mMembers[member] = &agent;
    agent.mFireTeam = this;
}

void FireTeamAI::RemoveMember(std::uint32_t member)
{
    if (member >= mMembers.size()) {
        return;
    }
    mMembers[member]->mFireTeam = nullptr;
    mMembers.erase(mMembers.begin() + member);
    for (std::size_t i = member; i < mMembers.size(); ++i) {
        if (SimHuman* const human = mMembers[i]->mSimHuman) {
            human->mRole.mMember = std::uint32_t(i);
        }
    }
}

HumanAI* FireTeamAI::GetMember(std::size_t member) const
{
    return member < mMembers.size() ? mMembers[member].Get() : nullptr;
}

std::vector<BFRef<HumanAI>> FireTeamAI::ActingMembers(const HumanAI* skipped) const
{
    std::vector<BFRef<HumanAI>> acting;
    std::ranges::copy_if(mMembers, std::back_inserter(acting), [skipped](const BFRef<HumanAI>& member) {
        return member.Get() != skipped && member->CanAct();
    });
    return acting;
}

void FireTeamAI::SetLeader(HumanAI& agent)
{
    HumanAI* const before = GetLeader();
    if (before == &agent) {
        return;
    }
    if (before) {
        before->mFormationSlot = agent.mFormationSlot;
    }
    agent.mFormationSlot = 0;
    mLeader = AgentLink(&agent);
}

std::size_t FireTeamAI::CountActiveMembers() const
{
    return std::size_t(std::ranges::count_if(mMembers, [](const BFRef<HumanAI>& member) {
        return member->IsAlive() && !member->IsCurrentBehaviorType(HandsUpBehavior::kType);
    }));
}

// Returns a dead player only if no other is alive.
HumanAI* FireTeamAI::GetFirstPlayerMember() const
{
    HumanAI* const living = FindMember(
        mMembers, [](const BFRef<HumanAI>& member) { return member->IsPlayer() && member->IsAlive(); });
    return living ? living
                  : FindMember(mMembers, [](const BFRef<HumanAI>& member) { return member->IsPlayer(); });
}

HumanAI* FireTeamAI::FindMemberByHumanId(std::int32_t human) const
{
    return FindMember(mMembers,
                      [human](const BFRef<HumanAI>& member) { return member->mSimHumanId == human; });
}

HumanAI* FireTeamAI::NearestMember(const BFVector3& point) const
{
    HumanAI* nearest = nullptr;
    for (const BFRef<HumanAI>& member : ActingMembers()) {
        if (!member->IsPlayer() && (!nearest || BFVector3::DistanceSquared(member->mPosition, point) <
                                                    BFVector3::DistanceSquared(nearest->mPosition, point))) {
            nearest = member.Get();
        }
    }
    return nearest;
}

bool FireTeamAI::AreMembersInPlace() const
{
    return std::ranges::none_of(mMembers, [](const BFRef<HumanAI>& member) {
        return member->CanAct() && (member->IsCurrentBehaviorType(LocationBehavior::kType) ||
                                    member->IsCurrentBehaviorType(AdvanceBehavior::kType) ||
                                    member->IsCurrentBehaviorType(DoorGrenadeBehavior::kType));
    });
}

bool FireTeamAI::AreMembersIdle() const
{
    return std::ranges::all_of(mMembers, [](const BFRef<HumanAI>& member) {
        return !member->CanAct() || member->mBehaviors.IsEmpty();
    });
}

HumanAI* FireTeamAI::NearestMemberWithGrenade(const BFVector3& point, int kind,
                                              std::span<const AgentLink> skipped) const
{
    HumanAI* nearest = nullptr;
    for (const BFRef<HumanAI>& member : ActingMembers()) {
        const bool mayThrow = (member->mGrenadesAllowed || !member->IsInAITeam()) &&
                              std::ranges::find(skipped, AgentLink(member.Get())) == skipped.end();
        if (!member->IsPlayer() && mayThrow && member->mInventory->HasUsableItemOfKind(kind) &&
            (!nearest || BFVector3::DistanceSquared(member->mPosition, point) <
                             BFVector3::DistanceSquared(nearest->mPosition, point))) {
            nearest = member.Get();
        }
    }
    return nearest;
}

HumanAI* FireTeamAI::FindIdleFullAutoMember() const
{
    return FindMember(mMembers, [](const BFRef<HumanAI>& member) {
        return member->mBehaviors.IsEmpty() && member->mInventory->mFullAutoAvailable && member->IsAlive() &&
               !member->IsPlayer();
    });
}

bool FireTeamAI::IsAnyMemberNear(std::int32_t skippedHuman, const BFVector3& point) const
{
    constexpr float kNear = 1;
    return FindMember(mMembers, [&](const BFRef<HumanAI>& member) {
        return member->mSimHumanId != skippedHuman && member->IsAlive() &&
               BFVector3::DistanceSquared(member->mPosition, point) < kNear * kNear;
    });
}

bool FireTeamAI::IsTargetedByMember(std::int32_t human) const
{
    return FindMember(mMembers, [human](const BFRef<HumanAI>& member) {
        const OzeSimController* const target = member->IsAlive() ? member->mCombat->GetTarget() : nullptr;
        return target && target->GetObjectID() == human;
    });
}

bool FireTeamAI::IsInPlayerLineOfFire(const BFVector3& point) const
{
    constexpr float kRange = 40, kWidth = 1;
    const HumanAI* const player = GetFirstPlayerMember();
    if (!player || !player->IsAlive() || mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        return false;
    }
    const BFVector2 from = player->mPosition.XY();
    return PointSegmentDistanceSquared2D(point.XY(), from,
                                         from + player->mSimHuman->GetViewDirection().XY() * kRange) <
           kWidth * kWidth;
}

const DangerArea* FireTeamAI::FindSpotlightCircle(const BFVector3& point) const
{
    const auto circle = std::ranges::find_if(mPlayerPositions, [&point](const DangerArea& area) {
        return (area.mCentre - point).XY().LengthSquared() <= area.mRadius * area.mRadius;
    });
    return circle == mPlayerPositions.end() ? nullptr : &*circle;
}

bool FireTeamAI::IsRoomUnoccupied(const BFVector3& point, const BFSimRoom* room, const HumanAI& thrower) const
{
    constexpr float kPause = 3, kBlast = 8;
    const HumanAI* const leader = GetLeader();
    if (!leader || !leader->mSimHuman || !room || mHoldFire ||
        (!leader->IsCorvale() && BFClockMgr::Get()->GetTime() - mLastThrowTime < kPause)) {
        return false;
    }
    const auto isInDanger = [&](const BFSimEntity* object) {
        const auto* const human = dynamic_cast<const SimHuman*>(object);
        return human && !human->IsDead() && human->IsInWorld() &&
               (human->mSenses.mIsAlert || human->mTeam == leader->mSimHuman->mTeam) &&
               BFVector3::DistanceSquared(human->GetPosition(), point) < kBlast * kBlast;
    };
    const auto isInDoorway = [&](const BFSimEntity* object) { // people there may be listed in the next room
        const auto* const human = dynamic_cast<const SimHuman*>(object);
        return human && human != thrower.mSimHuman &&
               std::ranges::any_of(human->mStride.mPortals, [&](const BFSimPortal* opening) {
                   return std::ranges::count(room->mPortals, opening) > 0;
               });
    };
    return std::ranges::none_of(room->GetObjects(), isInDanger) &&
           std::ranges::none_of(room->mNeighbours, [&](const BFSimRoom* next) {
               return std::ranges::any_of(next->GetObjects(), [&](const BFSimEntity* object) {
                   return isInDoorway(object) && isInDanger(object);
               });
           });
}

// Escorted hostages

void FireTeamAI::AttachAgent(const HumanAI& agent)
{
    if (std::ranges::any_of(mAttached, [&](const AgentLink& link) { return link == AgentLink(&agent); })) {
        return; // freed a second time
    }
    const auto slot = std::ranges::find_if(mAttached, [](const AgentLink& link) { return !link.IsSet(); });
    if (slot != mAttached.end()) {
        *slot = AgentLink(&agent);
    }
}

std::size_t FireTeamAI::CountAttachedObjects() const
{
    return std::size_t(std::ranges::count_if(mAttached, &AgentLink::IsSet));
}

std::vector<HumanAI*> FireTeamAI::GetAttachedAgents() const
{
    std::vector<HumanAI*> agents;
    for (const AgentLink& link : mAttached) {
        if (HumanAI* const agent = link.Get()) {
            agents.push_back(agent);
        }
    }
    return agents;
}

FireTeamAI* FireTeamAI::GetAttachedFireTeam() const
{
    const std::vector<HumanAI*> agents = GetAttachedAgents();
    return agents.empty() ? nullptr : agents[0]->mFireTeam;
}

void FireTeamAI::ReleaseAttachedHuman(const HumanAI& agent)
{
    bool wasAttached = false;
    for (AgentLink& link : mAttached) {
        if (link.IsSet() && link == AgentLink(&agent)) {
            link = {};
            wasAttached = true;
        }
    }
    if (!wasAttached) {
        return;
    }
    if (agent.mFireTeam) {
        SetHolding(*agent.mFireTeam, false);
    }
    for (const BFRef<HumanAI>& member : HasAttachedObject() ? std::vector<BFRef<HumanAI>>() : mMembers) {
        if (member->mSimHuman) {
            SendMessageToTeamMask1(kPlayersTeam, kMsgHostageAttached, member->mSimHuman->GetControllerSlot(),
                                   false);
        }
    }
}
