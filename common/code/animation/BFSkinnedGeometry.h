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

    BFString mTextureName;   // by which the texture of the part can be replaced
    bool mIsSkinnedByShader; // else its vertices are moved here

private:
    BFSkinnedGeometry(const BFSkinnedGeometry& source, std::uint32_t shareMask)
        : BFPolygonalGeometryEx(source, shareMask), mTextureName(source.mTextureName),
          mIsSkinnedByShader(source.mIsSkinnedByShader)
    {
    }
};
