#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
template <class T> struct BFHandlerRow;

// Chooses the class of the player's soldier in a match, if it has classes. The load-out depends on it.
class ClassListPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SetPlayerClass(std::uint32_t playerClass); // also sets the class's load-out

private:
    void FillClassList();
    void TakeLastClass();
    void RefreshView(bool clicksFirst);
    void HandleLoadout(const BFGameMessage& message);
    void HandleTeam(const BFGameMessage& message);

    static const BFHandlerRow<ClassListPanel> kRows[2];

    BFTable* mList = nullptr; // a child
};
