#pragma once

#include "code/shell/ShellPanel.h"

// An award: its medal, its holder and the reason. Stays hidden without a holder.
class StatusTextPanel final : public ShellPanel {
public:
    void SetState(std::uint16_t state) override; // selects the medal
    void SetVisible(bool on) override;
    void Leave() override;

    void ShowAward(const BFString& title, const BFString& holder, const BFString& reason);

private:
    void SetTextOf(std::uint32_t child, const BFString& text);
};
