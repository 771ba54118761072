#pragma once

#include "common/code/ui/BFContainer.h"

// A list that shows some of its items in rows, which are consecutive children. At most one item is selected.
class BFRowList : public BFContainer {
public:
    void Initialize() override; // visible from the start

    bool IsEmpty() const { return GetItemCount() == 0; }
    int GetSelectedItem() const;             // -1: none
    virtual void Refill(bool clickSelected); // the click reports the selected item to the parent

    void SetFocusedChild(BFComponent* child) override; // highlights a row
    bool OnArrowKey(int direction) override;           // up and down click the next row

protected:
    virtual int GetItemCount() const = 0;
    virtual void ShowItem(BFComponent& row, int item, bool isSelected) = 0;
    virtual void ShowNothing(BFComponent& row);
    virtual void OnRefilled() {} // called before the click

    void ShowRow(int row);
    bool IsRow(const BFComponent& child) const;
    bool HandleRowClick(const BFComponent& row, const BFGameMessage& message);
    void SelectItem(int item); // scrolls it into the last row, if there are enough items before it; -1: none
    bool Move(int direction);  // moves the selection by one; false at the end
    bool CanMove(int direction) const;

    int mFirstRow = 0, mRowCount = 0; // child index of the first row; number of rows
    int mFirstItem = 0;               // item shown in the first row
    int mSelectedRow = 0;             // -1: none
};
