#include "code/data/MissionFile.h"
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

void OzeRulesMgr::RegisterObjectives()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgMissionReady, &R::HandleMissionReady}, {kMsgAddObjective, &R::HandleObjective},
        {kMsgRemoveObjective, &R::HandleObjective}, {kMsgCompleteObjective, &R::HandleObjective},
        {kMsgFailObjective, &R::HandleObjective},
    };
    RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::HandleMissionReady(const BFGameMessage&)
{
    mObjectives.clear();
    for (const MissionObjective& objective : OzeDataMgr::Get()->GetActiveMission().mObjectives.mObjectives) {
        if (objective.mAddPregame) {
            mObjectives.push_back({objective.mScriptId, kOpen});
        }
    }
}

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
        objective->state = message.GetID() == kMsgCompleteObjective ? kCompleted : kFailed;
    }
}

int OzeRulesMgr::GetObjectiveState(std::int32_t key) const
{
    const auto objective = std::ranges::find(mObjectives, key, &Objective::key);
    return objective == mObjectives.end() ? -1 : int(objective->state);
}

BFString OzeRulesMgr::GetObjectiveText(int index) const
{
    const MissionObjective* const objective =
        std::size_t(index) < mObjectives.size()
            ? OzeDataMgr::Get()->GetActiveMission().mObjectives.Find(mObjectives[std::size_t(index)].key)
            : nullptr;
    if (!objective) {
        return {};
    }
    return objective->mStringId < 0 ? objective->mText
                                    : BFStrMgr::Get()->GetString(std::uint32_t(objective->mStringId));
}
