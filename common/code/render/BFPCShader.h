#pragma once

#include "platform/graphics/Types.h"

constexpr std::uint32_t kShaderModel2 = 0xFFFF0200; // 2.0, in the format of gfx::Caps

// A shader on the device. Identical ones share an object.
using BFPCShader = std::shared_ptr<gfx::Shader>;

struct BFPCVertexShader {
    BFPCShader plain, fog;
};
struct BFPCPixelShader {
    BFPCShader colour, grey; // grey: for the monochrome view
};
