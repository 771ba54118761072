#pragma once

#include <cstdint>

// Render states of materials, with the values used in files.
struct BFPCStateWords {
    enum Cull : std::uint32_t { kCullNone, kCullClockwise, kCullCounterClockwise };
    enum Blend : std::uint32_t {
        kZero,
        kOne,
        kSrcAlpha,
        kInvSrcAlpha,
        kSrcColor,
        kInvSrcColor,
        kDestColor,
        kInvDestColor,
        kBothSrcAlpha,
        kBothInvSrcAlpha,
        kDestAlpha,
        kInvDestAlpha
    };
    enum Alpha : std::uint32_t { // comparison with the reference
        kNever,
        kLess,
        kEqual,
        kLessEqual,
        kGreater,
        kNotEqual,
        kGreaterEqual,
        kAlways
    };
    enum Depth : std::uint32_t { // not in the order of Alpha
        kDepthNever,
        kDepthAlways,
        kDepthLessEqual,
        kDepthLess,
        kDepthEqual,
        kDepthGreater,
        kDepthNotEqual,
        kDepthGreaterEqual
    };
    enum Address : std::uint32_t { // along u and v
        kWrap,
        kWrapClamp,
        kClampWrap,
        kClamp,
        kMirror,
        kMirrorOnce
    };
    enum Filter : std::uint32_t { // BFRenderer::GetFilterMode chooses one for models
        kPoint,
        kLinear,
        kPointMips,
        kLinearMips = 5,
        kBestMips = 8
    };
};
