#pragma once

#include "platform/peripherals/KeyboardDisplay.h"

#include <array>
#include <cstddef>
#include <map>
#include <span>

// The display's pixels as g15daemon expects them: one bit each, row by row, the leftmost in the highest bit.
class DisplayPicture {
public:
    static constexpr int kWidth = 160, kHeight = 43;

    void Set(int x, int y, bool isDark = true); // ignores pixels outside
    bool IsDark(int x, int y) const;
    std::span<const std::byte> GetBytes() const { return mBytes; }
    bool operator==(const DisplayPicture&) const = default;

private:
    std::array<std::byte, 1048> mBytes = {}; // the size that the daemon expects, more than the pixels need
};

class DisplayPainter {
public:
    // The tick scrolls texts that don't fit.
    DisplayPicture Paint(const std::vector<KeyboardDisplay::Object>& page, std::uint32_t tick);

private:
    const DisplayPicture& GetIcon(const std::string& file);

    std::map<std::string, DisplayPicture> mIcons;
};
