#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

// Damaged sources can crash this. Use CompileShader instead, which runs it in a separate process.
bool CompileHlsl(const ShaderSource& source, ShaderCode& code, std::string& messages);

} // namespace gfx
