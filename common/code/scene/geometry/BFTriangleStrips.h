#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

// Triangle strips for the renderer. In model files, each index also has flags, which mark where a new strip
// begins and which strips are reversed.
struct BFTriangleStrips {
    enum Flag : std::uint8_t { kRestart = 4, kReversed = 8 };

    // Returns false if the strips are longer than the list of indices, which damaged files can cause.
    bool IsSound() const;

    // These start a new strip at each mark. SplitAndJoin then connects them all with degenerate triangles.
    BFTriangleStrips Split(std::span<const std::uint8_t> flags) const;
    BFTriangleStrips SplitAndJoin(std::span<const std::uint8_t> flags) const;
    // For older files: inserts degenerate triangles at each mark. Returns nothing if the marks are invalid.
    std::optional<BFTriangleStrips> Repeat(std::span<const std::uint8_t> flags) const;

    std::vector<std::uint32_t> lengths; // number of indices in each strip
    std::vector<std::uint32_t> indices; // one strip after the other

    friend bool operator==(const BFTriangleStrips&, const BFTriangleStrips&) = default;
};
