#include "platform/graphics/ShaderProcess.h"

#include <map>

namespace gfx {

bool CompileShader(std::string_view hlsl, std::string_view entry, Stage stage, std::span<const Macro> macros,
                   ShaderCode& code, std::string& messages)
{
    // Kept as long as the process: after a device reset everything is asked for again.
    static std::map<ShaderSource, ShaderCode> compiled;
    static ShaderProcess compiler;

    ShaderSource source{stage, std::string(entry), {}, std::string(hlsl)};
    for (const auto& [name, value] : macros) {
        source.defines.append("#define ").append(name).append(" ").append(value).append("\n");
    }
    auto known = compiled.find(source);
    if (known == compiled.end()) {
        ShaderCode fresh;
        if (!compiler.Compile(source, fresh, messages)) {
            return false;
        }
        known = compiled.emplace(std::move(source), std::move(fresh)).first;
    }
    code = known->second;
    return true;
}

} // namespace gfx
