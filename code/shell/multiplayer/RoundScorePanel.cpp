#include "code/shell/multiplayer/RoundScorePanel.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/Scoreboard.h"
#include "code/shell/ClockText.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTextComponent.h"

namespace {

constexpr std::uint32_t kRoundNumber = 126, kRoundGoesTo = 127, kMatchGoesTo = 128, kCorvaleName = 149,
                        kMercenariesName = 150, kTimeLeft = 192;

BFString GetText(std::uint32_t entry)
{
    return BFStrMgr::Get()->GetString(TextId(103, entry));
}

} // namespace

void RoundScorePanel::SetChangedText(BFComponent* label, const BFString& text)
{
    auto* const shown = dynamic_cast<BFTextComponent*>(label); // setting the same text would lay it out again
    if (shown && shown->GetText() != text) {
        shown->SetText(text);
    }
}

void RoundScorePanel::SetScorePair(const char* corvale, const char* mercenaries, std::int32_t first,
                                   std::int32_t second)
{
    const auto set = [this](const char* name, std::int32_t score, std::int32_t other) {
        if (BFComponent* const label = FindChildByName(name)) {
            SetChangedText(label, std::to_string(score));
            label->SetState(score > other);
        }
    };
    set(corvale, first, second);
    set(mercenaries, second, first);
}

void RoundScorePanel::ShowResult(std::uint32_t firstLine)
{
    constexpr int kMostRounds = 10; // stands for "10 or more"
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const std::int32_t needed = game.GetNumberOfRounds() / 2 + 1;
    const bool hasCorvaleWon = game.mTeams[OzeGameInfo::kCorvale].roundsWon >= needed;
    const bool isMatchOver = hasCorvaleWon || game.mTeams[OzeGameInfo::kMercenaries].roundsWon >= needed;
    const bool isForCorvale =
        isMatchOver ? hasCorvaleWon : OzeRulesMgr::Get()->GetWinner() == OzeGameInfo::kCorvale;
    const std::string round = std::to_string(game.mCurrentRound + 1);
    SetChangedText(GetChild(firstLine),
                   game.GetNumberOfRounds() < kMostRounds
                       ? BFStrMgr::Get()->FormatWithText(TextId(103, kRoundNumber), round.c_str())
                       : BFString());
    const bool isForAll = game.mGameType == kFreeForAll;
    SetChangedText(GetChild(firstLine + 1), GetText(isMatchOver && !isForAll ? kMatchGoesTo : kRoundGoesTo));
    SetChangedText(GetChild(firstLine + 2),
                   isForAll ? BFString() : GetText(isForCorvale ? kCorvaleName : kMercenariesName));
    if (BFComponent* const name = FindChildByName("FFAWinner")) {
        name->SetVisible(isForAll);
        SetChangedText(name, OzeStateMgr::Get()->GetPlayer(GetFreeForAllWinner()).mDetails.mDisplayName);
    }
}

void RoundScorePanel::Refresh()
{
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const OzeGameInfo::Team &corvale = game.mTeams[OzeGameInfo::kCorvale],
                            &mercenaries = game.mTeams[OzeGameInfo::kMercenaries];
    SetScorePair("CorvaleScore", "MercenaryScore", corvale.score, mercenaries.score);
    SetScorePair("CorvaleRoundScore", "MercenaryRoundScore", corvale.roundsWon, mercenaries.roundsWon);
    const BFComponent* const first = FindChildByName("Line0");
    if (!first || first->GetId() + 2u >= GetChildCount()) {
        return;
    }
    if (OzeStateMgr::Get()->IsGameType9()) {
        ShowResult(first->GetId());
        return;
    }
    SetChangedText(GetChild(first->GetId()), " ");
    SetChangedText(GetChild(first->GetId() + 1u), GetText(kTimeLeft));
    SetChangedText(GetChild(first->GetId() + 2u),
                   GetClockText(int(std::max(game.mTimeLimit - game.mGameTime, 0.0f))));
    if (BFComponent* const name = FindChildByName("FFAWinner")) {
        name->SetVisible(false);
    }
}

void RoundScorePanel::Update()
{
    if (IsVisible()) {
        Refresh();
    }
    ShellPanel::Update();
}
