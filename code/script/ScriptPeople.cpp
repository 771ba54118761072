#include "code/script/ScriptPeople.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/FireAtLocationBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/data/PlanSteps.h"
#include "code/data/ZoneEntries.h"
#include "code/main/Company.h"
#include "code/script/ScriptReferences.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimSoftBody.h"

namespace {

SimHuman* FindHuman(std::int32_t scriptID)
{
    return dynamic_cast<SimHuman*>(OzeScriptMgr::Get()->FindActor(scriptID));
}

HumanAI* FindAgent(std::int32_t scriptID)
{
    return OzeAIMgr::Get()->GetHumanAIForSimHuman(FindHuman(scriptID));
}

FireTeamAI* FindTeamAI(std::int32_t scriptID)
{
    const std::optional<UnitPlace> place = FindScriptUnit(ScriptUnit::kTeam, scriptID);
    return place ? OzeAIMgr::Get()->GetFireTeamAI(place->mCompany, place->mPlatoon, place->mFireTeam)
                 : nullptr;
}

bool IsAnybodyAlive(const FireTeam& team)
{
    return std::ranges::any_of(team.GetMembers(), [](const FireTeamMember& member) {
        const SimHuman* const human = SimQueries::GetSimHumanFromID(member.objectID);
        return human && !human->IsDead();
    });
}

// Makes the team forget earlier events, as its members are newly spawned.
void BeginAnew(FireTeamAI& team)
{
    team.ClearBehaviors();
    team.mUpdateCount = 0;
    team.mThreats.Clear();
    team.mAlertLevel = FireTeamAI::kCalm;
    team.mCalmTime = -1;
    team.mInvestigation.reset();
    team.mFollowThreats = true; // surrendering turns this off
}

// The spawn area refers to its team by VeskId, as several teams may share a name. Units have the same order
// in the mission and in play.
std::optional<UnitPlace> FindTeamOf(const SetupFileSpawnAreaEntry& area)
{
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    UnitPlace place{0};
    for (const SetupFileCompanyEntry& company : lists.Objects<SetupFileCompanyEntry>()) {
        place.mPlatoon = 0;
        for (const std::int32_t id : company.mPlatoonIds) {
            const auto* const platoon = lists.Find<SetupFilePlatoonEntry>(id);
            if (!platoon) { // damaged data; it isn't in play either
                continue;
            }
            const auto& teams = platoon->mTeamIds;
            const auto team = std::ranges::find(teams, area.mTeam);
            if (team != teams.end()) {
                place.mFireTeam = std::uint32_t(team - teams.begin());
                return place;
            }
            ++place.mPlatoon;
        }
        ++place.mCompany;
    }
    return std::nullopt;
}

} // namespace

// Spawns as many people from the area's pool as the team has room for.
void SpawnTeam(ScriptArguments arguments)
{
    auto* const area = FindScriptEntry<SetupFileSpawnAreaEntry>(arguments.GetInt(0));
    const std::optional<UnitPlace> place = area && area->mSpawnCount > 0 ? FindTeamOf(*area) : std::nullopt;
    FireTeam* const team = place ? OzeRulesMgr::Get()->GetFireTeam(*place) : nullptr;
    if (!team) {
        return;
    }
    const auto [company, platoon, fireTeam] = *place;
    const auto size = std::uint32_t(std::max(area->mTeamSize, 0));
    FireTeamAI* const ai = OzeAIMgr::Get()->GetFireTeamAI(company, platoon, fireTeam);
    if (!IsAnybodyAlive(*team)) {
        TellAll(kMsgSetFireTeamSize, company, platoon, fireTeam, size);
        if (ai) {
            BeginAnew(*ai);
        }
    }
    area->PickRandomIndex();
    for (std::uint32_t left = std::min(size, team->CountEmptyMembers()); left > 0; --left) {
        SetupFileActorEntry entry;
        entry.mName = area->mSpawnData.mSpawnPool;
        entry.mPositions.Append(SimPeople::PickStart(*area));
        if (!SimPeople::CreateHumanFromPool(entry, entry.mName,
                                            {company, platoon, fireTeam, team->FirstEmptyMember(),
                                             GetLocalMachine(), BFGameObject::kNoSlot})) {
            break;
        }
    }
    --area->mSpawnCount;
    if (ai) {
        OzeScriptMgr::Get()->BuildFireTeamAIPlan(*ai, OzeDataMgr::Get()->GetActiveMission().mLists,
                                                 area->mPlan);
    }
}

