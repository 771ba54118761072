#include "code/data/MissionFile.h"
#include "code/data/SetupObjectLists.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptTable.h"
#include "code/simulation/OzeSimController.h"
#include "common/code/framework/BFGameObjectMgr.h"

namespace {

using Arguments = ScriptArguments;

struct Query {
    std::uint16_t number;
    ScriptValue (*answer)(Arguments);
};

ScriptValue CountLivingPlayers(Arguments)
{
    std::int32_t count = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) { // alone, none counts as occupied
        const std::int32_t id = OzeStateMgr::Get()->GetSlotObjectId(slot);
        const auto* const human = BFGameObjectMgr::Find<const OzeSimController>(id);
        count += human && !human->IsDead();
    }
    return count;
}

// Who is not there answers nothing: his mission would seem lost.
const OzeSimController* FindActor(std::int32_t scriptID)
{
    const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(scriptID);
    if (!actor) {
        OzeScriptMgr::Get()->StopBlock();
    }
    return actor;
}

ScriptValue IsActorInZone(Arguments arguments)
{
    const OzeSimController* const actor = FindActor(arguments.GetInt(0));
    if (!actor) {
        return false;
    }
    for (const SetupFileZoneEntry& zone :
         OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileZoneEntry>()) {
        if (zone.mScriptId == arguments.GetInt(1)) {
            return zone.Contains(actor->GetPosition());
        }
    }
    OzeScriptMgr::Get()->ReportMissing(arguments.GetInt(1));
    OzeScriptMgr::Get()->StopBlock();
    return false;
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
    {11, [](Arguments) -> ScriptValue { return OzeRulesMgr::Get()->CountMarkedMembers(); }},
    {12, [](Arguments) -> ScriptValue { return OzeRulesMgr::Get()->CountCompaniesWithMarked(); }},
    {14, CountLivingPlayers},
    {16, IsActorInZone},
    {17, IsActorAlive},
    {18, [](Arguments a) -> ScriptValue { return OzeRulesMgr::Get()->GetObjectiveState(a.GetInt(0)); }},
};
static_assert(std::ranges::equal(kAnswer, kScriptQueries, {}, &Query::number, &ScriptWord::number));

} // namespace

ScriptValue AnswerScriptQuery(std::uint16_t number, ScriptArguments arguments)
{
    return std::ranges::find(kAnswer, number, &Query::number)->answer(arguments);
}
