/*
 * Tracks which objectives of the mission are open, completed or failed, and answers questions
 * about the insertion zone, the use of objects and team colours. The list of objectives holds only
 * a key and a state for each; the texts are looked up in the active mission by that key. It is
 * filled afresh when a mission is ready and then changed by messages, which TellObjectives can
 * repeat for a single machine.
 */
#include "code/ai/OzeAIMgr.h"
#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/simulation/OzeSimController.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

void OzeRulesMgr::RegisterObjectives()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgMissionReady, &R::HandleMissionReady}, {kMsgAddObjective, &R::HandleObjective},
        {kMsgRemoveObjective, &R::HandleObjective}, {kMsgCompleteObjective, &R::HandleObjective},
        {kMsgFailObjective, &R::HandleObjective},   {kMsgSetInsertionZone, &R::HandleSetActiveInsertionZone},
    };
    RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::HandleMissionReady(const BFGameMessage&)
{
    mObjectives.clear();
    for (const MissionObjective& objective : OzeDataMgr::Get()->GetActiveMission().mObjectives.mObjectives) {
        // The others come later, if at all, with a kMsgAddObjective.
        if (objective.mAddPregame) {
            mObjectives.push_back({objective.mScriptId, kOpen});
        }
    }
}

// Serves four messages. Adding appends an open objective, while the other three need one with this
// key and are ignored if there is none.
void OzeRulesMgr::HandleObjective(const BFGameMessage& message)
{
    std::int32_t key = 0;
    if (!message.Read(key)) {
        return;
    }
    if (message.GetID() == kMsgAddObjective) {
        mObjectives.push_back({key, kOpen});
        return;
    }
    const auto objective = std::ranges::find(mObjectives, key, &Objective::key);
    if (objective == mObjectives.end()) {
        return;
    }
    if (message.GetID() == kMsgRemoveObjective) {
        mObjectives.erase(objective);
    } else {
        // Adding and removing are dealt with above, so a message that isn't a completion is a
        // failure here. The earlier state doesn't matter: a completed objective can still fail.
        objective->state = message.GetID() == kMsgCompleteObjective ? kCompleted : kFailed;
    }
}

// Adding comes first, as the receiver ignores the result of an objective it doesn't know, and as a
// newly added one is open. A completed objective with key 7 is thus sent as add 7, then complete
// 7.
void OzeRulesMgr::TellObjectives(std::uint8_t machine) const
{
    for (const Objective& objective : mObjectives) {
        PostToMachine(machine, kMsgAddObjective, objective.key);
        if (objective.state != kOpen) {
            PostToMachine(machine, objective.state == kCompleted ? kMsgCompleteObjective : kMsgFailObjective,
                          objective.key);
        }
    }
}

int OzeRulesMgr::GetObjectiveState(std::int32_t key) const
{
    const auto objective = std::ranges::find(mObjectives, key, &Objective::key);
    return objective == mObjectives.end() ? -1 : int(objective->state);
}

// The index counts the current list, so it shifts when an earlier objective is removed. A negative
// index becomes a huge one in the cast and gives an empty text, as does a key unknown to the
// mission.
BFString OzeRulesMgr::GetObjectiveText(int index) const
{
    const MissionObjective* const objective =
        std::size_t(index) < mObjectives.size()
            ? OzeDataMgr::Get()->GetActiveMission().mObjectives.Find(mObjectives[std::size_t(index)].key)
            : nullptr;
    if (!objective) {
        return {};
    }
    // A negative string id means that the mission brings its own text.
    return objective->mStringId < 0 ? objective->mText
                                    : BFStrMgr::Get()->GetString(std::uint32_t(objective->mStringId));
}

void OzeRulesMgr::HandleSetActiveInsertionZone(const BFGameMessage& message)
{
    std::int32_t id = 0;
    if (!message.Read(id)) {
        return;
    }
    SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    SetupFileZoneEntry* found = nullptr;
    for (SetupFileZoneEntry& zone : lists.Objects<SetupFileZoneEntry>()) {
        // Keeps the first zone with this id, even if a later one has it too.
        found = !found && zone.mScriptId == id ? &zone : found;
    }
    lists.SetAssignedInsertionZone(found);
    if (!found) {
        BFErrorRecord("OzeRulesMgr::HandleSetActiveInsertionZone")
            << "Failed to get SetupFileZoneEntry with ScriptID: " << id << '\n';
    }
}

// In multiplayer only the active objective of a Rivalry game can forbid the use of an object. In
// single player only the local squad can, and only if the caller asks for it and the actor has a
// player slot.
bool OzeRulesMgr::CheckObjectivesForActor(std::uint8_t slot, const OzeSimController& object,
                                          bool respectsSquad) const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsMultiplayer()) {
        return !respectsSquad || slot == kNoPlayerSlot || !OzeAIMgr::Get() ||
               !OzeAIMgr::Get()->HasLocalSquadMember(object.GetObjectKind());
    }
    const bool isRivalry = state.GetGameInfo().mGameType == OzeGameInfo::kRivalry;
    const RivalryObjective* const objective = isRivalry ? FindActiveObjective(object.GetObjectID()) : nullptr;
    return !objective || objective->MayManipulate(slot, object.GetObjectID());
}

// Slots that belong to neither side get the default.
std::uint16_t OzeRulesMgr::GetTeamColour(std::uint8_t slot) const
{
    constexpr std::uint16_t kDefault = 0x2000, kFirstSide = 0x2013, kSecondSide = 0x2011;
    const int team = OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(slot);
    return team == OzeGameInfo::kCorvale       ? kFirstSide
           : team == OzeGameInfo::kMercenaries ? kSecondSide
                                               : kDefault;
}
