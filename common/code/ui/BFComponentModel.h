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

// The rectangles ("quads") that a component shows, or the letters of a font, all with one texture. The
// interface draws nothing else. They are written anew for every frame, in place: only SetUp makes room.
//
// Places on the screen run from 0 at the left and top to 1, whatever its size.
class BFComponentModel {
public:
    static constexpr std::uint32_t kMostQuads = 0x7FFF; // two corners each, with 16-bit numbers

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
    void SetColours(std::uint32_t quad, const BFColor& first, const BFColor& second); // of its corners
    void SetAllColours(const BFColor& first, const BFColor& second);

    void SetQuadCount(std::uint32_t count); // how many are drawn
    std::uint32_t GetQuadCount() const;
    void Draw();

private:
    void SetMaterial();

    BFRef<BFDynamicMesh> mMesh;
    Look mLook;
    std::uint16_t mTextureWidth = 0, mTextureHeight = 0;
    // The data of the mesh, two corners a quad.
    BFDynamicGeometry* mGeometry = nullptr;
    std::span<BFVector3> mPositions;
    std::span<BFVector2> mTextureCoordinates;
    std::span<std::uint32_t> mColours;
};
