#include "code/shell/multiplayer/GameSettingsPanel.h"

#include "code/main/OzeGameInfo.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kFirstRow = 1, kLastRow = 21;
constexpr std::uint16_t kUsualColour = 0x202F, kBusyColour = 0x2011, kFreeColour = 0x2012;

BFString GetText(std::uint32_t text)
{
    return BFStrMgr::Get()->GetString(text);
}

// Collects the texts of the rows.
class Facts {
public:
    void Add(std::uint32_t name, const BFString& value) { mTexts.push_back(GetText(name) + ": " + value); }
    void Add(std::uint32_t name, int value) { Add(name, BFString(std::to_string(value))); }
    void AddFlag(std::uint32_t name, bool isOn) { Add(name, YesNoText(isOn)); }
    void AddText(const BFString& text) { mTexts.push_back(text); }
    const std::vector<BFString>& Get() const { return mTexts; }

private:
    std::vector<BFString> mTexts;
};

void AddRules(const OzeGameInfo& game, Facts& facts)
{
    constexpr int kMostRounds = 10; // stands for "10 or more"
    if (game.HasOneTeam()) {
        facts.Add(TextId(103, 11), OnOffText(game.mCoOpSetting));
    } else {
        facts.Add(TextId(103, 142), BFString(std::to_string(int(game.mTimeLimit) / 60) + "m"));
        facts.Add(TextId(104, 107), game.mScoreLimit);
        if (game.GetNumberOfRounds() < kMostRounds) {
            facts.Add(TextId(104, 106), game.mCurrentRound + 1);
        }
        facts.AddFlag(TextId(103, 140), game.mAllowRespawns);
        facts.AddFlag(TextId(103, 144), game.mAllowClasses);
        facts.AddFlag(TextId(103, 143), game.mAutoTeams);
    }
    if (game.mGameType == kRetrieval) {
        facts.AddFlag(TextId(103, 146), game.mShowEnemyFlagMarker);
        facts.AddFlag(TextId(104, 136), game.mAreSidesSwapped);
    } else if (game.mGameType == kRivalry) {
        facts.Add(TextId(104, 108), game.mNumberOfActiveObjectives);
    }
    facts.AddFlag(TextId(103, 145), game.mAllowReticule);
    facts.AddFlag(TextId(104, 146), game.mAutoAssist);
}

} // namespace

void GameSettingsPanel::SetRow(std::uint32_t row, const BFString& text, std::uint16_t colour)
{
    if (auto* const label = dynamic_cast<BFLabel*>(GetChild(row))) {
        label->SetText(text);
        label->SetTextColour(BFColorTable::Get().GetColor(colour));
    }
}

void GameSettingsPanel::ShowTexts(const std::vector<BFString>& texts)
{
    for (std::uint32_t row = kFirstRow; row <= kLastRow; ++row) {
        const std::size_t text = row - kFirstRow;
        SetRow(row, text < texts.size() ? texts[text] : BFString(), kUsualColour);
    }
}

void GameSettingsPanel::Leave()
{
    if (LeaveOnce()) {
        ShowTexts({});
    }
}

void GameSettingsPanel::Show(const OzeGameInfo* game)
{
    if (!game) {
        ShowTexts({});
        return;
    }
    Facts facts;
    facts.AddText(game->mGameName);
    facts.Add(TextId(103, 363), GetText(TextId(104, game->mInGame ? 109 : 110)));
    facts.AddText({});
    facts.Add(TextId(103, 139), GetMapName(game->GetRoundMission()));
    facts.Add(TextId(103, 135), GetGameTypeName(game->mGameType));
    facts.AddFlag(TextId(103, 364), game->mFlags[OzeGameInfo::kTeamsLocked]);
    if (!IsLanGame()) {
        facts.AddFlag(TextId(103, 137), game->mIsRanked);
        facts.AddFlag(TextId(103, 171), game->mFlags[OzeGameInfo::kHasPassword]);
    }
    AddRules(*game, facts);
    facts.AddText({});
    const bool isModified = game->mFlags[OzeGameInfo::kDataModified];
    if (isModified) {
        facts.AddText(GetText(TextId(104, 143)));
    }
    ShowTexts(facts.Get());
    SetRow(kFirstRow + 1, facts.Get()[1], game->mInGame ? kBusyColour : kFreeColour);
    if (isModified) {
        SetRow(std::uint32_t(facts.Get().size()), facts.Get().back(), kBusyColour);
    }
}
