#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/ScriptFile.h"
#include "code/script/ScriptLog.h"
#include "code/script/ScriptTable.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFScreenFader.h"

#include <algorithm>

using M = OzeScriptMgr;

int M::InitHandlers()
{
    static constexpr BFHandlerRow<M> kRows[] = {{kMsgSkipMovie, &M::HandleSkip},
                                                {kMsgWindowActivation, &M::HandleActivation}};
    BFScreenFader::SetCoveredCallback([] { OzeScriptMgr::Get()->TriggerFadedToBlack(); });
    return RegisterHandlers(*this, kRows);
}

void M::HandleSkip(const BFGameMessage&)
{
    if (OzeSimulationMgr::Get()->IsFrozen()) {
        TriggerSkipCinematic();
    }
}

// Skips a cut-scene when the player switches to another window. The game then pauses, so the player misses
// nothing.
void M::HandleActivation(const BFGameMessage& message)
{
    bool isActive = true;
    if (message.Read(isActive) && !isActive && OzeSimulationMgr::Get()->IsFrozen() &&
        BFGameStateMgr::Get()->IsOfflineGame()) {
        TriggerSkipCinematic();
        RunPendingTriggers();
    }
}

void M::BindMissionIds()
{
    if (std::exchange(mIsBound, true) || !OzeSimulationMgr::Get()) {
        return;
    }
    const MissionObjectives& objectives = OzeDataMgr::Get()->GetActiveMission().mObjectives;
    for (const std::string_view kind : {"Actor", "Object", "MissionObject"}) {
        for (std::uint32_t i = 0; i < objectives.GetDependencyCount(kind); ++i) {
            const MissionDependency& named = *objectives.GetDependency(kind, i);
            if (const OzeSimController* const object =
                    OzeSimulationMgr::Get()->FindControllerByName(named.mTag)) {
                mBindings.push_back({kind == "Actor", std::int32_t(named.mScriptId), object->GetObjectID()});
            }
        }
    }
}

void M::FireTrigger(ScriptTrigger trigger, std::int32_t key)
{
    if (!mScript) {
        return;
    }
    const auto number = std::uint16_t(trigger);
    if (trigger != ScriptTrigger::kTick) { // ticks would flood the log
        WriteScriptLog("TRIGGER " + std::string(FindScriptWord(kScriptTriggers, number)->name) +
                       " has fired.");
    }
    for (std::size_t i = 0; i < mIsEnabled.size(); ++i) {
        const ScriptBlock& block = *mScript->mBlocks[i];
        if (block.trigger == number && mIsEnabled[i] && (block.key == -1 || block.key == key) &&
            std::ranges::find(mPending, i) == mPending.end()) {
            mPending.push_back(i);
        }
    }
}

std::int32_t M::FindScriptId(std::int32_t objectID, bool isActor) const
{
    const auto binding = std::ranges::find_if(mBindings, [&](const Binding& bound) {
        return bound.objectID == objectID && bound.isActor == isActor;
    });
    return binding == mBindings.end() ? -1 : binding->scriptID;
}

OzeSimController* M::FindActor(std::int32_t scriptID)
{
    constexpr std::int32_t kLocalPlayer = -1;
    return scriptID == kLocalPlayer
               ? BFGameObjectMgr::Find<OzeSimController>(BFGameStateMgr::Get()->GetLocalPlayerObjectID())
               : FindBound(scriptID, true);
}

OzeSimController* M::FindObject(std::int32_t scriptID)
{
    return FindBound(scriptID, false);
}

OzeSimController* M::FindBound(std::int32_t scriptID, bool isActor)
{
    const auto binding = std::ranges::find_if(mBindings, [scriptID, isActor](const Binding& bound) {
        return bound.scriptID == scriptID && bound.isActor == isActor;
    });
    auto* const object =
        binding == mBindings.end() ? nullptr : BFGameObjectMgr::Find<OzeSimController>(binding->objectID);
    if (!object) {
        ReportMissing(scriptID);
    }
    return object;
}

void M::TriggerTimerExpiredForGame()
{
    FireTrigger(ScriptTrigger::kTimerExpiredForGame);
}

void M::TriggerDoorOpened(std::int32_t door)
{
    FireTrigger(ScriptTrigger::kDoorOpened, FindScriptId(door, false));
}

void M::TriggerDoorClosed(std::int32_t door)
{
    FireTrigger(ScriptTrigger::kDoorClosed, FindScriptId(door, false));
}

void M::TriggerMapObjectDestroyed(std::int32_t object)
{
    FireTrigger(ScriptTrigger::kMapObjectDestroyed, FindScriptId(object, false));
}

void M::TriggerCameraPathComplete(const SetupFileEntry& path)
{
    FireTrigger(ScriptTrigger::kCameraPathComplete, path.mScriptId);
}

void M::TriggerEscortInitiated(std::int32_t human)
{
    FireEscortTrigger(ScriptTrigger::kEscortInitiated, human);
}

void M::TriggerEscortAborted(std::int32_t human)
{
    FireEscortTrigger(ScriptTrigger::kEscortAborted, human);
}

void M::FireEscortTrigger(ScriptTrigger trigger, std::int32_t human)
{
    const std::int32_t actor = FindScriptId(human, true);
    if (mScript && actor == -1) {
        mErrorText << "No actor has the object id " << human << '.';
        ReportScriptError();
        return;
    }
    FireTrigger(trigger, actor);
}

void M::TriggerSkipCinematic()
{
    FireTrigger(ScriptTrigger::kSkipCinematic);
}

void M::TriggerFadedToBlack()
{
    FireTrigger(ScriptTrigger::kFadedToBlack);
}
