#include "code/shell/ObjectivesPanel.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/ClockText.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"

namespace {

enum Child : std::uint32_t { kKind, kLevel, kTime, kLine, kResult };

BFString GetText(std::uint32_t entry)
{
    return BFStrMgr::Get()->GetString(TextId(103, entry));
}

BFString GetKind()
{
    constexpr std::uint32_t kFirstKind = 91, kAlone = 93, kReversedHunt = 251;
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    if (OzeRulesMgr::Get()->mChoice.mIsAlone) {
        return GetText(kAlone);
    }
    return GetText(mission.IsReversedTerroristHunt()
                       ? kReversedHunt
                       : kFirstKind + std::uint32_t(mission.mSinglePlayerMissionType));
}

} // namespace

void ObjectivesPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kResult) {
        in.setstate(std::ios::failbit);
    }
}

void ObjectivesPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = dynamic_cast<BFTable*>(FindChildByName("Objectives"));
}

void ObjectivesPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on && mList) {
        Fill();
    }
}

void ObjectivesPanel::Leave()
{
    if (LeaveOnce() && mList) {
        mList->ClearRows();
    }
}

void ObjectivesPanel::Fill()
{
    constexpr std::uint32_t kKindName = 190, kLevelName = 147, kFirstLevel = 76, kTimeName = 275,
                            kFailed = 86, kDoneState = 390, kFailedState = 391;
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const OzeScriptMgr::Outcome outcome = OzeScriptMgr::Get()->GetMissionOutcome();
    if (!state.IsMultiplayer()) {
        GetChild(kKind)->SetText(GetText(kKindName) + ": " + GetKind());
        GetChild(kLevel)->SetText(GetText(kLevelName) + ": " + GetText(kFirstLevel + rules.mDifficultyLevel));
        GetChild(kTime)->SetText(GetText(kTimeName) + " : " + GetClockText(int(rules.GetMissionTime())));
        const bool isWon = outcome == OzeScriptMgr::kComplete;
        GetChild(kResult)->SetText(GetText(kFailed + isWon));
    }
    // A replay may stop before the mission is decided.
    const bool isDecided = state.IsGameType9() && outcome != OzeScriptMgr::kUndecided;
    for (const Child ending : {kLine, kResult}) {
        GetChild(ending)->SetVisible(isDecided);
    }
    mList->ClearRows();
    for (int i = 0; i < rules.GetObjectiveCount(); ++i) {
        const int objective = rules.GetObjectiveState(rules.GetObjectiveKey(i));
        std::vector<BFString>& cells = mList->AddRow(std::uint32_t(i)).cells;
        cells = {rules.GetObjectiveText(i)};
        if (objective != OzeRulesMgr::kOpen) { // an open objective's text fills the row
            cells.push_back(GetText(objective == OzeRulesMgr::kCompleted ? kDoneState : kFailedState));
        }
    }
    mList->SetEnabled(true);
    mList->Refill(false);
}
