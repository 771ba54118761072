#include "common/code/render/BFPCShaderVariantMap.h"

#include "common/code/core/BFErrorRecord.h"

void BFPCShaderVariantMap::PreBuildCommonDynLitVertexShaders()
{
    static constexpr std::uint32_t kCommonLights[] = {0x0,     0x1,     0x101,   0x201,  0x10101,
                                                      0x20001, 0x100,   0x200,   0x300,  0x10100,
                                                      0x20100, 0x10200, 0x10000, 0x20000};
    for (const std::uint32_t fog : {0u, kFog}) {
        for (const std::uint32_t common : kCommonLights) {
            const std::uint32_t lights = common | fog;
            if (const BFPCShader shader = Compile(lights)) {
                mShaders.emplace(lights, shader);
            } else if (!mFactory.IsPreparing()) {
                BFErrorRecord("BFPCShader::PreBuildCommonDynLitVertexShaders")
                    << "Couldn't build dynamically lit shader " << mFile << " light combo " << lights << '\n';
            }
        }
    }
}

const BFPCShader& BFPCShaderVariantMap::Find(std::uint32_t lights)
{
    const auto known = mShaders.find(lights);
    // Failures are kept too: retrying every frame would flood the log.
    return known != mShaders.end() ? known->second
                                   : mShaders.emplace(lights, BuildDynLitVertexShader(lights)).first->second;
}

BFPCShader BFPCShaderVariantMap::BuildDynLitVertexShader(std::uint32_t lights)
{
    constexpr std::uint32_t kAllLights = 0xFFFFFF;
    BFPCShader shader = Compile(lights);
    while (!shader) {
        int shift = 0; // halves the most expensive kind of light
        for (const int kind : {8, 16}) {
            shift = lights >> kind & 0xFF ? kind : shift;
        }
        const std::uint32_t count = lights >> shift & 0xFF;
        lights = (lights & ~(0xFFu << shift)) | count / 2 << shift;
        if ((lights & kAllLights) == 0) {
            break;
        }
        shader = Compile(lights);
    }
    return shader;
}

std::string BFPCShaderVariantMap::GetMacros(std::uint32_t lights)
{
    static constexpr const char* kCounts[] = {
        "NUM_DIR_LIGHTS=", "NUM_POINT_LIGHTS=", "NUM_SPOT_LIGHTS=", "NUM_HEMI_LIGHTS="};
    std::string macros = lights & kFog ? "FOG_ON=1" : "FOG_ON=0";
    for (int i = 0; i < 4; ++i) {
        const std::uint32_t count = lights >> 8 * i & 0x3F;
        macros += std::string(" ") + kCounts[i] + std::to_string(count < 10 ? count : 0); // one digit
    }
    return macros;
}
