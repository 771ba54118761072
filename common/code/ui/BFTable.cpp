#include "common/code/ui/BFTable.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFScrollBar.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

std::string_view GetCell(const BFTable::Row& row, std::size_t column) // the cell's sort key
{
    const std::vector<BFString>& cells = row.order.empty() ? row.cells : row.order;
    return column < cells.size() ? cells[column].View() : std::string_view();
}

} // namespace

void BFTable::Read(std::istream& in)
{
    BFRowList::Read(in);
    mIsSortable = ReadBytes<std::uint8_t>(in) & 1;
}

void BFTable::ResetImageSize()
{
    BFRowList::ResetImageSize();
    mScrollBar = dynamic_cast<BFScrollBar*>(FindChildByName("scrollbar"));
    if (mScrollBar) {
        mScrollBar->SetUserValue(0);
    }
    int heads = 0;
    mRowCount = 0;
    ForEachChild([&](const BFComponent& child) {
        if (child.GetName().StartsWith("Row")) {
            mFirstRow = mRowCount++ == 0 ? child.GetId() : mFirstRow;
        } else if (child.GetName().StartsWith("Col")) {
            mFirstHead = heads++ == 0 ? child.GetId() : mFirstHead;
        }
    });
    mNumericColumns.assign(std::size_t(std::max(heads, 1)), false);
}

void BFTable::LeaveTree()
{
    mScrollBar = nullptr;
    BFRowList::LeaveTree();
}

BFTable::Row& BFTable::AddRow(std::uint32_t key)
{
    Row& row = mRows.emplace_back();
    row.key = key;
    row.cells.resize(mNumericColumns.size());
    mIsSorted = false;
    return row;
}

void BFTable::ClearRows()
{
    mRows.clear();
    mFirstItem = mSelectedRow = 0;
}

BFTable::Row* BFTable::GetRow(int index)
{
    return index >= 0 && index < GetItemCount() ? &mRows[std::size_t(index)] : nullptr;
}

BFTable::Row* BFTable::FindRow(std::uint32_t key)
{
    const auto found = std::ranges::find(mRows, key, &Row::key);
    return found == mRows.end() ? nullptr : &*found;
}

void BFTable::SelectKey(std::uint32_t key)
{
    SortRows();
    const Row* const row = FindRow(key);
    SelectItem(row ? int(row - mRows.data()) : -1);
}

void BFTable::SelectIndex(int index)
{
    SortRows();
    SelectItem(index);
}

void BFTable::ClearSelection()
{
    if (BFComponent* const row =
            mSelectedRow < 0 ? nullptr : GetChild(std::uint32_t(mFirstRow + mSelectedRow))) {
        row->SetState(BFButton::kNormalState);
    }
    SelectItem(-1);
    UpdateArrows();
}

void BFTable::ScrollTo(int firstItem)
{
    const int selected = GetSelectedItem();
    const int lastPage = std::max(GetItemCount() - mRowCount, 0);
    if (selected >= 0) {
        mFirstItem =
            std::clamp(firstItem, std::max(selected - mRowCount + 1, 0), std::min(selected, lastPage));
        mSelectedRow = selected - mFirstItem;
    }
}

void BFTable::KeepPlace(int item, int firstItem)
{
    SelectIndex(std::min(item, GetItemCount() - 1));
    ScrollTo(firstItem);
    Refill(false);
}

void BFTable::SetNumeric(std::size_t column, bool on)
{
    if (column < mNumericColumns.size()) {
        mNumericColumns[column] = on;
    }
}

void BFTable::Refill(bool clickSelected)
{
    SortRows();
    BFRowList::Refill(clickSelected);
}

void BFTable::ShowItem(BFComponent& row, int item, bool isSelected)
{
    const Row& shown = mRows[std::size_t(item)];
    BFString text;
    for (const BFString& cell : shown.cells) {
        text += &cell == &shown.cells.front() ? cell : "\t" + cell;
    }
    row.SetText(text);
    row.SetTooltip(shown.tooltip);
    row.SetUserValue(std::uint32_t(item));
    row.SetVisible(true);
    row.SetState(isSelected ? BFButton::kSelectedState : BFButton::kNormalState);
}

