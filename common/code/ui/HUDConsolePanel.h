#pragma once

#include "common/code/ui/BFContainer.h"

#include <vector>

class BFEditField;

// The in-game console: an input line and five lines of output.
class HUDConsolePanel : public BFContainer {
public:
    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;

private:
    BFEditField* GetInput();
    void HandleKey(std::int32_t virtualKey);
    void Scroll(int lines); // towards older output
    void Browse(int lines);
    void Execute();
    void RequestClose();
    void ShowOutput();

    bool mIsOpening = false;  // the key that opened it is still held down
    bool mIsToggling = false; // the toggle key was pressed last; ignore its character
    int mScrolled = 0;        // lines
    int mBrowsed = 0;         // 1: the last line entered; 0: none
    std::vector<BFString> mHistory;
};
