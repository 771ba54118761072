#include "code/shell/multiplayer/HostSettingsPage.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/MapRotationPage.h"
#include "code/shell/multiplayer/MatchChoices.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/options/OptionsTab.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFNumberBox.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t {
    kName = 1,
    kType = 3,
    kRounds = 5,
    kMinutes = 7,
    kPlayers = 9,
    kGoals = 11,
    kScore = 13,
    kNormalHunts = 15,
    kReversedHunts,
    kDifficulty = 18,
    kUnusedCoOp,
    kAutoTeams,
    kRespawns,
    kClasses,
    kReticule,
    kEnemyFlag,
    kSwapSides,
    kAutoAssist,
    kRanked,
    kPasswordTitle = 29,
    kPassword
};
constexpr std::uint32_t kRotationPage = 3; // child of the panel

constexpr std::uint8_t kTeamTypes = 0b000111, kAllTypes = 0b111111; // one bit for each type

bool IsIn(std::uint8_t types, std::int32_t type)
{
    return (types >> type & 1) != 0;
}

BFString GetText(BFComponent& field)
{
    BFString text = dynamic_cast<BFTextComponent&>(field).GetText();
    text.TrimSpaces();
    return text;
}

} // namespace

// A rule that is on or off.
struct HostSettingsPage::Box {
    std::uint32_t child;
    std::uint8_t OzeGameInfo::* rule;
    std::uint8_t isOn, isFree; // one bit for each game type
    bool isOnWhenRanked;
};

const HostSettingsPage::Box HostSettingsPage::kBoxes[] = {
    {kAutoTeams, &OzeGameInfo::mAutoTeams, kTeamTypes, kTeamTypes, true},
    {kRespawns, &OzeGameInfo::mAllowRespawns, kAllTypes, 0b111001, true},
    {kClasses, &OzeGameInfo::mAllowClasses, 0b001111, 0b001111, true},
    {kReticule, &OzeGameInfo::mAllowReticule, kAllTypes, kAllTypes, true},
    {kEnemyFlag, &OzeGameInfo::mShowEnemyFlagMarker, kAllTypes, 0b000100, false},
    {kSwapSides, &OzeGameInfo::mAreSidesSwapped, 0, 0b000100, false},
    {kAutoAssist, &OzeGameInfo::mAutoAssist, 0, kAllTypes, false}};

void HostSettingsPage::Read(std::istream& in)
{
    ShellPage::Read(in);
    const bool hasNumbers = GetChildCount() > kPassword && dynamic_cast<BFNumberBox*>(GetChild(kMinutes)) &&
                            dynamic_cast<BFNumberBox*>(GetChild(kPlayers)) &&
                            dynamic_cast<BFNumberBox*>(GetChild(kGoals));
    if (!hasNumbers || !dynamic_cast<BFDropDown*>(GetChild(kType)) ||
        !dynamic_cast<BFDropDown*>(GetChild(kRounds))) {
        in.setstate(std::ios::failbit);
    }
}

void HostSettingsPage::Enter()
{
    constexpr std::uint32_t kManyRounds = 10, kManyText = TextId(104, 102);
    mIsRanked = false;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.GetGameInfo().Reset();
    GetChild(kName)->SetText(state.GetOptions()->mMultiplayer.mGameName);
    GetChild(kPassword)->SetText({});
    auto& types = static_cast<BFDropDown&>(*GetChild(kType));
    for (std::uint32_t type = 0; type <= kTerroristHunt; ++type) {
        types.SetItem(type, GetGameTypeName(std::int32_t(type)), type);
    }
    const MatchChoices& choices = ShellRoot::Get()->GetMatchChoices();
    const OzeGameInfo last = choices.game.value_or(OzeGameInfo());
    types.SelectByKey(std::uint32_t(last.mGameType));
    auto& rounds = static_cast<BFDropDown&>(*GetChild(kRounds));
    std::size_t item = 0;
    for (const std::uint32_t count : {1, 3, 5, 7, 9}) {
        rounds.SetItem(item++, std::to_string(count), count);
    }
    rounds.SetItemById(item, kManyText, kManyRounds);
    rounds.SelectByKey(last.GetNumberOfRounds());
    SetTicked(*GetChild(kDifficulty), true); // normal difficulty
    SetTicked(*GetChild(kNormalHunts), choices.hadNormalHunts);
    SetTicked(*GetChild(kReversedHunts), !choices.hadNormalHunts);
    OnGameTypeChanged();
    if (choices.game) {
        Show(last);
    }
    Apply();
    for (const Child child : {kPasswordTitle, kPassword, kRanked}) {
        GetChild(child)->SetVisible(!IsLanGame());
    }
}

