#include "code/data/MissionFile.h"
#include "code/data/SetupObjectLists.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptPeople.h"
#include "code/script/ScriptReferences.h"
#include "code/script/ScriptTable.h"
#include "code/simulation/OzeSimController.h"
#include "common/code/framework/BFGameObjectMgr.h"

namespace {

using Arguments = ScriptArguments;

struct Query {
    std::uint16_t number;
    ScriptValue (*answer)(Arguments);
};

template <class Test> std::int32_t CountPlayers(const Test& isCounted) // counts only living players
{
    std::int32_t count = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) { // no slot is occupied in single player
        const std::int32_t id = OzeStateMgr::Get()->GetSlotObjectId(slot);
        const auto* const human = BFGameObjectMgr::Find<const OzeSimController>(id);
        count += human && !human->IsDead() && isCounted(*human);
    }
    return count;
}

ScriptValue CountLivingPlayers(Arguments)
{
    return CountPlayers([](const OzeSimController&) { return true; });
}

// Where the dead respawn, the mission goes on even without a living player.
ScriptValue AreAllPlayersOut(Arguments)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool comeBack = state.IsMultiplayer() && state.GetGameInfo().mAllowRespawns != 0;
    return !comeBack && CountPlayers([](const OzeSimController&) { return true; }) == 0;
}

// Counts the members of one company, of the player's company, or of all others.
ScriptValue CountActiveMembers(Arguments arguments)
{
    constexpr std::int32_t kPlayers = -1, kOthers = -2;
    const std::int32_t wanted = arguments.GetInt(0);
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const std::uint32_t own = rules.GetTeamPlace(OzeRulesMgr::kPlayersSide).mCompany;
    const auto companies = OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileCompanyEntry>();
    std::int32_t count = 0;
    for (std::uint32_t i = 0; i < rules.GetCompanyCount(); ++i) {
        const bool isWanted = wanted == kPlayers  ? i == own
                              : wanted == kOthers ? i != own
                                                  : i < companies.size() && companies[i].mScriptId == wanted;
        count += isWanted ? rules.CountActiveMembers(i) : 0;
    }
    return count;
}

// Stops the block if there is no such actor: any answer could make the mission seem lost.
const OzeSimController* FindActor(std::int32_t scriptID)
{
    const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(scriptID);
    if (!actor) {
        OzeScriptMgr::Get()->StopBlock();
    }
    return actor;
}

const SetupFileZoneEntry* FindZone(std::int32_t scriptID) // also stops the block if there is none
{
    const auto* const zone = FindScriptEntry<SetupFileZoneEntry>(scriptID);
    if (!zone) {
        OzeScriptMgr::Get()->StopBlock();
    }
    return zone;
}

ScriptValue CountPlayersInZone(Arguments arguments)
{
    const SetupFileZoneEntry* const zone = FindZone(arguments.GetInt(0));
    return CountPlayers(
        [zone](const OzeSimController& human) { return zone && zone->Contains(human.GetPosition()); });
}

ScriptValue IsActorInZone(Arguments arguments)
{
    const OzeSimController* const actor = FindActor(arguments.GetInt(0));
    const SetupFileZoneEntry* const zone = actor ? FindZone(arguments.GetInt(1)) : nullptr;
    return zone && zone->Contains(actor->GetPosition());
}

ScriptValue IsActorAlive(Arguments arguments)
{
    const OzeSimController* const actor = FindActor(arguments.GetInt(0));
    return actor && !actor->IsDead();
}

constexpr Query kAnswer[] = {
    {1, [](Arguments a) -> ScriptValue { return !a.GetBool(0); }},
    {2, [](Arguments a) -> ScriptValue { return a.GetBool(0) && a.GetBool(1); }},
    {3, [](Arguments a) -> ScriptValue { return a.GetBool(0) || a.GetBool(1); }},
    {4, [](Arguments a) -> ScriptValue { return a.GetInt(0) == a.GetInt(1); }},
    {5, [](Arguments a) -> ScriptValue { return a.GetInt(0) < a.GetInt(1); }},
    {10, [](Arguments a) -> ScriptValue { return HasHeardRecentNoise(a.GetInt(0)); }},
    {11, [](Arguments) -> ScriptValue { return OzeRulesMgr::Get()->CountMarkedMembers(); }},
    {12, [](Arguments) -> ScriptValue { return OzeRulesMgr::Get()->CountCompaniesWithMarked(); }},
    {13, CountActiveMembers},
    {14, CountLivingPlayers},
    {15, CountPlayersInZone},
    {16, IsActorInZone},
    {17, IsActorAlive},
    {18, [](Arguments a) -> ScriptValue { return OzeRulesMgr::Get()->GetObjectiveState(a.GetInt(0)); }},
    {19, AreAllPlayersOut},
};
static_assert(std::ranges::equal(kAnswer, kScriptQueries, {}, &Query::number, &ScriptWord::number));

} // namespace

ScriptValue AnswerScriptQuery(std::uint16_t number, ScriptArguments arguments)
{
    return std::ranges::find(kAnswer, number, &Query::number)->answer(arguments);
}
