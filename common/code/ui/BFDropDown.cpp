/*
 * Runs a drop-down list made of ordinary child buttons. ResetImageSize sorts them by name into the
 * main button and the items, and the list opens and closes by showing and hiding the items.
 * Clicking an item selects it, closes the list and notifies the parent, which can then read the
 * selected key. The shared sOpen points to the open list or is null, and opening, closing, hiding
 * and leaving the tree keep it current. The stored button pointers own nothing and are dropped
 * before the base class leaves the tree.
 */
#include "common/code/ui/BFDropDown.h"

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

BFDropDown* sOpen = nullptr;

} // namespace

BFDropDown* BFDropDown::GetOpen()
{
    return sOpen;
}

void BFDropDown::ResetImageSize()
{
    BFContainer::ResetImageSize();
    mMainButton = nullptr;
    mItems.clear();
    ForEachChild([this](BFComponent& child) {
        auto* const button = dynamic_cast<BFButton*>(&child);
        // With the children cbmain, cb0, cb1 and help, cbmain becomes the main button, cb0 and cb1
        // become items 0 and 1, and help is neither. A second "cbm" button is ignored.
        if (!button || !child.GetName().StartsWith("cb")) {
            return;
        }
        if (!child.GetName().StartsWith("cbm")) {
            mItems.push_back({button, 0});
        } else if (!mMainButton) {
            mMainButton = button;
            mMainButton->SetClickSound(kSilent); // the list has its own sounds
        }
    });
    CloseList();
    // Changes nothing if the first item has no text.
    Select(0);
}

void BFDropDown::LeaveTree()
{
    // Otherwise GetOpen would still return a list that has left the tree. No closing sound is
    // played here.
    if (sOpen == this) {
        sOpen = nullptr;
    }
    mMainButton = nullptr;
    mItems.clear();
    BFContainer::LeaveTree();
}

void BFDropDown::ShowItems(bool on)
{
    for (const Item& item : mItems) {
        item.button->SetVisible(on);
    }
}

void BFDropDown::OpenList()
{
    if (sOpen && sOpen != this) {
        // Closing the other list sets sOpen to null, so this must come before sOpen is set below.
        sOpen->CloseList();
    }
    ShowItems(true);
    sOpen = this;
    PlayInterfaceSound(kSoundListOpens);
}

void BFDropDown::CloseList()
{
    ShowItems(false);
    if (GetFocusedChild()) {
        SetFocusedChild(mMainButton); // instead of a hidden item
    }
    if (sOpen == this) { // false while ResetImageSize sets up the list
        sOpen = nullptr;
        PlayInterfaceSound(kSoundListCloses);
    }
}

void BFDropDown::OnHide()
{
    if (sOpen == this) {
        CloseList();
        // CloseList may have moved the focus to the main button, but a hidden list keeps none.
        SetFocusedChild(nullptr);
    }
    BFContainer::OnHide();
}

void BFDropDown::ShowChoice(const BFString& text)
{
    if (mMainButton) {
        mMainButton->SetText(text);
    }
}

void BFDropDown::ClearItems()
{
    // mSelected stays as it is, but its item has no text now, so GetSelectedText returns an empty
    // string.
    for (Item& item : mItems) {
        item.button->SetText({});
        item.key = 0;
    }
    ShowChoice({});
}

void BFDropDown::SetItem(std::size_t item, const BFString& text, std::uint32_t key)
{
    if (item < mItems.size()) {
        // The main button is not refreshed, even if this item is the selected one; Select does
        // that.
        mItems[item].button->SetText(text);
        mItems[item].key = key;
    }
}

void BFDropDown::SetItemById(std::size_t item, std::uint32_t text, std::uint32_t key)
{
    SetItem(item, BFStrMgr::Get()->GetString(text), key);
}

void BFDropDown::Select(std::size_t item)
{
    if (item < mItems.size() && !mItems[item].button->GetText().IsEmpty()) {
        mSelected = item;
        ShowChoice(mItems[item].button->GetText());
    }
}

BFDropDown::Item* BFDropDown::FindByKey(std::uint32_t key)
{
    // The first match wins if several items share a key, as they do after ClearItems, when the
    // keys are 0.
    const auto found = std::ranges::find(mItems, key, &Item::key);
    return found == mItems.end() ? nullptr : &*found;
}

void BFDropDown::SelectByKey(std::uint32_t key)
{
    if (const Item* const item = FindByKey(key)) {
        Select(std::size_t(item - mItems.data()));
    }
}

void BFDropDown::EnableByKey(std::uint32_t key, bool on)
{
    if (const Item* const item = FindByKey(key)) {
        item->button->SetEnabled(on);
    }
}

BFString BFDropDown::GetSelectedText() const
{
    // mSelected starts as the largest std::size_t, so the range check also covers having no
    // selection.
    return mSelected < mItems.size() ? mItems[mSelected].button->GetText() : BFString();
}

std::uint32_t BFDropDown::GetSelectedKey() const
{
    return mSelected < mItems.size() ? mItems[mSelected].key : 0;
}

bool BFDropDown::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return BFContainer::HandleMessage(message);
    }
    if (clicked == mMainButton) {
        if (sOpen == this) {
            CloseList();
            return true;
        }
        OpenList();
        // Raises the list within its parent, then the parent within its own, and so on up to the
        // root.
        for (BFComponent* part = this; part->GetParent(); part = part->GetParent()) {
            part->GetParent()->AsContainer()->BringToFront(*part); // so that the list covers all neighbours
        }
        return true;
    }
    const auto item = std::ranges::find(mItems, clicked, &Item::button);
    // A button that is no part of the list is left to the parent.
    if (item == mItems.end()) {
        return mParent && mParent->HandleMessage(message);
    }
    // The parent is told last, so it finds the new selection and a closed list. Clicking an item
    // without text keeps the old selection but still closes the list and notifies.
    Select(std::size_t(item - mItems.begin()));
    CloseList();
    SendToParent(*this, *BFGameMessage::Create(kMsgUiSelectionChanged, GetId()));
    return true;
}

bool BFDropDown::OnArrowKey(int direction)
{
    // A closed list leaves the arrow keys to the navigation in BFContainer.
    if (sOpen != this) {
        return false;
    }
    const auto lit = std::ranges::find(mItems, GetFocusedChild(), &Item::button);
    const bool isFirst = lit == mItems.end();
    const int step = direction == kArrowDown ? 1 : direction == kArrowUp ? -1 : 0, count = int(mItems.size());
    // Starts next to the focused item, or at item 0 if none has the focus, and skips disabled and
    // empty ones. With four items, the focus on 1 and item 2 disabled, down tries 2 and settles on
    // 3. There is no wrapping: if nothing suitable follows, the focus stays and the key still
    // counts as handled.
    for (int i = isFirst ? 0 : int(lit - mItems.begin()) + step; step != 0 && i >= 0 && i < count;
         i += step) {
        BFButton* const item = mItems[std::size_t(i)].button;
        if (item->IsEnabled() && !item->GetText().IsEmpty()) {
            SetFocusedChild(item);
            break;
        }
    }
    return true;
}

void BFDropDown::UpdateScreenRect()
{
    BFContainer::UpdateScreenRect();
    BFFontMgr::Get()->FlushText(); // so that the list covers the text below
}

void BFDropDown::Render()
{
    // This concerns the list's own picture. The main button is a child, so UpdateChildren draws it
    // even while the list is closed.
    if (sOpen == this) {
        BFContainer::Render();
    }
}
