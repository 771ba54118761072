#include "code/shell/player/CustomCharacterPanel.h"

#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/CharacterEditPanel.h"
#include "code/shell/player/CharacterFiles.h"
#include "code/shell/player/PlayerFiles.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

enum Child : std::uint32_t { kList = 1, kNewButton, kDeleteButton };

} // namespace

void CustomCharacterPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kDeleteButton || !dynamic_cast<BFTable*>(GetChild(kList))) {
        in.setstate(std::ios::failbit);
    }
}

void CustomCharacterPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mList = static_cast<BFTable*>(GetChild(kList));
}

CharacterEditPanel* CustomCharacterPanel::FindEditor() const
{
    return GetOwner()
               ? dynamic_cast<CharacterEditPanel*>(GetOwner()->FindPanel(ShellRoot::kCharacterEditPanel))
               : nullptr;
}

BFString CustomCharacterPanel::GetSelectedName() const
{
    const BFTable::Row* const row = mList->GetRow(mList->GetSelectedItem());
    return row ? row->cells[0] : BFString();
}

void CustomCharacterPanel::FillList(const BFString& selected)
{
    const int firstItem = mList->GetFirstItem();
    mList->ClearRows();
    mList->SelectIndex(-1);
    std::uint32_t key = 0;
    for (const BFString& name : PlayerFiles::Characters().GetNames()) {
        mList->AddRow(key).cells = {name};
        if (name == selected) {
            mList->SelectKey(key);
        }
        ++key;
    }
    mList->SetEnabled(true);
    mList->ScrollTo(firstItem);
    mList->Refill(false);
    GetChild(kDeleteButton)->SetEnabled(mList->GetSelectedItem() >= 0);
}

void CustomCharacterPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (!on) {
        return;
    }
    FillList({});
    if (mList->IsEmpty()) {
        NewCharacter();
    } else {
        mList->SelectIndex(0);
        mList->Refill(false);
        LoadCharacter();
    }
}

void CustomCharacterPanel::IfChangesMayGo(const std::function<void(CustomCharacterPanel&)>& action)
{
    const CharacterEditPanel* const editor = FindEditor();
    if (editor && editor->IsChanged()) {
        AskToLoseChanges(GetId(), [self = BFRef<CustomCharacterPanel>(this), action] { action(*self); });
    } else {
        action(*this);
    }
}

void CustomCharacterPanel::ChooseSelected()
{
    const BFString name = GetSelectedName();
    if (const CharacterEditPanel* const editor = FindEditor(); editor && editor->IsChanged()) {
        FillList(editor->GetFile()); // the edited character stays selected until the player answers
    }
    IfChangesMayGo([name](CustomCharacterPanel& self) {
        self.FillList(name);
        self.LoadCharacter();
    });
}

void CustomCharacterPanel::LoadCharacter()
{
    CharacterEditPanel* const editor = FindEditor();
    const BFString name = GetSelectedName();
    if (!editor || name.IsEmpty()) {
        return;
    }
    GetChild(kDeleteButton)->SetEnabled(true);
    CustomCharacter character;
    if (LoadCharacterFile(name, character)) {
        character.mName = name; // the file may have been renamed
        editor->LoadRecord(character);
        return;
    }
    BFErrorRecord("CustomCharacterPanel::LoadCharacter")
        << "Could not open file " << PlayerFiles::Characters().GetPath(name) << '\n';
    TellFileFailure(FileFailure::CannotRead, name + ".ccr", GetId());
}

void CustomCharacterPanel::NewCharacter()
{
    mList->ClearSelection();
    mList->Refill(false);
    GetChild(kDeleteButton)->SetEnabled(false);
    if (CharacterEditPanel* const editor = FindEditor()) {
        editor->NewCharacter();
    }
}

void CustomCharacterPanel::AskToDelete()
{
    constexpr std::uint32_t kQuestion = TextId(103, 227);
    ShellRoot::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(kQuestion),
         .owner = GetId(),
         .onYes = [self = BFRef<CustomCharacterPanel>(this)](BFDialogBox&) { self->DeleteSelected(); }});
}

void CustomCharacterPanel::DeleteSelected()
{
    const PlayerFiles files = PlayerFiles::Characters();
    const BFString name = GetSelectedName();
    if (!files.Delete(name) && files.Exists(name)) {
        TellFileFailure(FileFailure::CannotDelete, name + ".ccr", GetId());
        return;
    }
    FillList({});
    NewCharacter();
}

bool CustomCharacterPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPanel::HandleMessage(message);
    }
    if (clicked->GetParent() == mList) {
        ChooseSelected();
    } else if (clicked->GetId() == kNewButton) {
        IfChangesMayGo(&CustomCharacterPanel::NewCharacter);
    } else if (clicked->GetId() == kDeleteButton) {
        AskToDelete();
    }
    return true;
}
