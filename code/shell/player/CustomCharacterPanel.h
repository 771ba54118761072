#pragma once

#include "code/shell/ShellPanel.h"

#include <functional>

class BFTable;
class CharacterEditPanel;

// The characters that the player has made. The selected one is in the editor beside the list.
class CustomCharacterPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void FillList(const BFString& selected); // a name; none when nobody has it

private:
    CharacterEditPanel* FindEditor() const;
    BFString GetSelectedName() const; // empty when none is
    void IfChangesMayGo(const std::function<void(CustomCharacterPanel&)>& action);
    void ChooseSelected();
    void LoadCharacter();
    void NewCharacter();
    void AskToDelete();
    void DeleteSelected();

    BFTable* mList = nullptr; // a child
};
