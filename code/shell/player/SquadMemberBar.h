#pragma once

#include "code/shell/ShellPanel.h"

// The squad before a mission: a click on one shows him, and what he carries.
class SquadMemberBar final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SelectMember(std::size_t member);
    void RefreshMemberSlots(std::size_t member);
    void FillFromMission(); // anew, when another mission has been chosen

private:
    BFComponent& GetButton(std::size_t member) { return *GetChild(std::uint32_t(member))->GetChild(0); }
};
