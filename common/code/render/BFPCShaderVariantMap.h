#pragma once

#include "common/code/render/BFPCShaderFactory.h"

#include <map>

// The vertex shaders that light an object by the lights of the scene: one source of the data tree, made into
// a shader for each number of lights. They are kept by a word: directional lights in bits 0 to 7, point
// lights in 8 to 15, spot lights in 16 to 23, and bit 31 for fog.
class BFPCShaderVariantMap {
public:
    static constexpr std::uint32_t kFog = 1u << 31;

    BFPCShaderVariantMap(BFPCShaderFactory& factory, const char* file, const char* entry)
        : mFactory(factory), mFile(file), mEntry(entry)
    {
    }

    void PreBuildCommonDynLitVertexShaders(); // the combinations that almost every scene needs
    // Made when it is asked for first. Fewer lights shine when that can't be; null: the object can't be
    // drawn.
    const BFPCShader& Find(std::uint32_t lights);

private:
    BFPCShader Compile(std::uint32_t lights)
    {
        return mFactory.CompileVertexShader(mFile, mEntry, GetMacros(lights));
    }
    BFPCShader BuildDynLitVertexShader(std::uint32_t lights);
    static std::string GetMacros(std::uint32_t lights);

    BFPCShaderFactory& mFactory;
    BFString mFile;
    const char* mEntry;
    std::map<std::uint32_t, BFPCShader> mShaders;
};
