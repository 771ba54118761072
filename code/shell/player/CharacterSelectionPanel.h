#pragma once

#include "code/shell/ShellPanel.h"

class BFDropDown;
class BFTable;
class OzePlayerLook;
template <class T> struct BFHandlerRow;

// Chooses the player's character in a match: one of ten stock soldiers of the team, or a custom one.
class CharacterSelectionPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void Unsubscribe() override;
    void Enter() override;
    void Leave() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SelectCharacter(std::uint32_t index);

private:
    void FillModeList();
    void FillCharacterList();
    void TakeLastCharacter(); // the last character used on this team
    void HandleTeam(const BFGameMessage& message);
    bool TakeCustomCharacter(std::uint32_t index, OzePlayerLook& look) const;

    static const BFHandlerRow<CharacterSelectionPanel> kRows[1];

    BFDropDown* mModes = nullptr; // children
    BFTable* mList = nullptr;
};
