#pragma once

#include "code/shell/ShellPanel.h"
#include "code/shell/player/UICharacterView.h"

#include <memory>

struct CorvaleTeamSlot;

// The page that shows one of the squad, with what he takes along.
class CharacterView final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void SetVisible(bool on) override;
    void Update() override;

    void ShowMember(const CorvaleTeamSlot& member);

private:
    std::unique_ptr<UICharacterView> mSoldier; // while it shows
};
