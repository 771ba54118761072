#pragma once

#include "common/code/core/BFString.h"
#include "platform/peripherals/KeyboardDisplay.h"

#include <array>

// The scores on the small display of some keyboards: four rows at a time, of the players of a match or of the
// squad. Without such a display it does nothing.
class LcdApplet {
public:
    using Opener = decltype(&KeyboardDisplay::Open);
    LcdApplet(Opener open, const BFString& folder); // of the logo

    void Update(); // once a frame
    KeyboardDisplay* GetDisplay() const { return mDisplay.get(); }

private:
    static constexpr std::size_t kColumns = 5, kRows = 16, kShownRows = 4;
    using Texts = std::array<int, kColumns>; // objects of the display
    using Row = std::array<BFString, kColumns>;

    Texts AddRow(int y, bool isHeader);
    void ShowHeader(std::array<std::uint32_t, 3> lastWords);
    void ShowMatch();
    void ShowSquad();
    void SetRow(std::size_t row, const Row& texts);
    void ShowRows(std::size_t count); // of those filled

    std::unique_ptr<KeyboardDisplay> mDisplay;
    int mLogo = -1;
    Texts mHeader = {};
    std::array<Texts, kRows> mTable = {};
    std::size_t mFirstRow = 0;
};
