#pragma once

#include "common/code/core/BFString.h"
#include "common/code/scene/geometry/BFPolygonalGeometry.h"
#include "common/code/scene/view/BFRenderer.h"

// A part of a skinned model.
class BFSkinnedGeometry : public BFPolygonalGeometryEx {
public:
    explicit BFSkinnedGeometry(std::uint32_t omissions = 0)
        : BFPolygonalGeometryEx(kSkinned, omissions),
          mIsSkinnedByShader(BFRenderer::Get() && BFRenderer::Get()->CanSkinVertices())
    {
    }
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override
    {
        return BFRef<BFGeometry>::Take(new BFSkinnedGeometry(*this, shareMask));
    }

    BFString mTextureName;   // key for replacing it, see CharacterLoader::Textures
    bool mIsSkinnedByShader; // its material uses the skinning shader

private:
    BFSkinnedGeometry(const BFSkinnedGeometry& source, std::uint32_t shareMask)
        : BFPolygonalGeometryEx(source, shareMask), mTextureName(source.mTextureName),
          mIsSkinnedByShader(source.mIsSkinnedByShader)
    {
    }
};
