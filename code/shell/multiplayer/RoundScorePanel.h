#pragma once

#include "code/shell/ShellPanel.h"

// The score of a match: points and rounds won by each side, and the time left or the winner.
class RoundScorePanel final : public ShellPanel {
public:
    void Update() override;

private:
    void Refresh();
    void ShowResult(std::uint32_t firstLine);
    void SetScorePair(const char* corvale, const char* mercenaries, std::int32_t first, std::int32_t second);
    static void SetChangedText(BFComponent* label, const BFString& text);
};