void HostSettingsPage::Show(const OzeGameInfo& game)
{
    GetChild(kPlayers)->SetUserValue(game.mMaxPlayers);
    if (auto* const maps = dynamic_cast<MapRotationPage*>(mParent->GetChild(kRotationPage))) {
        maps->TakeRotation(game);
    }
    if (game.mIsRanked) { // the player didn't choose the rules of ranked games
        return;
    }
    GetChild(kMinutes)->SetUserValue(std::uint32_t(game.mTimeLimit / 60));
    GetChild(kGoals)->SetUserValue(std::uint32_t(game.mNumberOfActiveObjectives));
    GetChild(kScore)->SetText(std::to_string(game.mScoreLimit));
    SetTicked(*GetChild(kDifficulty), game.mCoOpSetting == 1);
    for (const Box& box : kBoxes) {
        SetTicked(*GetChild(box.child), game.*box.rule != 0);
    }
}

std::int32_t HostSettingsPage::GetGameType()
{
    return std::int32_t(static_cast<BFDropDown*>(GetChild(kType))->GetSelectedKey());
}

void HostSettingsPage::SetNumber(std::uint32_t child, int lowest, int highest, int step, int value)
{
    auto& box = static_cast<BFNumberBox&>(*GetChild(child));
    box.SetLimits(lowest, highest, step);
    box.SetUserValue(std::uint32_t(value));
}

void HostSettingsPage::OnGameTypeChanged()
{
    const std::int32_t type = GetGameType();
    const bool isOneTeam = OzeGameInfo::IsOneTeamType(type);
    mIsRanked = false;
    GetChild(kRanked)->SetEnabled(IsIn(kTeamTypes, type));
    SetTicked(*GetChild(kRanked), false);
    GetChild(kDifficulty)->SetEnabled(isOneTeam);
    for (const Child child : {kNormalHunts, kReversedHunts}) {
        GetChild(child)->SetEnabled(type == kTerroristHunt);
    }
    GetChild(kRounds)->SetEnabled(!isOneTeam);
    if (isOneTeam) {
        SetNumber(kPlayers, 2, 4, 2, 4);
    } else if (type == kFreeForAll) {
        SetNumber(kPlayers, 1, 16, 1, 8);
    } else {
        SetNumber(kPlayers, 4, 16, 4, 8);
    }
    SetRules(type);
    if (auto* const maps = dynamic_cast<MapRotationPage*>(mParent->GetChild(kRotationPage))) {
        maps->FillAvailable(type, HasNormalHunts());
    }
}

void HostSettingsPage::SetRules(std::int32_t type)
{
    constexpr int kUsualMinutes = 10, kRankedGoals = 2;
    const bool isTimed = !OzeGameInfo::IsOneTeamType(type);
    SetNumber(kMinutes, isTimed ? 5 : 0, isTimed ? 60 : 0, 5, isTimed ? kUsualMinutes : 0);
    GetChild(kMinutes)->SetEnabled(!mIsRanked);
    for (const Box& box : kBoxes) {
        BFComponent& child = *GetChild(box.child);
        child.SetEnabled(!mIsRanked && IsIn(box.isFree, type));
        SetTicked(child, mIsRanked ? box.isOnWhenRanked : IsIn(box.isOn, type));
    }
    GetChild(kGoals)->SetEnabled(!mIsRanked && type == kRivalry);
    GetChild(kGoals)->SetUserValue(kRankedGoals);
    GetChild(kScore)->SetText("0");
    GetChild(kScore)->SetEnabled(!mIsRanked);
}

