#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
class OzeSaveGameHeader;

// The list of saved games, in which the player saves the running one or loads another.
class SaveGamePanel final : public ShellPanel {
public:
    enum Mode { kSave, kLoad };
    void SetMode(Mode mode); // before it is shown

    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void Leave() override;

private:
    void FillList();
    const OzeSaveGameHeader* GetChosen() const; // null for a new one
    void OnChosen();
    BFString GetTypedFile();
    void OnConfirm();
    void DoSave();
    void Load();
    void Delete();
    void Ask(std::uint32_t question, void (SaveGamePanel::*onYes)());

    BFTable* mList = nullptr; // a child
    Mode mMode = kLoad;
};
