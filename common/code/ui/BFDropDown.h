#pragma once

#include "common/code/ui/BFContainer.h"

class BFButton;

// A drop-down list. The button "cbm..." shows the selected item and opens the list; the items are the other
// buttons named "cb...". Only one list can be open at a time. The parent is notified of the player's choice.
class BFDropDown : public BFContainer {
public:
    static BFDropDown* GetOpen(); // null if none is open

    Type GetComponentType() const override { return kComboBox; }
    void ResetImageSize() override;
    void LeaveTree() override;
    bool HandleMessage(const BFGameMessage& message) override;
    bool OnArrowKey(int direction) override; // while open, up and down highlight the next item
    void OnHide() override;
    void UpdateScreenRect() override;
    void Render() override;

    void OpenList();
    void CloseList();

    // Unknown items and keys are ignored, and an item without text can't be selected.
    void ClearItems();
    void SetItem(std::size_t item, const BFString& text, std::uint32_t key);
    void SetItemById(std::size_t item, std::uint32_t text, std::uint32_t key);
    void Select(std::size_t item);
    void SelectByKey(std::uint32_t key);
    void EnableByKey(std::uint32_t key, bool on);
    BFString GetSelectedText() const; // empty if none is selected
    std::uint32_t GetSelectedKey() const;

private:
    struct Item {
        BFButton* button; // a child
        std::uint32_t key;
    };

    Item* FindByKey(std::uint32_t key);
    void ShowItems(bool on);
    void ShowChoice(const BFString& text);

    BFButton* mMainButton = nullptr;
    std::vector<Item> mItems;
    std::size_t mSelected = std::size_t(-1);
};
