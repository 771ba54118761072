#pragma once

#include "platform/graphics/HlslCompiler.h"

#include <sys/types.h>

namespace gfx {

// A process that compiles shaders: glslang crashes on some damaged sources, and the game must not go with it.
// It starts with the first shader and ends with this one.
class ShaderProcess {
public:
    ShaderProcess() = default;
    ~ShaderProcess() { Stop(); }
    ShaderProcess(const ShaderProcess&) = delete;
    ShaderProcess& operator=(const ShaderProcess&) = delete;

    bool Compile(const ShaderSource& source, ShaderCode& code, std::string& messages);

private:
    bool Ask(const std::string& request, std::string& answer);
    bool Start();
    void Stop();

    pid_t mProcess = -1;
    int mSocket = -1;
};

} // namespace gfx
