// Who is in a fire team, and questions about them.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"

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
    if (member != mMembers.size()) {
        return nullptr;
    }
    const auto agent = BFRef<HumanAI>::Take(new HumanAI(name, human));
    SetMember(member, *agent);
    return agent.Get();
}

void FireTeamAI::SetMember(std::uint32_t member, HumanAI& agent)
{
    constexpr std::uint32_t kMostMembers = 64;
    if (member >= kMostMembers) {
        return;
    }
    while (mMembers.size() <= member) { // places that others will fill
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
    constexpr int kHandsUp = 22;
    return std::size_t(std::ranges::count_if(mMembers, [](const BFRef<HumanAI>& member) {
        return member->IsAlive() && !member->IsCurrentBehaviorType(kHandsUp);
    }));
}

HumanAI* FireTeamAI::GetFirstPlayerMember() const
{
    return FindMember(mMembers, [](const BFRef<HumanAI>& member) { return member->IsPlayer(); });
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
    constexpr int kAdvancing = 18, kThrowingThroughDoor = 20;
    return std::ranges::none_of(mMembers, [](const BFRef<HumanAI>& member) {
        return !member->IsPlayer() && member->CanAct() &&
               (member->IsCurrentBehaviorType(LocationBehavior::kType) ||
                member->IsCurrentBehaviorType(kAdvancing) ||
                member->IsCurrentBehaviorType(kThrowingThroughDoor));
    });
}

bool FireTeamAI::AreMembersIdle() const
{
    return std::ranges::all_of(mMembers, [](const BFRef<HumanAI>& member) {
        return !member->CanAct() || member->mBehaviors.IsEmpty();
    });
}
