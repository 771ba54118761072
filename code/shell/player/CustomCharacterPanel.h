#pragma once

#include "code/shell/ShellPanel.h"

#include <functional>

class BFTable;
class CharacterEditPanel;

// Lists the player's own characters. The editor beside the list shows the selected one.
class CustomCharacterPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void FillList(const BFString& selected); // a name; selects nothing if it isn't listed

private:
    CharacterEditPanel* FindEditor() const;
    BFString GetSelectedName() const; // empty if none is selected
    void IfChangesMayGo(const std::function<void(CustomCharacterPanel&)>& action);
    void ChooseSelected();
    void LoadCharacter();
    void NewCharacter();
    void AskToDelete();
    void DeleteSelected();

    BFTable* mList = nullptr; // a child
};
