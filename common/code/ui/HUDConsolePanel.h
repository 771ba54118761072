#pragma once

#include "common/code/ui/BFContainer.h"

#include <vector>

class BFEditField;

// The console over the game: a line for typing, and five that show the end of what was printed.
class HUDConsolePanel : public BFContainer {
public:
    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;

private:
    BFEditField* GetInput();
    void HandleKey(std::int32_t virtualKey);
    void Scroll(int lines); // into the past
    void Browse(int lines);
    void Execute();
    void RequestClose();
    void ShowOutput();

    bool mIsOpening = false;  // the key that did it is still held down
    bool mIsToggling = false; // it was the last one to go down: what it writes is no text
    int mScrolled = 0;        // lines
    int mBrowsed = 0;         // 1: the last line typed; 0: none
    std::vector<BFString> mHistory;
};
