#include "code/shell/SquadStatisticsPanel.h"

#include "code/main/Company.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/PlayerStatistics.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/ui/BFTable.h"

void SquadStatisticsPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = dynamic_cast<BFTable*>(GetChild(0));
}

void SquadStatisticsPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on && mList) {
        Fill();
    }
}

void SquadStatisticsPanel::Leave()
{
    if (LeaveOnce() && mList) {
        mList->ClearRows();
    }
}

void SquadStatisticsPanel::Fill()
{
    mList->ClearRows();
    if (const FireTeam* const squad = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide)) {
        for (const FireTeamMember& member : squad->GetMembers()) {
            if (const SimHuman* const human = SimQueries::GetSimHumanFromID(member.objectID)) {
                AddRow(*human);
            }
        }
    }
    mList->SetEnabled(true);
    mList->Refill(false);
}

void SquadStatisticsPanel::AddRow(const SimHuman& human)
{
    const PlayerStatistics& statistics = human.GetStatistics();
    const auto count = [&statistics](PlayerStatistics::Counter counter) {
        return BFString(std::to_string(statistics.mCounters[counter]));
    };
    mList->AddRow(std::uint32_t(human.GetObjectID())).cells = {
        human.GetDisplayName(), count(PlayerStatistics::kFriendlyKills),
        std::to_string(statistics.GetHitPercentage()), count(PlayerStatistics::kKills),
        count(PlayerStatistics::kHits)};
}