void SetTeamPlan(ScriptArguments arguments)
{
    FireTeamAI* const team = FindTeamAI(arguments.GetInt(0));
    const auto* const plan = FindScriptEntry<SetupFilePlanEntry>(arguments.GetInt(1));
    if (team && plan) {
        OzeScriptMgr::Get()->BuildFireTeamAIPlan(*team, OzeDataMgr::Get()->GetActiveMission().mLists,
                                                 plan->mVeskId);
    }
}

void SetActorPlan(ScriptArguments arguments)
{
    HumanAI* const agent = FindAgent(arguments.GetInt(0));
    const auto* const plan = FindScriptEntry<SetupFilePlanEntry>(arguments.GetInt(1));
    if (agent && plan) {
        OzeScriptMgr::Get()->BuildHumanAIPlan(*agent, OzeDataMgr::Get()->GetActiveMission().mLists,
                                              plan->mVeskId);
    }
}

void SwitchTeamAI(ScriptArguments arguments, bool isOn)
{
    if (FireTeamAI* const team = FindTeamAI(arguments.GetInt(0))) {
        team->ClearBehaviors();
        team->mBehaviors.PushBack(MakeBehavior<TeamSettingBehavior>(AISetting::kAIOff, !isOn));
    }
}

void ToggleAIAwareness(ScriptArguments arguments)
{
    if (HumanAI* const agent = FindAgent(arguments.GetInt(0))) {
        agent->SetAwarenessEnabled(arguments.GetBool(1));
    }
}

void DisableSquadAI(ScriptArguments arguments)
{
    OzeAIMgr& ai = *OzeAIMgr::Get();
    ai.mSquadAIDisabled = arguments.GetBool(0);
    if (FireTeamAI* const squad = ai.GetLocalFireTeam()) {
        squad->ClearBehaviors();
    }
}

void FireAtLocation(ScriptArguments arguments)
{
    HumanAI* const agent = FindAgent(arguments.GetInt(0));
    if (!agent) {
        return;
    }
    const BFVector3 target = arguments.GetVector(3);
    agent->ResetBehaviors();
    if (arguments.GetBool(1)) {
        const BFRef<ThrowGrenadeBehavior> grenade = ThrowGrenadeBehavior::At(target, 0);
        grenade->mSkipChecks = true;
        agent->mBehaviors.PushFront(grenade);
    } else {
        agent->mBehaviors.PushFront(MakeBehavior<FireAtLocationBehavior>(target, arguments.GetBool(2)));
    }
}

void TeamChaseTarget(ScriptArguments arguments)
{
    FireTeamAI* const team = FindTeamAI(arguments.GetInt(0));
    const SimHuman* const target = FindHuman(arguments.GetInt(1));
    if (team && target) {
        team->ChaseTarget(target->GetObjectID());
    }
}

void PlatoonChaseTarget(ScriptArguments arguments)
{
    const std::optional<UnitPlace> place = FindScriptUnit(ScriptUnit::kPlatoon, arguments.GetInt(0));
    PlatoonAI* const platoon =
        place ? OzeAIMgr::Get()->GetPlatoon(place->mCompany, place->mPlatoon) : nullptr;
    const SimHuman* const target = FindHuman(arguments.GetInt(1));
    if (platoon && target) {
        platoon->ChaseTarget(target->GetObjectID());
    }
}

