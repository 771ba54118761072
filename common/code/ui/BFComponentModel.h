#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/BFVector3.h"
#include "common/code/ui/BFArea.h"

#include <span>

class BFDynamicGeometry;
class BFDynamicMesh;

// The quads of a component, or the glyphs of a font, all with one texture. The interface draws nothing else.
// Quads are rewritten in place every frame; only SetUp allocates memory.
//
// Screen coordinates run from 0 at the top left to 1 at the bottom right, whatever the resolution.
class BFComponentModel {
public:
    static constexpr std::uint32_t kMostQuads = 0x7FFF; // two corners each, with 16-bit indices

    struct Look {
        BFString texture; // a file; empty for plain colours
        bool blends = false;
        bool testsAlpha = false;
    };

    BFComponentModel();
    ~BFComponentModel();
    BFComponentModel(const BFComponentModel&) = delete;
    BFComponentModel& operator=(const BFComponentModel&) = delete;

    void SetUp(std::uint32_t quads, const Look& look);
    void ChangeTexture(const BFString& file);
    std::uint16_t GetTextureWidth() const { return mTextureWidth; } // 0 without a texture
    std::uint16_t GetTextureHeight() const { return mTextureHeight; }

    std::uint32_t GetCapacity() const { return std::uint32_t(mColours.size() / 2); }
    void SetPosition(std::uint32_t quad, const BFArea& screen);
    void SetTextureArea(std::uint32_t quad, const BFArea& texture);
    void SetColours(std::uint32_t quad, const BFColor& first, const BFColor& second); // for its two corners
    void SetAllColours(const BFColor& first, const BFColor& second);

    void SetQuadCount(std::uint32_t count); // number of quads to draw
    std::uint32_t GetQuadCount() const;
    void Draw();

private:
    void SetMaterial();

    BFRef<BFDynamicMesh> mMesh;
    Look mLook;
    std::uint16_t mTextureWidth = 0, mTextureHeight = 0;
    // Vertex data of the mesh, two corners per quad.
    BFDynamicGeometry* mGeometry = nullptr;
    std::span<BFVector3> mPositions;
    std::span<BFVector2> mTextureCoordinates;
    std::span<std::uint32_t> mColours;
};
