#include "code/shell/SaveGamePanel.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/SavePreviewPanel.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellMenu.h"
#include "code/shell/ShellRoot.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "platform/os/Files.h"

namespace {

enum Child : std::uint32_t { kList, kTitleName, kTitle, kFileName, kFile, kConfirm, kDelete };
constexpr int kDateColumn = 2;

constexpr std::uint32_t kNewGame = 0xFFFFFFFF; // key of the row for a new save

BFString GetMissionText(const OzeSaveGameHeader& game)
{
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(game.mMission);
    if (mission) {
        return mission->mName;
    }
    return game.mMissionNumber != 0 ? BFString::FormatZeroPadded(game.mMissionNumber, 2)
                                    : game.mMission.GetBaseName(); // the mission's mod is inactive
}

BFString GetDateText(const OzeSaveGameHeader& game)
{
    constexpr std::uint32_t kDate = TextId(103, 3);
    const BFString month = BFString::FormatZeroPadded(game.mMonth, 2),
                   day = BFString::FormatZeroPadded(game.mDay, 2);
    return BFStrMgr::Get()->FormatString(
        kDate, {month.GetText(), day.GetText(), std::to_string(game.mYear).c_str()});
}

BFString GetTimeText(const OzeSaveGameHeader& game)
{
    return BFString::FormatZeroPadded(game.mHour, 2) + ":" + BFString::FormatZeroPadded(game.mMinute, 2);
}

const BFString& GetText(BFComponent* field)
{
    return dynamic_cast<const BFTextComponent&>(*field).GetText();
}

bool IsAutosave(const OzeSaveGameHeader& game)
{
    return game.mFileName == OzeGameConstants::kAutoSave; // the title is in the language used when saving
}

} // namespace

void SaveGamePanel::SetMode(Mode mode)
{
    constexpr std::uint32_t kSaveText = TextId(103, 184), kLoadText = TextId(103, 185);
    mMode = mode;
    GetChild(kConfirm)->SetTextId(mode == kSave ? kSaveText : kLoadText);
}

void SaveGamePanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    const auto isText = [this](Child field) {
        return dynamic_cast<const BFTextComponent*>(GetChild(field)) != nullptr;
    };
    if (GetChildCount() <= kDelete || !isText(kTitle) || !isText(kFile)) {
        in.setstate(std::ios::failbit);
    }
}

void SaveGamePanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = dynamic_cast<BFTable*>(GetChild(kList));
    if (mList) {
        mList->SetOrder(kDateColumn, true);
    }
}

void SaveGamePanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (!on || !mList) {
        return;
    }
    for (std::uint32_t field = kTitleName; field <= kFile; ++field) {
        GetChild(field)->SetVisible(mMode == kSave);
    }
    FillList();
    if (mMode == kSave) {
        SetEditTarget(GetChild(kTitle));
    }
}

void SaveGamePanel::Leave()
{
    if (LeaveOnce() && mList) {
        mList->ClearRows();
    }
}

void SaveGamePanel::FillList()
{
    constexpr std::uint32_t kNew = TextId(103, 5);
    const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
    mList->ClearRows();
    for (std::uint32_t i = 0; i < games.size(); ++i) { // the oldest comes first
        const OzeSaveGameHeader& game = games[i];
        BFTable::Row& row = mList->AddRow(i);
        row.cells = {game.mTitle, GetMissionText(game), GetDateText(game), GetTimeText(game)};
        const BFString place = BFString::FormatZeroPadded(int(i), 6);
        row.order = {row.cells[0], row.cells[1], place, row.cells[3] + place};
    }
    if (mMode == kSave) {
        BFTable::Row& row = mList->AddRow(kNewGame);
        row.cells = {BFStrMgr::Get()->GetString(kNew), {}, {}, {}};
        row.order.assign(row.cells.size(), "\xFF"); // sorts this row last
    }
    for (const Child button : {kConfirm, kDelete}) {
        GetChild(button)->SetEnabled(!games.empty());
    }
    mList->SetEnabled(true);
    mList->SelectKey(mMode == kSave ? kNewGame : std::uint32_t(games.size()) - 1);
    mList->Refill(false);
    OnChosen();
}

const OzeSaveGameHeader* SaveGamePanel::GetChosen() const
{
    const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
    const int row = mList->GetSelectedItem();
    const std::uint32_t key = row < 0 ? kNewGame : mList->GetRow(row)->key;
    return key < games.size() ? &games[key] : nullptr;
}

