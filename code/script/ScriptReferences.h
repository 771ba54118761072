#pragma once

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimController.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <optional>

// Whom and what the numbers in a script mean. What is not there is reported, and then nothing happens.

// An entry of the mission's lists; null when none has the number.
template <class Entry> Entry* FindScriptEntry(std::int32_t scriptID)
{
    for (Entry& entry : OzeDataMgr::Get()->GetActiveMission().mLists.Objects<Entry>()) {
        if (entry.mScriptId == scriptID) {
            return &entry;
        }
    }
    OzeScriptMgr::Get()->ReportMissing(scriptID);
    return nullptr;
}

enum class ScriptUnit { kCompany, kPlatoon, kTeam };
std::optional<UnitPlace> FindUnitByName(ScriptUnit kind, const BFString& name);  // the first one
std::optional<UnitPlace> FindScriptUnit(ScriptUnit kind, std::int32_t scriptID); // -1: the player's

template <class... Values> void TellAll(std::uint16_t message, const Values&... values) // machines
{
    SendMessageToTeamMask1(kPlayersTeam, message, values...);
}

// The same about an actor or a thing: its object id, then the values.
template <class... Values>
void TellAboutActor(std::uint16_t message, std::int32_t scriptID, const Values&... values)
{
    if (const OzeSimController* const actor = OzeScriptMgr::Get()->FindActor(scriptID)) {
        TellAll(message, actor->GetObjectID(), values...);
    }
}
template <class... Values>
void TellAboutObject(std::uint16_t message, std::int32_t scriptID, const Values&... values)
{
    if (const OzeSimController* const object = OzeScriptMgr::Get()->FindObject(scriptID)) {
        TellAll(message, object->GetObjectID(), values...);
    }
}
