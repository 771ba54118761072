#pragma once

#include "code/shell/ShellPanel.h"

// The squad before a mission. A click on a member shows the soldier and their load-out.
class SquadMemberBar final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

    void SelectMember(std::size_t member);
    void RefreshMemberSlots(std::size_t member);
    void FillFromMission(); // call again after choosing another mission

private:
    BFComponent& GetButton(std::size_t member) { return *GetChild(std::uint32_t(member))->GetChild(0); }
};
