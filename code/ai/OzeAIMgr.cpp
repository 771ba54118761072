#include "code/ai/OzeAIMgr.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorTable.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/network/BFNetworkMgr.h"

namespace {

template <bool& IsOn> void Toggle(const BFConsoleVariable*, int, const char* const*)
{
    IsOn = !IsOn;
}

const BFConsoleCommand kCommands[] = {{"toggleLOSNudge", Toggle<OzeAIMgr::sNudgesMates>},
                                      {"toggleSpotlightChase", Toggle<OzeAIMgr::sChasesSpotlight>}};

} // namespace

OzeAIMgr::OzeAIMgr() = default;
OzeAIMgr::~OzeAIMgr() = default;

int OzeAIMgr::InitClasses()
{
    RegisterBehaviors();
    return 0;
}

CompanyAI* OzeAIMgr::AddCompany(std::uint32_t company, const BFString& name)
{
    if (company != mCompanies.size()) {
        return nullptr;
    }
    mCompanies.push_back(BFRef<CompanyAI>::Take(new CompanyAI(name)));
    return mCompanies.back().Get();
}

PlatoonAI* OzeAIMgr::AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name)
{
    CompanyAI* const owner = GetCompany(company);
    return owner ? owner->AddPlatoon(company, platoon, name) : nullptr;
}

FireTeamAI* OzeAIMgr::AddFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                                  const BFString& name)
{
    std::int32_t others = 0;
    VisitTeams([&others](const FireTeamAI&) { ++others; });
    PlatoonAI* const owner = GetPlatoon(company, platoon);
    FireTeamAI* const made = owner ? owner->AddFireTeam(platoon, team, name) : nullptr;
    if (made) {
        made->mSerial = others;
    }
    return made;
}

HumanAI* OzeAIMgr::AddHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                              std::uint32_t member, const BFString& name, std::int32_t human)
{
    FireTeamAI* const owner = GetFireTeamAI(company, platoon, team);
    return owner ? owner->AddMember(member, name, human) : nullptr;
}

void OzeAIMgr::SetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t index,
                          std::uint32_t member, HumanAI& agent)
{
    if (FireTeamAI* const team = GetFireTeamAI(company, platoon, index)) {
        team->SetMember(member, agent);
    }
}

void OzeAIMgr::RemoveHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t index,
                             std::uint32_t member)
{
    const BFRef<HumanAI> agent = GetHumanAI(company, platoon, index, member);
    if (agent) {
        BroadcastHumanAIToCompanies(*agent);
        agent->mFireTeam->RemoveMember(member);
    }
}

void OzeAIMgr::BroadcastHumanAIToCompanies(HumanAI& agent)
{
    VisitTeams([&agent](FireTeamAI& team) { team.ReleaseAttachedHuman(agent); });
}

CompanyAI* OzeAIMgr::GetCompany(std::uint32_t company) const
{
    return company < mCompanies.size() ? mCompanies[company].Get() : nullptr;
}

PlatoonAI* OzeAIMgr::GetPlatoon(std::uint32_t company, std::uint32_t platoon) const
{
    const CompanyAI* const owner = GetCompany(company);
    return owner ? owner->GetPlatoon(platoon) : nullptr;
}

FireTeamAI* OzeAIMgr::GetFireTeamAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team) const
{
    const PlatoonAI* const owner = GetPlatoon(company, platoon);
    return owner ? owner->GetFireTeam(team) : nullptr;
}

HumanAI* OzeAIMgr::GetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                              std::uint32_t member) const
{
    const FireTeamAI* const owner = GetFireTeamAI(company, platoon, team);
    return owner ? owner->GetMember(member) : nullptr;
}

HumanAI* OzeAIMgr::GetHumanAIForSimHuman(const SimHuman* human) const
{
    return human ? GetHumanAI(std::uint32_t(human->mTeam), human->mRole.mPlatoon, human->mRole.mFireTeam,
                              human->mRole.mMember)
                 : nullptr;
}

HumanAI* OzeAIMgr::FindAgent(std::int32_t human) const
{
    return GetHumanAIForSimHuman(BFGameObjectMgr::Find<SimHuman>(human));
}

void OzeAIMgr::CollectStartingHumanIds()
{
    VisitTeams([this](const FireTeamAI& team) {
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            if (member->IsAlive() && !member->IsPlayer() && member->IsCorvale()) {
                mStartingHumanIds.push_back(member->mSimHumanId);
            }
        }
    });
}

void OzeAIMgr::Update()
{
    const bool isWorldRunning = OzeSimulationMgr::Get() && OzeSimulationMgr::Get()->IsWorldReady();
    const bool isReplay = BFNetworkMgr::Get() && BFNetworkMgr::Get()->IsPlayingJournal();
    if (!mAIEnabled || isReplay || !isWorldRunning || !BFGameStateMgr::Get()->IsGameType7() ||
        IsNearlyZero(BFClockMgr::Get()->GetFrameTime())) {
        return;
    }
    for (const BFRef<CompanyAI>& company : mCompanies) {
        company->Update();
    }
}

void OzeAIMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    mCompanies.clear();
    mStartingHumanIds.clear();
    mAIEnabled = true;
    mSquadAIDisabled = mOrderFlag = mDoorOrderIssued = false;
    mCurrentOrder = kNoOrder;
}
