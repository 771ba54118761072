#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptTable.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

using Arguments = ScriptArguments;

struct Response {
    std::uint16_t number;
    void (*run)(Arguments);
};

OzeScriptMgr& Manager()
{
    return *OzeScriptMgr::Get();
}

void Require(Arguments arguments)
{
    if (!arguments.GetBool(0)) {
        Manager().StopBlock();
    }
}

template <std::uint16_t kMessage> void ChangeObjective(Arguments arguments)
{
    const std::int32_t key = arguments.GetInt(0);
    if (OzeDataMgr::Get()->GetActiveMission().mObjectives.Find(key)) {
        SendMessageToTeamMask1(kPlayersTeam, kMessage, key);
    } else {
        Manager().ReportMissing(key);
    }
}

void SetHostageState(Arguments arguments)
{
    if (auto* const human = dynamic_cast<SimHuman*>(Manager().FindActor(arguments.GetInt(0)))) {
        human->SetHostageState(std::uint32_t(arguments.GetInt(1)));
    }
}

constexpr Response kRun[] = {
    {1, Require},
    {2, [](Arguments a) { Manager().EnableGroup(a.GetInt(0), a.GetBool(1)); }},
    {3, [](Arguments a) { Manager().StartTimer(a.GetInt(0), a.GetFloat(1)); }},
    {4, [](Arguments a) { Manager().StopTimer(a.GetInt(0)); }},
    {5, [](Arguments) { Manager().DeclareOutcome(OzeScriptMgr::kComplete); }},
    {6, [](Arguments) { Manager().DeclareOutcome(OzeScriptMgr::kFailed); }},
    {8, [](Arguments a) { OzeRulesMgr::Get()->SetGameTimer(a.GetInt(0)); }},
    {9, ChangeObjective<kMsgAddObjective>},
    {10, ChangeObjective<kMsgRemoveObjective>},
    {11, ChangeObjective<kMsgCompleteObjective>},
    {12, ChangeObjective<kMsgFailObjective>},
    {31, SetHostageState},
};
static_assert(std::ranges::equal(kRun, kScriptResponses, {}, &Response::number, &ScriptWord::number));

} // namespace

void RunScriptResponse(std::uint16_t number, ScriptArguments arguments)
{
    std::ranges::find(kRun, number, &Response::number)->run(arguments);
}
