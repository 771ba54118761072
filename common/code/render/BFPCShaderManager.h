#pragma once

#include "common/code/core/BFRef.h"

#include <span>
#include <vector>

class BFPCPrimitive;
struct BFPCMaterialDescEx;

// Creates materials. Those that look the same are shared.
class BFPCShaderManager {
public:
    // Creates a material of one kind from a copy of the description.
    using Create = BFRef<BFPCPrimitive> (*)(const BFPCMaterialDescEx& desc);

    // `kinds` is indexed by kind number; see ChooseKind.
    explicit BFPCShaderManager(std::span<const Create> kinds);
    ~BFPCShaderManager();
    BFPCShaderManager(const BFPCShaderManager&) = delete;
    BFPCShaderManager& operator=(const BFPCShaderManager&) = delete;

    BFRef<BFPCPrimitive> GetShader(const BFPCMaterialDescEx& desc);
    static void Forget(const BFPCPrimitive& material); // called by the material's destructor

    static constexpr int kFallbackKind = 0; // if no kind fits; unknown texture combinations are logged
    static int ChooseKind(const BFPCMaterialDescEx& desc);

private:
    struct Shared {
        int kind;
        BFPCPrimitive* material;
    };
    std::span<const Create> mKinds;
    std::vector<Shared> mMaterials;
};
