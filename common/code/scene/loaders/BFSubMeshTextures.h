#pragma once

#include "common/code/render/material/BFPCMaterialDesc.h"

#include <iosfwd>

class BFGeometry;
class BFModelGeometry;
class BFPCPrimitive;
class BFQOBLoader;
struct BFTextureRecord;

// What a part of a model is drawn with: places in the tables of its loader.
struct BFSubMeshTextures {
    static constexpr std::uint32_t kNone = ~0u;

    bool Read(std::istream& in, std::uint32_t version);
    bool AreIn(const BFQOBLoader& loader) const; // numbers from files may point anywhere
    // The material. What the texture says decides how the part is sorted, too.
    BFPCMaterialDescEx Describe(BFQOBLoader& loader, std::uint32_t version, BFModelGeometry& geometry) const;

    std::uint32_t material = kNone;
    std::vector<std::uint32_t> list; // one texture over the other
    std::uint32_t darkmap = kNone, bump = kNone, environment = kNone, normal = kNone, specularMask = kNone,
                  selfIllumination = kNone, extra = kNone;
};

// For models that differ from the one in the file.
void SetHalvesColour(BFGeometry& geometry, bool on);
BFRef<BFPCPrimitive> WithDarkmap(const BFPCPrimitive* material,
                                 const BFTextureRecord& texture); // may be null
