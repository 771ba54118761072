#define ENABLE_HLSL // else glslang's header hides part of the library
#include "platform/graphics/HlslCompiler.h"

#include "platform/graphics/SpirvTranslator.h"

#include <glslang/Public/ResourceLimits.h>
#include <glslang/Public/ShaderLang.h>
#include <glslang/SPIRV/GlslangToSpv.h>
#include <glslang/SPIRV/spirv.hpp>

namespace gfx {
namespace {

constexpr int kDialect = 100; // the language version that glslang expects for HLSL

// SPIRV-Cross swaps rows and columns of a matrix once it is multiplied by a number or another matrix, also in
// sums. A plain product becomes the same "*" in GLSL, but without that bug.
void MakePlainProducts(std::vector<std::uint32_t>& spirv)
{
    constexpr std::size_t kHeader = 5;
    for (std::size_t at = kHeader; at < spirv.size(); at += spirv[at] >> spv::WordCountShift) {
        const std::uint32_t operation = spirv[at] & spv::OpCodeMask;
        if (operation == spv::OpMatrixTimesScalar || operation == spv::OpMatrixTimesMatrix) {
            spirv[at] += spv::OpFMul - operation;
        }
    }
}

bool CompileToSpirv(const ShaderSource& source, std::vector<std::uint32_t>& spirv, std::string& messages)
{
    constexpr auto kRules = EShMessages(EShMsgSpvRules | EShMsgVulkanRules | EShMsgReadHlsl |
                                        EShMsgHlslOffsets | EShMsgHlslDX9Compatible);
    [[maybe_unused]] static const bool started = glslang::InitializeProcess();

    const EShLanguage language = source.stage == Stage::Vertex ? EShLangVertex : EShLangFragment;
    const char* text = source.hlsl.data();
    const int length = int(source.hlsl.size());
    glslang::TShader shader(language);
    shader.setStringsWithLengths(&text, &length, 1);
    shader.setPreamble(source.defines.c_str());
    shader.setEntryPoint(source.entry.c_str());
    shader.setSourceEntryPoint(source.entry.c_str());
    shader.setEnvInput(glslang::EShSourceHlsl, language, glslang::EShClientVulkan, kDialect);
    shader.setEnvClient(glslang::EShClientVulkan, glslang::EShTargetVulkan_1_0);
    shader.setEnvTarget(glslang::EShTargetSpv, glslang::EShTargetSpv_1_0);
    shader.setEnvTargetHlslFunctionality1(); // keeps the semantics' names, which link the stages
    shader.setAutoMapBindings(true);
    shader.setAutoMapLocations(true);
    if (!shader.parse(GetDefaultResources(), kDialect, false, kRules)) {
        messages = shader.getInfoLog();
        return false;
    }
    glslang::TProgram program;
    program.addShader(&shader);
    if (!program.link(kRules) || !program.mapIO()) {
        messages = program.getInfoLog();
        return false;
    }
    glslang::SpvOptions options;
    // SPIRV-Cross silently mistranslates the optimised light loops.
    options.disableOptimizer = true;
    glslang::GlslangToSpv(*program.getIntermediate(language), spirv, &options);
    MakePlainProducts(spirv);
    return true;
}

} // namespace

bool CompileHlsl(const ShaderSource& source, ShaderCode& code, std::string& messages)
{
    std::vector<std::uint32_t> spirv;
    return CompileToSpirv(source, spirv, messages) && TranslateSpirv(spirv, source, code, messages);
}

} // namespace gfx
