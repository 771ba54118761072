#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
class OzeSaveGameHeader;

// The list of saved games, for saving the running game or loading another.
class SaveGamePanel final : public ShellPanel {
public:
    enum Mode { kSave, kLoad };
    void SetMode(Mode mode); // call before opening the panel

    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;
    bool HandleMessage(const BFGameMessage& message) override;
    void Leave() override;

private:
    void FillList();
    const OzeSaveGameHeader* GetChosen() const; // null for a new save
    void OnChosen();
    BFString GetTypedFile();
    void OnConfirm();
    void DoSave();
    void Load();
    void Delete();
    void Ask(std::uint32_t question, void (SaveGamePanel::*onYes)());

    BFTable* mList = nullptr; // child component
    Mode mMode = kLoad;
};
