#pragma once

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimController.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <optional>

// These resolve the ids in a script. Ids that don't exist are reported, and otherwise ignored.

// Finds an entry in the mission's lists; null if none has the id.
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
std::optional<UnitPlace> FindUnitByName(ScriptUnit kind, const BFString& name);  // the first match
std::optional<UnitPlace> FindScriptUnit(ScriptUnit kind, std::int32_t scriptID); // -1: the player's

template <class... Values> void TellAll(std::uint16_t message, const Values&... values) // every player
{
    SendMessageToTeamMask1(kPlayersTeam, message, values...);
}

// These send the object id of an actor or object, followed by the values.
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
