#pragma once

#include "common/code/ui/BFContainer.h"

class BFButton;

// A choice. The button "cbm..." shows it and opens the list of all, which are the other buttons named
// "cb...". In the whole interface one list at most is open. The parent is told when the player has chosen.
class BFDropDown : public BFContainer {
public:
    static BFDropDown* GetOpen(); // null when none is

    Type GetComponentType() const override { return kComboBox; }
    void ResetImageSize() override;
    void LeaveTree() override;
    bool HandleMessage(const BFGameMessage& message) override;
    bool OnArrowKey(int direction) override; // while it is open, up and down light the next item
    void OnHide() override;
    void UpdateScreenRect() override;
    void Render() override;

    void OpenList();
    void CloseList();

    // Items and keys that aren't there are ignored, and an item without a text can't be selected.
    void ClearItems();
    void SetItem(std::size_t item, const BFString& text, std::uint32_t key);
    void SetItemById(std::size_t item, std::uint32_t text, std::uint32_t key);
    void Select(std::size_t item);
    void SelectByKey(std::uint32_t key);
    void EnableByKey(std::uint32_t key, bool on);
    BFString GetSelectedText() const; // empty when none is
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
