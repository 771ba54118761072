#pragma once

#include "code/shell/ShellPage.h"

// The scrolling credits. Closes its panel after the last line.
class CreditsPage final : public ShellPage {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Update() override;

private:
    void Step();
    bool ShowLine(int line, int entry); // returns false if there is no such entry
    void PlaceLines(int rise);
    void Finish();

    float mStepStart = 0;      // in seconds
    int mNextEntry = 0;        // index of the entry in the first line; below 0: empty
    int mLineCount = 0;        // the lines are the first children
    std::vector<Point> mHomes; // initial positions of the lines
};
