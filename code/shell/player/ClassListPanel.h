#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
template <class T> struct BFHandlerRow;

// Which class the player's soldier has in a match, where there are any. With it goes what he carries.
class ClassListPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SetPlayerClass(std::uint32_t playerClass); // and what goes with it

private:
    void FillClassList();
    void TakeLastClass();
    void LoadClassEquipment();
    void RefreshView(bool clicksFirst);
    void HandleLoadout(const BFGameMessage& message);
    void HandleTeam(const BFGameMessage& message);

    static const BFHandlerRow<ClassListPanel> kRows[2];

    BFTable* mList = nullptr; // a child
};
