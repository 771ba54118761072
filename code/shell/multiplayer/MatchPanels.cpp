#include "code/shell/multiplayer/MatchPanels.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"

namespace {

using enum ShellRoot::Screen;

struct Row {
    MatchScreen screen;
    std::span<const std::uint16_t> team, everybody, coOp, hunt;
};

constexpr std::uint16_t kTeamReady[] = {kTeamReadyList}, kSoloReady[] = {kSoloReadyList},
                        kCoopReady[] = {kCoopReadyList};
constexpr std::uint16_t kTeamScores[] = {kTeamScoreTable, kTeamScorePanel};
constexpr std::uint16_t kSoloScores[] = {kSoloScoreTable, kSoloScorePanel};
constexpr std::uint16_t kCoopScores[] = {kCoopScoreTable};
constexpr std::uint16_t kCoopGoals[] = {kCoopObjectivesPanel, kCoopScoreTable};
constexpr std::uint16_t kTeamResults[] = {kTeamScoreTable, kTeamResultPanel, kFirstAward, kFirstAward + 1,
                                          kLastAward};
constexpr std::uint16_t kSoloResults[] = {kSoloScoreTable, kSoloResultPanel, kFirstAward, kFirstAward + 1,
                                          kLastAward};

constexpr Row kRows[] = {
    {MatchScreen::kReadyRoom, kTeamReady, kSoloReady, kCoopReady, kCoopReady},
    {MatchScreen::kInGame, kTeamScores, kSoloScores, kCoopScores, kCoopScores},
    {MatchScreen::kSpectator, kTeamScores, kSoloScores, kCoopGoals, kCoopScores},
    {MatchScreen::kRoundEnd, kTeamResults, kSoloResults, kCoopScores, kCoopScores},
};

} // namespace

std::span<const std::uint16_t> GetMatchPanels(MatchScreen screen, std::int32_t gameType)
{
    const Row& row = *std::ranges::find(kRows, screen, &Row::screen);
    switch (gameType) {
    case kTeamAdversarial:
    case kRivalry:
    case kRetrieval:
        return row.team;
    case kFreeForAll:
        return row.everybody;
    case kCoOpMission:
        return row.coOp;
    case kTerroristHunt:
        return row.hunt;
    default:
        return {};
    }
}

bool IsMatchPanel(MatchScreen screen, std::uint16_t panel)
{
    const std::span<const std::uint16_t> panels =
        GetMatchPanels(screen, OzeStateMgr::Get()->GetGameInfo().mGameType);
    return std::ranges::find(panels, panel) != panels.end();
}
