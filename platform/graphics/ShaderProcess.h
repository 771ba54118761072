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
    // The same in two steps, so that several processes work at once.
    bool Begin(const ShaderSource& source);
    bool Finish(ShaderCode& code, std::string& messages);

private:
    bool Start();
    void Stop();

    Stage mStage = Stage::Vertex; // of what it works on
    std::string mKeptFile, mKept; // its answer, when another program has asked before
    pid_t mProcess = -1;
    int mSocket = -1;
};

} // namespace gfx
