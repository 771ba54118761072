#pragma once

#include "platform/graphics/HlslCompiler.h"

namespace gfx {

// Translates a compiled shader to GLSL, without the version line, and fills the constant table. The text
// needs the array gfx_Device (GLPrograms.h) and, in the pixel stage, the macros FOG and ALPHA_PASSES.
bool TranslateSpirv(std::span<const std::uint32_t> spirv, const ShaderSource& source, ShaderCode& code,
                    std::string& messages);

} // namespace gfx
