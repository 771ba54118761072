#include "code/shell/multiplayer/PlayerRecordPanel.h"

#include "code/shell/ShellRoot.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kTitle, kFirstRow, kLastRow = 13, kBack };

BFString GetPlayTime(int seconds)
{
    return std::to_string(seconds / 3600) + "h " + std::to_string(seconds % 3600 / 60) + "m";
}

} // namespace

void PlayerRecordPanel::ShowRecord(const OzeLadderEntry& entry, int group)
{
    mEntry = entry;
    mGroup = group;
}

void PlayerRecordPanel::SetVisible(bool on)
{
    enum Group { kRivalry = 1, kRetrieval };
    constexpr std::uint32_t kTitleText = TextId(104, 90), kFirstGroup = TextId(104, 87);
    ShellPanel::SetVisible(on);
    if (!on) {
        return;
    }
    const auto text = [](std::uint32_t id) { return BFStrMgr::Get()->GetString(id); };
    GetChild(kTitle)->SetText(BFStrMgr::Get()->FormatString(
        kTitleText, {text(kFirstGroup + std::uint32_t(mGroup)).GetText(), mEntry.mAlias.GetText()}));

    std::uint32_t row = kFirstRow;
    const auto add = [&](std::uint32_t name, const BFString& value) {
        GetChild(row++)->SetText(text(name) + "\t" + value);
    };
    const auto addNumber = [&](std::uint32_t name, int value) { add(name, std::to_string(value)); };
    addNumber(TextId(103, 154), mEntry.mGlobalRank);
    addNumber(TextId(103, 155), mEntry.mScore);
    addNumber(TextId(103, 157), mEntry.mGamesPlayed);
    addNumber(TextId(103, 158), mEntry.mRoundsWon);
    addNumber(TextId(103, 159), mEntry.mRoundsLost);
    add(TextId(103, 160), GetPlayTime(mEntry.mPlayTime));
    addNumber(TextId(103, 161), mEntry.mKills);
    addNumber(TextId(103, 162), mEntry.mTeamKills);
    addNumber(TextId(103, 163), mEntry.mDeaths);
    addNumber(TextId(103, 165), mEntry.mAccuracy);
    if (mGroup == kRivalry) {
        addNumber(TextId(103, 166), mEntry.mBombObjectives);
        addNumber(TextId(103, 167), mEntry.mHostageObjectives);
        addNumber(TextId(103, 168), mEntry.mOtherObjectives);
    } else if (mGroup == kRetrieval) {
        addNumber(TextId(104, 82), mEntry.mFlagsCaptured);
    }
    while (row <= kLastRow) {
        GetChild(row++)->SetText({});
    }
}

bool PlayerRecordPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (clicked && clicked == GetChild(kBack) && GetOwner()) {
        GetOwner()->DeactivatePanelsExcept(ShellRoot::kCommunityPanel);
        GetOwner()->ShowPanel(ShellRoot::kCommunityPanel, false);
        return true;
    }
    return ShellPanel::HandleMessage(message);
}
