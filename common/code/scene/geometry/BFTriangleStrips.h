#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// Triangles in strips, as the renderer draws them. Model files mark in their strips where a triangle does not
// follow from the one before: each index has flags.
struct BFTriangleStrips {
    enum Flag : std::uint8_t { kRestart = 4, kReversed = 8 };

    // Numbers from files may not fit together.
    bool IsSound() const;

    // A new strip at each mark. Joined, all become one, held together by triangles without area.
    BFTriangleStrips Split(std::span<const std::uint8_t> flags) const;
    BFTriangleStrips SplitAndJoin(std::span<const std::uint8_t> flags) const;
    // For older files: triangles without area at each mark. Nothing when the marks can't be.
    std::optional<BFTriangleStrips> Repeat(std::span<const std::uint8_t> flags) const;

    std::vector<std::uint32_t> lengths; // of the strips
    std::vector<std::uint32_t> indices; // one strip after the other

    friend bool operator==(const BFTriangleStrips&, const BFTriangleStrips&) = default;
};
