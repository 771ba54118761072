// One frame of a fire team.
#include "code/ai/FireTeamAI.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"

namespace {

std::int32_t sNextSerial = 0;

} // namespace

FireTeamAI::FireTeamAI(const BFString& name) : AIUnit(name), mSerial(sNextSerial++) {}

FireTeamAI::~FireTeamAI()
{
    mBehaviors.Clear();
    for (const BFRef<HumanAI>& member : mMembers) {
        member->mFireTeam = nullptr; // those of pooled people live on
    }
}

void FireTeamAI::ClearBehaviors()
{
    mBehaviors.Clear();
    mProceedSignal = mFormationSuspended = false;
}

void FireTeamAI::Update()
{
    if (mMembers.empty()) {
        return;
    }
    for (const BFRef<HumanAI>& member : mMembers) {
        member->PrepareControls();
    }
    if (mUpdateCount++ == 0) {
        Begin();
    }
    CountMembers();
    if (mAliveCount == 0) {
        mBehaviors.Clear();
    } else {
        ReplaceUnfitLeader();
        if (mAILed && !mFormationSuspended) {
            for (const BFRef<HumanAI>& member : mMembers) {
                member->SetWayRank(100 * (mSerial + 1) + int(member->mFormationSlot));
            }
        }
        mBehaviors.ProcessTeam(*this);
        UpdateFormation();
    }
    for (std::size_t i = 0; i < mMembers.size(); ++i) { // by index: what they do may change the team
        const BFRef<HumanAI> member = mMembers[i];
        member->Update();
    }
}

void FireTeamAI::Begin()
{
    constexpr float kAhead = 10;
    HumanAI& first = *mMembers[0];
    SetLeader(first);
    AssignFormationSlots(first.mPosition, first.mPosition + first.mForward * kAhead);
}

void FireTeamAI::CountMembers()
{
    mAliveCount = mWoundedCount = 0;
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsAlive()) {
            ++mAliveCount;
            mWoundedCount += member->mSimHuman->IsWounded();
        }
    }
    if (const HumanAI* const leader = GetLeader()) {
        mLastLeaderPosition = leader->mPosition;
    }
}

void FireTeamAI::ReplaceUnfitLeader()
{
    const HumanAI* const leader = GetLeader();
    if (leader && leader->CanAct()) {
        return;
    }
    if (const std::vector<BFRef<HumanAI>> acting = ActingMembers(); !acting.empty()) {
        SetLeader(*acting[0]);
    }
}
