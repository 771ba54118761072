#pragma once

#include "platform/graphics/Types.h"

constexpr std::uint32_t kShaderModel2 = 0xFFFF0200; // 2.0, as devices tell their versions

// A shader of the device. It knows its constants by name; all who asked for an equal one hold the same.
using BFPCShader = std::shared_ptr<gfx::Shader>;

struct BFPCVertexShader {
    BFPCShader plain, fog;
};
struct BFPCPixelShader {
    BFPCShader colour, grey; // the second is for the monochrome view
};
