#pragma once

#include "platform/graphics/HlslCompiler.h"

#include <sys/types.h>

namespace gfx {

// Compiles shaders in a child process, because glslang crashes on some damaged sources. The process starts
// with the first shader and ends with this object.
class ShaderProcess {
public:
    ShaderProcess() = default;
    ~ShaderProcess() { Stop(); }
    ShaderProcess(const ShaderProcess&) = delete;
    ShaderProcess& operator=(const ShaderProcess&) = delete;

    bool Compile(const ShaderSource& source, ShaderCode& code, std::string& messages);
    // Compile in two steps, which lets several processes work at once.
    bool Begin(const ShaderSource& source);
    bool Finish(ShaderCode& code, std::string& messages);

private:
    bool Start();
    void Stop();

    Stage mStage = Stage::Vertex;
    std::string mKeptFile, mKept; // cache file of the current source, and its content if there is any
    pid_t mProcess = -1;
    int mSocket = -1;
};

} // namespace gfx
