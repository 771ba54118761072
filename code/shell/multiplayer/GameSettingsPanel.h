#pragma once

#include "code/shell/ShellPanel.h"

class OzeGameInfo;

// What is known of a game, in three columns; also of a mod.
class GameSettingsPanel final : public ShellPanel {
public:
    void Leave() override;

    void Show(const OzeGameInfo* game); // null: nothing
    void ShowTexts(const std::vector<BFString>& texts);

private:
    void SetRow(std::uint32_t row, const BFString& text, std::uint16_t colour);
};
