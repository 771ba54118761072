#pragma once

#include "code/shell/ShellPage.h"

// The names of those who made the game, which rise over the page. With the last one it closes its panel.
class CreditsPage final : public ShellPage {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Update() override;

private:
    void Step();
    bool ShowLine(int line, int entry); // false: there is no such entry
    void PlaceLines(int rise);
    void Finish();

    float mStepStart = 0;      // in seconds
    int mNextEntry = 0;        // in the first line
    int mLineCount = 0;        // the first children
    std::vector<Point> mHomes; // of the lines
};
