#pragma once

#include "code/shell/ShellPanel.h"
#include "code/shell/player/UICharacterView.h"

#include <memory>

// Shows a member of the squad, or in a match the player's own soldier, with their gun.
class CharacterView final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

    void ShowMember(std::size_t member);
    void ShowLocalPlayer();
    void ShowGun(); // call again after changing it

private:
    void ShowModel();
    void FillOutfits();
    void TakeOutfit();

    std::unique_ptr<UICharacterView> mSoldier; // only while visible
    std::size_t mMember = 0;                   // index in the squad
    std::vector<BFString> mOutfits;            // model files, indexed by the list's keys
};
