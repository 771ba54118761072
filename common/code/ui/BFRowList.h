#pragma once

#include "common/code/ui/BFContainer.h"

// Its rows, which are children that follow each other, show a part of a longer list. One item is selected, or
// none.
class BFRowList : public BFContainer {
public:
    void Initialize() override; // visible from the start

    bool IsEmpty() const { return GetItemCount() == 0; }
    int GetSelectedItem() const;             // -1: none
    virtual void Refill(bool clickSelected); // shows the items; the click tells the parent what is selected

    void SetFocusedChild(BFComponent* child) override; // lights a row
    bool OnArrowKey(int direction) override;           // up and down click the next row

protected:
    virtual int GetItemCount() const = 0;
    virtual void ShowItem(BFComponent& row, int item, bool isSelected) = 0;
    virtual void ShowNothing(BFComponent& row);
    virtual void OnRefilled() {} // before the click

    void ShowRow(int row);
    bool IsRow(const BFComponent& child) const;
    bool HandleRowClick(const BFComponent& row, const BFGameMessage& message);
    void SelectItem(int item); // and shows it as far down as it must be; -1: none
    bool Move(int direction);  // the selection, by one; false when there is nothing further
    bool CanMove(int direction) const;

    int mFirstRow = 0, mRowCount = 0; // among the children
    int mFirstItem = 0;               // in the first row
    int mSelectedRow = 0;             // -1: none
};
