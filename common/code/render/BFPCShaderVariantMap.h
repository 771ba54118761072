#pragma once

#include "common/code/render/BFPCShaderFactory.h"

#include <map>

// Vertex shaders for objects lit by the scene's lights: one file in the data tree, compiled for each
// combination of light counts. The key holds the number of directional lights in bits 0 to 7, of point lights
// in 8 to 15 and of spot lights in 16 to 23; bit 31 is fog.
class BFPCShaderVariantMap {
public:
    static constexpr std::uint32_t kFog = 1u << 31;

    BFPCShaderVariantMap(BFPCShaderFactory& factory, const char* file, const char* entry)
        : mFactory(factory), mFile(file), mEntry(entry)
    {
    }

    void PreBuildCommonDynLitVertexShaders(); // compiles what almost every scene needs
    // Compiles missing variants on demand, with fewer lights if that fails. Null: the object can't be drawn.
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
