#pragma once

#include "common/code/core/BFPixel.h"

#include <functional>
#include <span>

// Resizes an image. Each new pixel is the average of the old ones around it, weighted by a Blackman window.
class BFImageResampler {
public:
    using Progress = std::function<bool(int percent)>; // false aborts

    explicit BFImageResampler(Progress progress = nullptr) : mProgress(std::move(progress)) {}

    // Returns the destination, or null if aborted; the destination is then unchanged.
    BFPixel* Resize(std::span<const BFPixel> source, std::uint32_t sourceWidth, std::uint32_t sourceHeight,
                    std::span<BFPixel> destination, std::uint32_t width, std::uint32_t height) const;

private:
    Progress mProgress;
};
