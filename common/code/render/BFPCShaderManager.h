#pragma once

#include "common/code/core/BFRef.h"

#include <span>
#include <vector>

class BFPCPrimitive;
struct BFPCMaterialDescEx;

// Makes the materials. Whoever asks for one that looks like an earlier one gets that.
class BFPCShaderManager {
public:
    // Makes a material of one kind, which copies the description.
    using Create = BFRef<BFPCPrimitive> (*)(const BFPCMaterialDescEx& desc);

    // By the number of the kind; see ChooseKind.
    explicit BFPCShaderManager(std::span<const Create> kinds);
    ~BFPCShaderManager();
    BFPCShaderManager(const BFPCShaderManager&) = delete;
    BFPCShaderManager& operator=(const BFPCShaderManager&) = delete;

    BFRef<BFPCPrimitive> GetShader(const BFPCMaterialDescEx& desc);
    static void Forget(const BFPCPrimitive& material); // nobody holds it any more

    static constexpr int kFallbackKind = 0; // for what no kind can draw; that is reported, too
    static int ChooseKind(const BFPCMaterialDescEx& desc);

private:
    struct Shared {
        int kind;
        BFPCPrimitive* material;
    };
    std::span<const Create> mKinds;
    std::vector<Shared> mMaterials;
};