void SaveGamePanel::OnChosen()
{
    const OzeSaveGameHeader* const game = GetChosen();
    if (auto* const preview =
            dynamic_cast<SavePreviewPanel*>(BFScreen::Get()->GetChild(ShellRoot::kSavePreviewPanel))) {
        game || mMode == kSave ? preview->Show(game) : preview->Clear();
    }
    const BFString title = game ? game->mTitle : OzeStateMgr::GetNewSaveTitle();
    GetChild(kTitle)->SetText(title);
    if (auto* const field = dynamic_cast<BFEditField*>(GetChild(kTitle)); field && !game) {
        field->Suggest(title);
    }
    GetChild(kFile)->SetText(game ? game->mFileName.GetBaseName()
                                  : OzeDataMgr::Get()->NextSaveGameName().GetBaseName());
    const bool isOurs = game && !IsAutosave(*game);
    GetChild(kConfirm)->SetEnabled(mMode == kSave ? !game || isOurs : game != nullptr);
    GetChild(kDelete)->SetEnabled(isOurs);
}

void SaveGamePanel::UpdateScreenRect()
{
    ShellPanel::UpdateScreenRect();
    if (mMode == kSave && mList && !GetChosen()) {
        const bool hasNames = !GetText(GetChild(kTitle)).IsEmpty() && !GetText(GetChild(kFile)).IsEmpty();
        if (BFComponent* const confirm = GetChild(kConfirm); confirm->IsEnabled() != hasNames) {
            confirm->SetEnabled(hasNames);
        }
    }
}

bool SaveGamePanel::HandleMessage(const BFGameMessage& message)
{
    constexpr std::uint32_t kDeleteQuestion = TextId(103, 331);
    const BFComponent* const clicked = GetClicked(message);
    if (clicked && mList && clicked->GetParent() == mList) {
        OnChosen();
        return true;
    }
    if ((clicked && clicked->GetId() == kConfirm) ||
        (IsTextConfirmed(message) && GetChild(kConfirm)->IsEnabled())) {
        OnConfirm();
        return true;
    }
    if (clicked && clicked->GetId() == kDelete) {
        Ask(kDeleteQuestion, &SaveGamePanel::Delete);
        return true;
    }
    return ShellPanel::HandleMessage(message);
}

void SaveGamePanel::Ask(std::uint32_t question, void (SaveGamePanel::*onYes)())
{
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(question),
         .owner = GetOwner() ? GetOwner()->GetId() : kNone,
         .onYes = [panel = BFRef<SaveGamePanel>(this), onYes](BFDialogBox&) { (panel.Get()->*onYes)(); }});
}

BFString SaveGamePanel::GetTypedFile()
{
    const BFString file = GetText(GetChild(kFile)); // the name itself may contain dots
    return (file.GetExtension() == "sav" ? file : file + ".sav").GetFileName();
}

void SaveGamePanel::OnConfirm()
{
    constexpr std::uint32_t kLoadQuestion = TextId(103, 206), kReplaceQuestion = TextId(103, 207);
    if (mMode == kSave) {
        const bool isThere = FileExists(OzeStateMgr::Get()->GetSavePath(GetTypedFile()));
        GetChosen() || isThere ? Ask(kReplaceQuestion, &SaveGamePanel::DoSave) : DoSave();
    } else {
        BFGameStateMgr::Get()->IsGameType7() ? Ask(kLoadQuestion, &SaveGamePanel::Load) : Load();
    }
}

void SaveGamePanel::DoSave()
{
    const BFString title = GetText(GetChild(kTitle)), file = GetTypedFile();
    if (const BFRef<ShellMenu> menu = GetOwner()) {
        menu->LeaveNow(); // first, so that the save includes changes made in the menu
    }
    PostToLocalSlot(kMsgGameSaved, OzeStateMgr::Get()->SaveGame(title, file));
}

void SaveGamePanel::Load()
{
    if (const OzeSaveGameHeader* const game = GetChosen()) {
        LoadSavedGame(game->mFileName, GetOwner() ? GetOwner()->GetId() : kNone);
    }
}

void SaveGamePanel::Delete()
{
    const OzeSaveGameHeader* const game = GetChosen();
    if (!game) {
        return;
    }
    const BFString path = OzeStateMgr::Get()->GetSavePath(game->mFileName);
    if (!DeleteFileAtPath(path.GetText()) && FileExists(path)) { // another running copy may have deleted it
        BFErrorRecord("SaveGamePanel::Delete") << "Could not delete file " << path << '\n';
        TellFileFailure(FileFailure::CannotDelete, game->mFileName, GetOwner() ? GetOwner()->GetId() : kNone);
        return;
    }
    const int item = mList->GetSelectedItem(), firstItem = mList->GetFirstItem();
    OzeDataMgr::Get()->RemoveSaveHeader(*game);
    BFModsMgr::Get().RemoveFile(path.GetFileName(), path.GetDirectory());
    FillList();
    if (mMode == kLoad) { // otherwise deleting again would delete the newest game
        mList->KeepPlace(item, firstItem);
        OnChosen();
    }
}