void TeamPushTarget(ScriptArguments arguments)
{
    FireTeamAI* const team = FindTeamAI(arguments.GetInt(0));
    const OzeSimController* const target = OzeScriptMgr::Get()->FindObject(arguments.GetInt(1));
    if (team && target) {
        team->PushTargetBehavior(target->GetObjectID());
    }
}

void SetHostageState(ScriptArguments arguments)
{
    if (SimHuman* const human = FindHuman(arguments.GetInt(0))) {
        human->SetHostageState(std::uint32_t(arguments.GetInt(1)));
    }
}

// Rows 0 to 8 hold pairs of units, one row for each combination of kinds; the last row holds pairs of actors.
void SetInvincibility(ScriptArguments arguments)
{
    using Shield = SimInvincibility;
    const auto row = std::size_t(arguments.GetInt(0));
    const auto getKey = [row](std::int32_t scriptID, std::size_t kind) -> std::optional<std::uint32_t> {
        if (row == Shield::kActorRow) {
            const SimHuman* const human = FindHuman(scriptID);
            return human ? std::optional(std::uint32_t(human->GetObjectID())) : std::nullopt;
        }
        const std::optional<UnitPlace> place = FindScriptUnit(ScriptUnit(kind), scriptID);
        return place ? std::optional(Shield::MakeKey(Shield::Unit(kind), place->mCompany, place->mPlatoon,
                                                     place->mFireTeam))
                     : std::nullopt;
    };
    if (row > Shield::kActorRow) {
        OzeScriptMgr::Get()->ReportMissing(arguments.GetInt(0));
        return;
    }
    const auto victim = getKey(arguments.GetInt(1), row / Shield::kUnitCount);
    const auto attacker = getKey(arguments.GetInt(2), row % Shield::kUnitCount);
    if (victim && attacker) {
        OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
        arguments.GetBool(3) ? simulation.AddInvincibility(row, *victim, *attacker)
                             : simulation.RemoveInvincibility(row, *victim, *attacker);
    }
}

void TeleportActor(ScriptArguments arguments)
{
    if (SimHuman* const human = FindHuman(arguments.GetInt(0))) {
        human->RequestTeleport(arguments.GetVector(1), arguments.GetBool(4), arguments.GetFloat(5));
    }
}

// The slide begins at the top of the rope, wherever the person was before.
void SlideDownRope(ScriptArguments arguments)
{
    SimHuman* const human = FindHuman(arguments.GetInt(0));
    const auto* const rope = dynamic_cast<SimSoftBody*>(OzeScriptMgr::Get()->FindObject(arguments.GetInt(1)));
    if (!human || human->IsDead() || !human->IsInWorld() || !rope || !rope->GetCloth().IsStrand() ||
        !rope->GetRoom()) {
        return;
    }
    const BFVector3 top = rope->GetCloth().GetPoints()[0];
    TellAll(kMsgRequestClimb, human->GetObjectID(), false); // leaves a ladder, on the owner's machine, too
    human->RequestTeleport(top, false, 0); // leaves a helicopter, but ends on the floor below
    TellAll(kMsgSetPosition, human->GetObjectID(), top, rope->GetRoom()->GetID(), true);
    TellAll(kMsgSetRopeState, human->GetObjectID(), true);
}

void TogglePlatoonCinematic(ScriptArguments arguments)
{
    const std::optional<UnitPlace> place = FindScriptUnit(ScriptUnit::kPlatoon, arguments.GetInt(0));
    const Platoon* const platoon =
        place ? OzeRulesMgr::Get()->GetPlatoon(place->mCompany, place->mPlatoon) : nullptr;
    if (!platoon) {
        return;
    }
    for (const FireTeam& team : platoon->GetFireTeams()) {
        for (const FireTeamMember& member : team.GetMembers()) {
            if (member.objectID != -1) {
                TellAll(kMsgSetCinematicObject, member.objectID, arguments.GetBool(1));
            }
        }
    }
}

bool HasHeardRecentNoise(std::int32_t team)
{
    const FireTeamAI* const ai = FindTeamAI(team);
    return ai && ai->HeardRecentNoise();
}
