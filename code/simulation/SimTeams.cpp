#include "code/simulation/SimTeams.h"

#include "code/ai/OzeAIMgr.h"
#include "code/data/ForceEntries.h"
#include "code/data/SetupObjectLists.h"
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

bool IsAllied(std::uint32_t index)
{
    const Company* const company = OzeRulesMgr::Get()->GetCompany(index);
    return company && company->mIsAllied && !OzeStateMgr::Get()->IsMultiplayer();
}

} // namespace

int SimTeams::CreateCompany(const SetupFileCompanyEntry& entry, const SetupObjectLists& lists)
{
    if (!MayCreate("CreateCompany", "Non-server tried to create company: ", entry.mName)) {
        return kNone;
    }
    const std::uint32_t index = OzeRulesMgr::Get()->GetCompanyCount();
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddCompany, entry.mName, index, entry.mAllied,
                           entry.mMultiplayerCompany);
    if (!OzeAIMgr::Get()->AddCompany(index, entry.mName)) {
        return Fail("CreateCompany", "Could not create company AI for company ", entry.mName);
    }
    for (const std::int32_t id : entry.mPlatoonIds) {
        const auto* const platoon = lists.Find<SetupFilePlatoonEntry>(id);
        if (platoon && CreatePlatoon(*platoon, lists, index) == kNone) {
            return Fail("CreateCompany", "Could not create platoon ", platoon->mName);
        }
    }
    return int(index);
}

int SimTeams::CreatePlatoon(const SetupFilePlatoonEntry& entry, const SetupObjectLists& lists,
                            std::uint32_t company)
{
    if (!MayCreate("CreatePlatoon", "Non-server tried to create platoon: ", entry.mName)) {
        return kNone;
    }
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const std::uint32_t index = rules.GetPlatoonCount(company);
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddPlatoon, entry.mName, company, index,
                           entry.mMultiplayerPlatoon);
    if (!OzeAIMgr::Get()->AddPlatoon(company, index, entry.mName)) {
        return Fail("CreatePlatoon", "Could not create platoon AI for platoon ", entry.mName);
    }
    const bool isLedByAI = company != rules.GetTeamPlace(OzeRulesMgr::kPlayersSide).mCompany;
    for (const std::int32_t id : entry.mTeamIds) {
        const auto* const team = lists.Find<SetupFileTeamEntry>(id);
        if (team && CreateTeam(*team, lists, company, index, isLedByAI) == kNone) {
            return Fail("CreatePlatoon", "Could not create fire team ", team->mName);
        }
    }
    return int(index);
}

int SimTeams::CreateTeam(const SetupFileTeamEntry& entry, const SetupObjectLists& lists,
                         std::uint32_t company, std::uint32_t platoon, bool isLedByAI)
{
    if (!MayCreate("CreateTeam", "Non-server tried to create team: ", entry.mName)) {
        return kNone;
    }
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const std::uint32_t index = rules.GetFireTeamCount(company, platoon);
    OzeDataMgr::Get()->ShareDataFile(entry.mAICombatModelFile);
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddFireTeam, entry.mName, company, platoon, index,
                           entry.mAICombatModelFile);
    FireTeamAI* const team = OzeAIMgr::Get()->AddFireTeam(company, platoon, index, entry.mName);
    if (!team) {
        return Fail("CreateTeam", "Could not create fire team AI for team ", entry.mName);
    }
    team->mAILed = isLedByAI;
    const bool bringsOwnItems = isLedByAI && IsAllied(company);
    Post post = {company, platoon, index, 0, GetLocalMachine(), BFGameObject::kNoSlot};
    for (const std::int32_t id : entry.mActorIds) {
        const auto* const actor = lists.Find<SetupFileActorEntry>(id);
        if (!actor || (actor->mSpawnData.mDifficulty & rules.mDifficultyLevel) == 0) {
            continue;
        }
        const std::int32_t human = CreateHuman(*actor, post);
        if (human == kNone) {
            return Fail("CreateTeam", "Could not create human ", actor->mName);
        }
        GiveInventory(human, actor->mSpawnData.mWeaponFile, bringsOwnItems);
        ++post.member;
    }
    if (entry.HasPlan()) {
        OzeScriptMgr::Get()->BuildFireTeamAIPlan(*team, lists, *entry.mPlanId);
    }
    return int(index);
}

void SimTeams::GiveInventory(std::int32_t human, const BFString& weaponSet, bool bringsOwnItems)
{
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const SimHuman* const person = SimQueries::GetSimHumanFromID(human);
    const auto* const carried =
        bringsOwnItems && person ? simulation.FindCarriedHuman(person->mRole.mActor->mName,
                                                               BFGameObject::kNoSlot, person->mRole.mMember)
                                 : nullptr;
    if (carried) {
        simulation.CreateInventoryFromLoadout(human, carried->mLoadout);
    } else if (!weaponSet.IsEmpty()) {
        simulation.CreateInventoryForHuman(human, weaponSet);
    }
}

void SimTeams::CreateMissionSpecificCompanies(const SetupObjectLists& lists)
{
    for (const SetupFileCompanyEntry& company : lists.Objects<SetupFileCompanyEntry>()) {
        if (CreateCompany(company, lists) == kNone) {
            Fail("CreateMissionSpecificCompanies", "Could not create company ", company.mName);
        }
    }
}

bool SimTeams::CreatePlayerControlledTeam(UnitPlace& place, bool isFriendly)
{
    constexpr const char* kName = "CreatePlayerControlledTeam";
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const SetupObjectLists none;
    int company = isFriendly ? rules.FindFlaggedCompany() : rules.FindUnflaggedCompany();
    if (place.mCompany == UnitPlace::kNone) {
        if (company == kNone) {
            SetupFileCompanyEntry entry;
            entry.mName = "Friendly";
            entry.mAllied = isFriendly;
            company = CreateCompany(entry, none);
        }
        if (company == kNone) {
            Fail(kName, "Could not create company ", "Friendly");
            return false;
        }
        place.mCompany = std::uint32_t(company);
    }
    SetupFilePlatoonEntry platoon;
    platoon.mName = "CorvalePlatoon";
    const int platoonIndex = CreatePlatoon(platoon, none, place.mCompany);
    if (platoonIndex == kNone) {
        Fail(kName, "Could not create platoon ", platoon.mName);
        return false;
    }
    place.mPlatoon = std::uint32_t(platoonIndex);
    SetupFileTeamEntry team;
    team.mName = "Corvale";
    const int teamIndex = CreateTeam(team, none, place.mCompany, place.mPlatoon, false);
    place.mFireTeam = std::uint32_t(teamIndex);
    if (teamIndex == kNone) {
        Fail(kName, "Could not create team: ", team.mName);
        return false;
    }
    return true;
}
