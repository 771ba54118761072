#include "common/code/ui/BFPagedList.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFPagedList::Read(std::istream& in)
{
    BFRowList::Read(in);
    mRowCount = ReadBytes<std::uint16_t>(in);
}

void BFPagedList::ResetImageSize()
{
    BFRowList::ResetImageSize();
    SetFocusedChild(GetChild(1));
}

void BFPagedList::AddItem(const BFString& text, std::uint32_t value, bool atFront)
{
    mItems.insert(atFront ? mItems.begin() : mItems.end(), {text, value});
}

void BFPagedList::Clear()
{
    mItems.clear();
    mFirstItem = mSelectedRow = 0;
}

void BFPagedList::Select(int item)
{
    if (const int row = item - mFirstItem; row >= 0 && row < mRowCount) {
        mSelectedRow = row;
    } else {
        SelectItem(item);
    }
    Refill(false);
}

void BFPagedList::Deselect()
{
    mSelectedRow = -1;
    Refill(false);
}

void BFPagedList::ShowItem(BFComponent& row, int item, bool isSelected)
{
    row.SetText(mItems[std::size_t(item)].text);
    row.SetUserValue(std::uint32_t(item - mFirstItem));
    row.SetHighlighted(isSelected);
    row.SetState(isSelected ? BFButton::kHighlightedState : BFButton::kNormalState);
    if (BFComponent* const mark = isSelected ? FindChildByName("HIGHLIGHT") : nullptr) {
        mark->SetRelativePosition({mark->GetRelativePosition().x, row.GetRelativePosition().y});
        mark->UpdateAbsolutePosition();
    }
}

void BFPagedList::ShowNothing(BFComponent& row)
{
    row.SetHighlighted(false);
    BFRowList::ShowNothing(row);
}

bool BFPagedList::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return BFRowList::HandleMessage(message);
    }
    const int direction = clicked->GetName() == "PREV" ? -1 : clicked->GetName() == "NEXT" ? 1 : 0;
    if (direction == 0) {
        return HandleRowClick(*clicked, message);
    }
    if (!OnArrowKey(direction < 0 ? kArrowUp : kArrowDown)) {
        SendToParent(*this, *MakePageCommand(direction));
    }
    return true;
}
