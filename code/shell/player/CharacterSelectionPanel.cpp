#include "code/shell/player/CharacterSelectionPanel.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/MatchChoices.h"
#include "code/shell/player/CharacterFiles.h"
#include "code/shell/player/CharacterView.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/shell/player/PlayerFiles.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <algorithm>

namespace {

constexpr std::uint32_t kModeList = 1, kCharacterList = 2;
constexpr std::uint32_t kStock = 0, kCustom = 1; // modes
constexpr std::uint32_t kStockCount = 10;

bool IsCorvale()
{
    return OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(GetOwnSlot()) == OzeGameInfo::kCorvale;
}

MatchChoices::Character& GetLastChoice()
{
    return ShellRoot::Get()->GetMatchChoices().characters[IsCorvale()];
}

std::vector<BFString> GetCustomCharacters() // empty in games with one team
{
    return OzeStateMgr::Get()->GetGameInfo().HasOneTeam() ? std::vector<BFString>()
                                                          : GetCharacterNames(IsCorvale());
}

} // namespace

const BFHandlerRow<CharacterSelectionPanel> CharacterSelectionPanel::kRows[] = {
    {kMsgAssignTeam, &CharacterSelectionPanel::HandleTeam, -10}}; // after the table has changed

void CharacterSelectionPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (!dynamic_cast<BFDropDown*>(GetChild(kModeList)) ||
        !dynamic_cast<BFTable*>(GetChild(kCharacterList))) {
        in.setstate(std::ios::failbit);
    }
}

void CharacterSelectionPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mModes = static_cast<BFDropDown*>(GetChild(kModeList));
    mList = static_cast<BFTable*>(GetChild(kCharacterList));
}

void CharacterSelectionPanel::Unsubscribe()
{
    UnregisterHandlers(*this, kRows);
    ShellPanel::Unsubscribe();
}

void CharacterSelectionPanel::Enter()
{
    if (OzeStateMgr::Get()->IsMultiplayer() && !EnterOnce()) {
        RegisterHandlers(*this, kRows);
        TakeLastCharacter();
    }
}

void CharacterSelectionPanel::Leave()
{
    if (LeaveOnce()) {
        UnregisterHandlers(*this, kRows);
        mList->ClearRows();
    }
}

void CharacterSelectionPanel::FillModeList()
{
    constexpr std::uint32_t kFirstText = TextId(104, 139); // two for each mode, by team
    const OzePlayerLook& look = GetOwnDetails().mLook;
    for (const std::uint32_t mode : {kStock, kCustom}) {
        mModes->SetItemById(mode, kFirstText + 2 * mode + !IsCorvale(), mode);
    }
    mModes->EnableByKey(kCustom, !GetCustomCharacters().empty());
    mModes->SelectByKey(look.mIsCustom ? kCustom : kStock);
}

void CharacterSelectionPanel::FillCharacterList()
{
    const OzePlayerLook& look = GetOwnDetails().mLook;
    mList->ClearRows();
    if (mModes->GetSelectedKey() == kCustom) {
        std::uint32_t key = 0;
        for (const BFString& name : GetCharacterNames(IsCorvale())) {
            mList->AddRow(key++).cells = {name};
        }
    } else {
        const std::uint32_t firstText = IsCorvale() ? TextId(107, 0) : TextId(108, 0);
        for (std::uint32_t i = 0; i < kStockCount; ++i) {
            mList->AddRow(i).cells = {BFStrMgr::Get()->GetString(firstText + i)};
        }
    }
    mList->SetEnabled(true);
    mList->SelectKey(mList->FindRow(look.mSelection) ? look.mSelection : 0); // the other list may be longer
    mList->Refill(false);
}

bool CharacterSelectionPanel::TakeCustomCharacter(std::uint32_t index, OzePlayerLook& look) const
{
    const BFTable::Row* const row = mList->FindRow(index);
    CustomCharacter character;
    if (!row || !LoadCharacterFile(row->cells[0], character)) {
        BFErrorRecord("CharacterSelectionPanel::SelectCharacter")
            << "Could not open file " << (row ? PlayerFiles::Characters().GetPath(row->cells[0]) : BFString())
            << '\n';
        return false;
    }
    look = GetLook(character);
    look.mModelSet = IsCorvale() ? "r_custom" : "e_custom";
    return true;
}

void CharacterSelectionPanel::SelectCharacter(std::uint32_t index)
{
    OzePlayerLook& look = GetOwnDetails().mLook;
    if (mModes->GetSelectedKey() == kStock) {
        look.Reset();
        look.mModelSet = OzePlayerLook::GetStockModel(IsCorvale(), index);
    } else if (!TakeCustomCharacter(index, look)) {
        return;
    }
    look.mSelection = std::uint8_t(index);
    ShellPanel* const view = GetOwner() ? GetOwner()->FindPanel(ShellRoot::kCharacterView) : nullptr;
    if (auto* const soldier = dynamic_cast<CharacterView*>(view); soldier && soldier->IsVisible()) {
        soldier->ShowLocalPlayer();
    }
    SubmitOwnDetails();
}

void CharacterSelectionPanel::TakeLastCharacter()
{
    // Custom characters may have been added or deleted since the last choice.
    const MatchChoices::Character& last = GetLastChoice();
    const std::vector<BFString> custom = GetCustomCharacters();
    const auto found = std::ranges::find(custom, last.custom);
    OzePlayerLook& look = GetOwnDetails().mLook;
    look.mIsCustom = found != custom.end();
    look.mSelection = look.mIsCustom ? std::uint8_t(found - custom.begin()) : last.stock;
    FillModeList();
    FillCharacterList();
    SelectCharacter(look.mSelection);
}

void CharacterSelectionPanel::HandleTeam(const BFGameMessage& message)
{
    if (IsAboutOwnPlayer(message)) {
        TakeLastCharacter();
    }
}

bool CharacterSelectionPanel::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgUiSelectionChanged) {
        FillCharacterList();
    } else if (const BFComponent* const clicked = GetClicked(message);
               !clicked || clicked->GetParent() != mList) {
        return ShellPanel::HandleMessage(message);
    }
    if (const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem())) {
        MatchChoices::Character& last = GetLastChoice();
        const bool isCustom = mModes->GetSelectedKey() == kCustom;
        last = {isCustom ? row->cells[0] : BFString(), isCustom ? last.stock : std::uint8_t(row->key)};
        SelectCharacter(row->key);
    }
    return true;
}
