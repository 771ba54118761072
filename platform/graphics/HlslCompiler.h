#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

struct ShaderSource {
    Stage stage = Stage::Vertex;
    std::string entry, defines, hlsl;
    auto operator<=>(const ShaderSource&) const = default;
};

// Damaged sources may crash it: others use CompileShader, which calls it in a process of its own.
bool CompileHlsl(const ShaderSource& source, ShaderCode& code, std::string& messages);

} // namespace gfx
