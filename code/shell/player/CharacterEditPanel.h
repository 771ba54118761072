#pragma once

#include "code/main/CustomCharacter.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/player/UICharacterView.h"

#include <memory>

class BFEditField;

// The editor for the player's own characters in matches. Each choice is shown at once.
class CharacterEditPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void Enter() override;
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void LoadRecord(const CustomCharacter& character);
    void NewCharacter();
    void SaveChanges(); // asks before replacing another character
    bool IsChanged() const override;
    const BFString& GetFile() const { return mFile; }

private:
    using Target = UICharacterView::Target;
    struct Choice;
    static const Choice kChoices[7];

    void Save(const BFString& name);
    std::uint8_t& GetValue(const Choice& choice);
    void RefreshControls();
    void RefreshModel(Target target);
    void OnListChanged(std::uint32_t child);
    void OnSliderMoved(std::uint32_t child);

    BFEditField* mName = nullptr; // a child
    CustomCharacter mCharacter;
    BFString mFile;                            // its name; empty until first saved
    std::unique_ptr<UICharacterView> mSoldier; // only while visible
    bool mIsChanged = false;
};
