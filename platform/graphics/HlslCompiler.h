#pragma once

#include "platform/graphics/Types.h"

namespace gfx {

// Damaged sources may crash it: others use CompileShader, which calls it in a process of its own.
bool CompileHlsl(const ShaderSource& source, ShaderCode& code, std::string& messages);

} // namespace gfx
