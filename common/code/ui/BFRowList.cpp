#include "common/code/ui/BFRowList.h"

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFRowList::Initialize()
{
    BFContainer::Initialize();
    SetFlag(kVisible, true);
}

int BFRowList::GetSelectedItem() const
{
    const int item = mFirstItem + mSelectedRow;
    return mSelectedRow >= 0 && item < GetItemCount() ? item : -1;
}

void BFRowList::SelectItem(int item)
{
    mFirstItem = std::max(item - (mRowCount - 1), 0);
    mSelectedRow = item < 0 ? -1 : item - mFirstItem;
}

bool BFRowList::CanMove(int direction) const
{
    const int item = GetSelectedItem() + direction;
    return GetSelectedItem() >= 0 && item >= 0 && item < GetItemCount();
}

bool BFRowList::Move(int direction)
{
    if (!CanMove(direction)) {
        return false;
    }
    const int row = mSelectedRow + direction;
    if (row >= 0 && row < mRowCount) {
        mSelectedRow = row;
    } else {
        mFirstItem += direction;
    }
    return true;
}

void BFRowList::Refill(bool clickSelected)
{
    for (int row = 0; row < mRowCount; ++row) {
        ShowRow(row);
    }
    OnRefilled();
    const BFRef<BFComponent> selected =
        GetSelectedItem() < 0 ? nullptr : GetChild(std::uint32_t(mFirstRow + mSelectedRow));
    if (clickSelected && selected) {
        selected->Click();
    }
}

void BFRowList::ShowRow(int row)
{
    BFComponent* const shown = GetChild(std::uint32_t(mFirstRow + row));
    if (!shown) {
        return;
    }
    if (mFirstItem + row >= GetItemCount()) {
        ShowNothing(*shown);
        return;
    }
    shown->SetEnabled(true);
    ShowItem(*shown, mFirstItem + row, row == mSelectedRow);
    if (shown == GetFocusedChild() && row != mSelectedRow) {
        shown->SetState(BFButton::kHighlightedState);
    }
}

void BFRowList::SetFocusedChild(BFComponent* child)
{
    const BFRef<BFComponent> old = GetFocusedChild();
    BFContainer::SetFocusedChild(child);
    for (const BFComponent* const row : {old.Get(), GetFocusedChild()}) {
        const int shown = row && IsRow(*row) ? row->GetId() - mFirstRow : -1;
        if (shown >= 0 && mFirstItem + shown < GetItemCount()) {
            ShowRow(shown);
        }
    }
}

bool BFRowList::OnArrowKey(int direction)
{
    if (direction != kArrowUp && direction != kArrowDown) {
        return false;
    }
    const bool isFirst = GetSelectedItem() < 0 && !IsEmpty();
    if (isFirst) {
        mSelectedRow = 0; // the first visible one
    } else if (!Move(direction == kArrowUp ? -1 : 1)) {
        return false;
    }
    Refill(true);
    return true;
}

void BFRowList::ShowNothing(BFComponent& row)
{
    row.SetText(" ");
    row.SetUserValue(std::uint32_t(-1));
    row.SetEnabled(false);
    row.SetState(0);
}

bool BFRowList::IsRow(const BFComponent& child) const
{
    return child.GetParent() == this && child.GetId() >= mFirstRow && child.GetId() < mFirstRow + mRowCount;
}

bool BFRowList::HandleRowClick(const BFComponent& row, const BFGameMessage& message)
{
    if (!mParent) {
        return false;
    }
    if (IsRow(row)) {
        mSelectedRow = row.GetId() - mFirstRow;
        Refill(false);
    }
    return mParent->HandleMessage(message);
}
