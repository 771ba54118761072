#include "platform/graphics/ShaderProcess.h"

#include <algorithm>
#include <map>
#include <thread>

namespace gfx {
namespace {

// Kept until the process ends, because all shaders are requested again after a device reset.
std::map<ShaderSource, ShaderCode>& GetCompiled()
{
    static std::map<ShaderSource, ShaderCode> compiled;
    return compiled;
}

} // namespace

bool CompileShader(const ShaderSource& source, ShaderCode& code, std::string& messages)
{
    static ShaderProcess compiler;

    auto known = GetCompiled().find(source);
    if (known == GetCompiled().end()) {
        ShaderCode fresh;
        if (!compiler.Compile(source, fresh, messages)) {
            return false;
        }
        known = GetCompiled().emplace(source, std::move(fresh)).first;
    }
    code = known->second;
    return true;
}

bool CompileShader(std::string_view hlsl, std::string_view entry, Stage stage, std::span<const Macro> macros,
                   ShaderCode& code, std::string& messages)
{
    ShaderSource source{stage, std::string(entry), {}, std::string(hlsl)};
    for (const auto& [name, value] : macros) {
        source.defines.append("#define ").append(name).append(" ").append(value).append("\n");
    }
    return CompileShader(source, code, messages);
}

void PrepareShaders(std::span<const ShaderSource> sources)
{
    std::vector<const ShaderSource*> fresh;
    for (const ShaderSource& source : sources) {
        if (GetCompiled().try_emplace(source).second) {
            fresh.push_back(&source);
        }
    }
    // Each process compiles one source at a time. Failures aren't kept: CompileShader reports the reason.
    const std::size_t count = std::min<std::size_t>(std::thread::hardware_concurrency(), fresh.size());
    std::vector<ShaderProcess> processes(count);
    for (std::size_t i = 0; i < fresh.size() + count; ++i) {
        ShaderProcess& process = processes[i % count];
        if (i >= count) {
            const auto place = GetCompiled().find(*fresh[i - count]);
            std::string messages;
            if (!process.Finish(place->second, messages)) {
                GetCompiled().erase(place);
            }
        }
        if (i < fresh.size()) {
            process.Begin(*fresh[i]);
        }
    }
}

} // namespace gfx
