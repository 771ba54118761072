#pragma once

#include "common/code/core/BFString.h"
#include "platform/peripherals/KeyboardDisplay.h"

#include <array>

// Shows scores on the small display of some keyboards: the players of a match or the squad, four rows at a
// time. Does nothing without such a display.
class LcdApplet {
public:
    using Opener = decltype(&KeyboardDisplay::Open);
    LcdApplet(Opener open, const BFString& folder); // the folder contains the logo

    void Update(); // call once a frame
    KeyboardDisplay* GetDisplay() const { return mDisplay.get(); }

private:
    static constexpr std::size_t kColumns = 5, kRows = 16, kShownRows = 4;
    using Texts = std::array<int, kColumns>; // ids of display objects
    using Row = std::array<BFString, kColumns>;

    Texts AddRow(int y, bool isHeader);
    void ShowHeader(std::array<std::uint32_t, 3> lastWords);
    void ShowMatch();
    void ShowSquad();
    void SetRow(std::size_t row, const Row& texts);
    void ShowRows(std::size_t count); // given the number of filled rows, shows one page of them

    std::unique_ptr<KeyboardDisplay> mDisplay;
    int mLogo = -1;
    Texts mHeader = {};
    std::array<Texts, kRows> mTable = {};
    std::size_t mFirstRow = 0;
};