void BFTable::ShowNothing(BFComponent& row)
{
    BFRowList::ShowNothing(row);
    row.SetVisible(false);
}

void BFTable::OnRefilled()
{
    if (mScrollBar) {
        mScrollBar->SetVisible(GetItemCount() > mRowCount || mHasMoreRows);
        mScrollBar->SetCount(GetItemCount());
        mScrollBar->SetUserValue(std::uint32_t(mFirstItem + std::max(mSelectedRow, 0)));
    }
    UpdateArrows();
}

void BFTable::UpdateArrows()
{
    if (mScrollBar) {
        mScrollBar->EnableArrows(CanMove(-1), CanMove(1) || (mHasMoreRows && mSelectedRow >= 0));
    }
}

void BFTable::SortRows()
{
    if (!mIsSortable || mFirstHead == kNoColumn || std::exchange(mIsSorted, true)) {
        return;
    }
    if (mSortColumn == kNoColumn) {
        SetOrder(0, true);
    }
    const auto column = std::size_t(mSortColumn);
    const auto isBefore = [column, isNumeric = mNumericColumns[column]](const Row& a, const Row& b) {
        return isNumeric ? ParseInt(GetCell(a, column)) < ParseInt(GetCell(b, column))
                         : IsBeforeAnyCase(GetCell(a, column), GetCell(b, column));
    };
    std::ranges::stable_sort(mRows, [this, isBefore](const Row& a, const Row& b) {
        return mIsAscending ? isBefore(a, b) : isBefore(b, a);
    });
}

void BFTable::SetOrder(int column, bool isAscending)
{
    mSortColumn = column;
    mIsAscending = isAscending;
    mIsSorted = false;
    ForEachChild([&](BFComponent& child) {
        if (child.GetName().StartsWith("Col")) {
            const bool isSorting = child.GetId() == mFirstHead + column;
            child.SetState(isSorting ? BFButton::kSelectedState : BFButton::kNormalState);
            MarkHead(child, isSorting ? std::optional(isAscending) : std::nullopt);
        }
    });
}

void BFTable::MarkHead(BFComponent& head, std::optional<bool> isAscending)
{
    constexpr std::string_view kSigns[] = {"\x82", "\x81"}; // down and up
    const auto* const label = dynamic_cast<const BFTextComponent*>(&head);
    if (!label) {
        return;
    }
    BFString text = label->GetText();
    if (text.EndsWith(kSigns[0]) || text.EndsWith(kSigns[1])) {
        text.Truncate(text.GetLength() - 1);
    }
    head.SetText(isAscending ? text + kSigns[*isAscending] : text);
}

void BFTable::HandleHeadClick(int column)
{
    const Row* const selected = GetRow(GetSelectedItem());
    const std::uint32_t key = selected ? selected->key : 0;
    const bool isSelected = selected != nullptr;
    SetOrder(column, column != mSortColumn || !mIsAscending);
    if (isSelected) { // keeps the same row selected
        SelectKey(key);
    }
    Refill(false);
}

void BFTable::Scroll(int delta)
{
    const int direction = delta < 0 ? -1 : 1;
    int left = std::abs(delta);
    while (left > 0 && Move(direction)) {
        --left;
    }
    if (left > 0 && mHasMoreRows && mSelectedRow >= 0) {
        PostToLocalSlot(*MakePageCommand(direction));
    }
    Refill(true);
}

bool BFTable::HandleMessage(const BFGameMessage& message)
{
    if (std::int32_t delta = 0; message.GetID() == kMsgUiScrollStep && message.GetInt(0, delta)) {
        if (mScrollBar) {
            Scroll(delta);
        }
        return true;
    }
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return BFRowList::HandleMessage(message);
    }
    if (!clicked->GetName().StartsWith("Col")) {
        return HandleRowClick(*clicked, message);
    }
    const int column = clicked->GetId() - mFirstHead;
    if (mIsSortable && column >= 0 && column < int(mNumericColumns.size())) {
        HandleHeadClick(column);
    }
    return true;
}
