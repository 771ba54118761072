#pragma once

#include "common/code/ui/BFRowList.h"

#include <optional>

class BFScrollBar;

// A list with several columns. Its rows are the children named "Row...", the column heads those named
// "Col..."; a click on a head sorts the list. A child "scrollbar" is optional.
class BFTable : public BFRowList {
public:
    struct Row {
        std::uint32_t key = 0; // chosen by the owner
        std::vector<BFString> cells;
        std::vector<BFString> order; // sort keys, if they differ from the cells
        BFString tooltip;
        BFString picture; // a texture, for rows that show one
    };

    Type GetComponentType() const override { return kTable; }
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void LeaveTree() override;
    bool HandleMessage(const BFGameMessage& message) override;

    Row& AddRow(std::uint32_t key); // the caller fills it; valid until the next change
    void ClearRows();
    Row* GetRow(int index); // null if there is none, like FindRow
    Row* FindRow(std::uint32_t key);

    // These sort the rows first, so that the selection matches the displayed order.
    void SelectKey(std::uint32_t key); // clears the selection if no row has it
    void SelectIndex(int index);       // in displayed order
    void ClearSelection();
    int GetFirstItem() const { return mFirstItem; }
    void ScrollTo(int firstItem); // stops before the selected row would disappear
    // After an item was removed: selects the one that took its place, without scrolling.
    void KeepPlace(int item, int firstItem);

    void SetOrder(int column, bool isAscending); // holds until the player chooses another
    static void MarkHead(BFComponent& head, std::optional<bool> isAscending); // null removes the sign

    void SetNumeric(std::size_t column, bool on);    // sorts by number, not alphabetically
    void SetMoreRows(bool on) { mHasMoreRows = on; } // scrolling past the end requests another page
    void Refill(bool clickSelected) override;        // sorts by the first column by default

protected:
    int GetItemCount() const override { return int(mRows.size()); }
    void ShowItem(BFComponent& row, int item, bool isSelected) override;
    void ShowNothing(BFComponent& row) override;
    void OnRefilled() override;

private:
    static constexpr int kNoColumn = -1;

    void SortRows(); // sorts by the chosen column, or else the first one
    void HandleHeadClick(int column);
    void Scroll(int delta);
    void UpdateArrows();

    std::vector<Row> mRows;
    std::vector<bool> mNumericColumns = std::vector<bool>(1); // by column
    BFScrollBar* mScrollBar = nullptr;
    int mFirstHead = kNoColumn; // child index
    int mSortColumn = kNoColumn;
    bool mIsAscending = true;
    bool mIsSorted = false;
    bool mIsSortable = false;
    bool mHasMoreRows = false;
};
