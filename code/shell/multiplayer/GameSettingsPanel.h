#pragma once

#include "code/shell/ShellPanel.h"

class OzeGameInfo;

// Details of a game or a mod, in three columns.
class GameSettingsPanel final : public ShellPanel {
public:
    void Leave() override;

    void Show(const OzeGameInfo* game); // null clears it
    void ShowTexts(const std::vector<BFString>& texts);

private:
    void SetRow(std::uint32_t row, const BFString& text, std::uint16_t colour);
};
