#pragma once

#include "common/code/ui/BFRowList.h"

#include <optional>

class BFScrollBar;

// A list with several columns; a click on the head of one sorts it. Its rows are the children named "Row...",
// the heads those named "Col...". It may have a "scrollbar".
class BFTable : public BFRowList {
public:
    struct Row {
        std::uint32_t key = 0; // the owner's
        std::vector<BFString> cells;
        std::vector<BFString> order; // what it is sorted by, where that isn't what the cells show
        BFString tooltip;
        BFString picture; // a texture, for rows that show one
    };

    Type GetComponentType() const override { return kTable; }
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void LeaveTree() override;
    bool HandleMessage(const BFGameMessage& message) override;

    Row& AddRow(std::uint32_t key); // to be filled; valid until the next change
    void ClearRows();
    Row* GetRow(int index); // null when there is none, like the next
    Row* FindRow(std::uint32_t key);

    // The rows are sorted before, so that the one that is meant also shows as selected.
    void SelectKey(std::uint32_t key); // none when no row has it
    void SelectIndex(int index);       // as they show
    void ClearSelection();
    int GetFirstItem() const { return mFirstItem; }
    void ScrollTo(int firstItem); // as far as the selected row stays in sight

    void SetOrder(int column, bool isAscending);                              // until the player chooses
    static void MarkHead(BFComponent& head, std::optional<bool> isAscending); // the one that sorts has a sign

    void SetNumeric(std::size_t column, bool on);    // sorted by number, not by letters
    void SetMoreRows(bool on) { mHasMoreRows = on; } // the owner has further pages and is asked for them
    void Refill(bool clickSelected) override;        // the first time it sorts by the first column

protected:
    int GetItemCount() const override { return int(mRows.size()); }
    void ShowItem(BFComponent& row, int item, bool isSelected) override;
    void ShowNothing(BFComponent& row) override;
    void OnRefilled() override;

private:
    static constexpr int kNoColumn = -1;

    void SortRows(); // by the column that the player has chosen, else by the first one
    void HandleHeadClick(int column);
    void Scroll(int delta);
    void UpdateArrows();

    std::vector<Row> mRows;
    std::vector<bool> mNumericColumns = std::vector<bool>(1); // one for each
    BFScrollBar* mScrollBar = nullptr;
    int mFirstHead = kNoColumn; // among the children
    int mSortColumn = kNoColumn;
    bool mIsAscending = true;
    bool mIsSorted = false;
    bool mIsSortable = false;
    bool mHasMoreRows = false;
};
