#pragma once

#include "common/code/render/material/BFPCMaterialDesc.h"

#include <iosfwd>

class BFGeometry;
class BFModelGeometry;
class BFPCPrimitive;
class BFQOBLoader;
struct BFTextureRecord;

// The material and textures of a part of a model, as indices into the tables of its loader.
struct BFSubMeshTextures {
    static constexpr std::uint32_t kNone = ~0u;

    bool Read(std::istream& in, std::uint32_t version);
    bool AreIn(const BFQOBLoader& loader) const; // indices from files may be out of range
    // Describes the material. If its texture is blended, also makes the part draw sorted.
    BFPCMaterialDescEx Describe(BFQOBLoader& loader, std::uint32_t version, BFModelGeometry& geometry) const;

    std::uint32_t material = kNone;
    std::vector<std::uint32_t> list; // the primary texture, then those blended over it
    std::uint32_t darkmap = kNone, bump = kNone, environment = kNone, normal = kNone, specularMask = kNone,
                  selfIllumination = kNone, extra = kNone;
};

// Materials for instances and variants whose baked light differs from that of the model.
void SetHalvesColour(BFGeometry& geometry, bool on);
BFRef<BFPCPrimitive> WithDarkmap(const BFPCPrimitive* material,
                                 const BFTextureRecord& texture); // or null
