#pragma once

#include "platform/peripherals/KeyboardDisplay.h"

#include <array>
#include <cstddef>
#include <map>
#include <span>

// The points of a keyboard's display, as g15daemon takes them: a bit each, row by row, the left one highest.
class DisplayPicture {
public:
    static constexpr int kWidth = 160, kHeight = 43;

    void Set(int x, int y, bool isDark = true); // leaves out what lies outside
    bool IsDark(int x, int y) const;
    std::span<const std::byte> GetBytes() const { return mBytes; }
    bool operator==(const DisplayPicture&) const = default;

private:
    std::array<std::byte, 1048> mBytes = {}; // the daemon wants some more than there are points
};

class DisplayPainter {
public:
    // The tick moves texts that are wider than their place.
    DisplayPicture Paint(const std::vector<KeyboardDisplay::Object>& page, std::uint32_t tick);

private:
    const DisplayPicture& GetIcon(const std::string& file);

    std::map<std::string, DisplayPicture> mIcons;
};
