#pragma once

#include "common/code/core/BFPixel.h"

#include <functional>
#include <span>

// Gives an image another size. Each new pixel is the mean of the old ones around its place, weighted by a
// Blackman window.
class BFImageResampler {
public:
    using Progress = std::function<bool(int percent)>; // false aborts

    explicit BFImageResampler(Progress progress = nullptr) : mProgress(std::move(progress)) {}

    // The destination, or null when aborted; it is then untouched.
    BFPixel* Resize(std::span<const BFPixel> source, std::uint32_t sourceWidth, std::uint32_t sourceHeight,
                    std::span<BFPixel> destination, std::uint32_t width, std::uint32_t height) const;

private:
    Progress mProgress;
};
