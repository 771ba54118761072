#pragma once

#include "common/code/ui/BFRowList.h"

// A list of texts. The buttons "PREV" and "NEXT" move the selection; a child "HIGHLIGHT", if any, marks it.
class BFPagedList : public BFRowList {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SetFirstRow(int child) { mFirstRow = child; }
    void AddItem(const BFString& text, std::uint32_t value, bool atFront = false);
    void Clear();
    void Select(int item); // scrolls only if the item isn't visible
    void Deselect();       // without scrolling
    int GetCount() const { return GetItemCount(); }
    const BFString& GetItemText(int item) const { return mItems[std::size_t(item)].text; }
    std::uint32_t GetItemValue(int item) const { return mItems[std::size_t(item)].value; }

protected:
    int GetItemCount() const override { return int(mItems.size()); }
    void ShowItem(BFComponent& row, int item, bool isSelected) override;
    void ShowNothing(BFComponent& row) override;

private:
    struct Item {
        BFString text;
        std::uint32_t value;
    };
    std::vector<Item> mItems;
};