void HostSettingsPage::OnRankedClicked()
{
    constexpr std::uint32_t kNoMods = TextId(104, 138);
    BFComponent& box = *GetChild(kRanked);
    if (IsTicked(box) && BFModsMgr::Get().GetActiveModCount() > 0) {
        SetTicked(box, false);
        ShellRoot::Get()->ShowMessageBox(BFStrMgr::Get()->GetString(kNoMods), mParent->GetId());
    }
    mIsRanked = IsTicked(box);
    SetRules(GetGameType());
}

void HostSettingsPage::OnRoundsChanged()
{
    OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const auto rounds = std::uint8_t(static_cast<BFDropDown*>(GetChild(kRounds))->GetSelectedKey());
    if (rounds != game.GetNumberOfRounds()) {
        game.SetNumberOfRounds(rounds);
        if (auto* const maps = dynamic_cast<MapRotationPage*>(mParent->GetChild(kRotationPage))) {
            maps->ClearRotation();
        }
    }
}

bool HostSettingsPage::HasNormalHunts()
{
    return IsTicked(*GetChild(kNormalHunts));
}

BFString HostSettingsPage::GetPassword()
{
    return IsLanGame() ? BFString() : GetText(*GetChild(kPassword));
}

void HostSettingsPage::Apply()
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    OzeGameInfo& game = state.GetGameInfo();
    game.mGameType = GetGameType();
    game.mMaxPlayers = std::uint8_t(GetChild(kPlayers)->GetUserValue());
    for (const Box& box : kBoxes) {
        game.*box.rule = IsTicked(*GetChild(box.child));
    }
    game.SetNumberOfRounds(std::uint8_t(static_cast<BFDropDown*>(GetChild(kRounds))->GetSelectedKey()));
    game.mTimeLimit = float(GetChild(kMinutes)->GetUserValue() * 60);
    game.mCoOpSetting = game.HasOneTeam() && !IsTicked(*GetChild(kDifficulty)) ? 2 : 1;
    game.mNumberOfActiveObjectives = std::int32_t(GetChild(kGoals)->GetUserValue());
    game.mScoreLimit = std::atoi(GetText(*GetChild(kScore)).GetText());
    game.mIsRanked = !IsLanGame() && IsTicked(*GetChild(kRanked));
    OzeRulesMgr::Get()->mPlaysNormalHunts = HasNormalHunts();

    BFString& name = state.GetOptions()->mMultiplayer.mGameName;
    if (const BFString typed = GetText(*GetChild(kName)); !typed.IsEmpty()) {
        name = typed;
    } else if (name.IsEmpty()) {
        name = BFMultiplayerOptions().mGameName;
    }
    game.mGameName = name;
}

bool HostSettingsPage::HandleMessage(const BFGameMessage& message)
{
    std::uint16_t child = 0;
    if (message.GetID() == kMsgUiSelectionChanged && message.Get(0, child)) {
        child == kType ? OnGameTypeChanged() : OnRoundsChanged();
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    if (clicked == GetChild(kRanked)) {
        OnRankedClicked();
    } else if (clicked == GetChild(kNormalHunts) || clicked == GetChild(kReversedHunts)) {
        if (auto* const maps = dynamic_cast<MapRotationPage*>(mParent->GetChild(kRotationPage))) {
            maps->FillAvailable(GetGameType(), HasNormalHunts());
        }
    }
    return true;
}

void ApplyHostSettings(ShellPanel& panel)
{
    constexpr std::uint32_t kSettingsPage = 2;
    MatchChoices& choices = ShellRoot::Get()->GetMatchChoices();
    if (auto* const settings = dynamic_cast<HostSettingsPage*>(panel.GetChild(kSettingsPage))) {
        settings->Apply();
        choices.hadNormalHunts = settings->HasNormalHunts();
        OptionsTab::SaveOptions(); // they include the game's name
        const BFString password = settings->GetPassword();
        OzeLobbyClient* const lobby = OzeLobbyClient::Get(); // asks joining players for the password
        OzeStateMgr::Get()->GetGameInfo().mFlags[OzeGameInfo::kHasPassword] = lobby && !password.IsEmpty();
        if (lobby) {
            lobby->SetGamePassword(password);
        }
    }
    if (auto* const maps = dynamic_cast<MapRotationPage*>(panel.GetChild(kRotationPage))) {
        maps->ApplyRotation();
    }
    choices.game = OzeStateMgr::Get()->GetGameInfo();
}
