#include "common/code/ui/BFRowList.h"

#include "common/code/framework/BFGameMessage.h"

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
    BFRef<BFComponent> selected;
    for (int i = 0; i < mRowCount; ++i) {
        BFComponent* const row = GetChild(std::uint32_t(mFirstRow + i));
        if (!row) {
            continue;
        }
        if (mFirstItem + i >= GetItemCount()) {
            ShowNothing(*row);
            continue;
        }
        row->SetEnabled(true);
        ShowItem(*row, mFirstItem + i, i == mSelectedRow);
        if (i == mSelectedRow) {
            selected = row;
        }
    }
    OnRefilled();
    if (clickSelected && selected) {
        selected->Click();
    }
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
