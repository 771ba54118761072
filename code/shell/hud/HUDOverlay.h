#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector2.h"
#include "common/code/ui/BFArea.h"

#include <memory>

class BFComponentModel;
struct BFVector3;

// A picture at a point in the world, with a constant size on screen.
class HUDOverlay {
public:
    HUDOverlay();
    virtual ~HUDOverlay();
    HUDOverlay(HUDOverlay&&) noexcept;
    HUDOverlay& operator=(HUDOverlay&&) noexcept;

    // The piece is a part of the picture, from 0 to 1. Sizes are in pixels.
    void SetupSingle(const BFString& picture, const BFVector2& size, const BFArea& piece)
    {
        SetUpQuads(1, picture, size, piece);
    }
    void SetPiece(const BFArea& piece) { mPiece = piece; }
    void SetColor(const BFColor& colour) { mColour = Fade(colour); }
    void Draw(const BFVector3& point, const BFVector2& offset = {}); // does nothing if out of view

protected:
    static BFColor Fade(BFColor colour);
    void SetUpQuads(std::uint32_t count, const BFString& picture, const BFVector2& size, const BFArea& piece);
    virtual void PutQuads(const BFVector2& offset) { PutQuad(0, offset, mSize.x, mPiece, mColour); }
    void PutQuad(std::uint32_t quad, const BFVector2& offset, float width, const BFArea& piece,
                 const BFColor& colour);

    std::unique_ptr<BFComponentModel> mModel;
    BFVector2 mSize;

private:
    bool TestInView(const BFVector3& point); // also sets mPlace

    BFArea mPiece = {0, 0, 1, 1};
    BFVector2 mPlace;
    BFColor mColour = {1, 1, 1, 1};
};

// Adds a bar that fills from the left.
class HUDProgressOverlay : public HUDOverlay {
public:
    void Setup(const BFString& picture, const BFVector2& size, const BFArea& piece, const BFArea& bar);
    void SetBarColor(const BFColor& colour) { mBarColour = Fade(colour); }
    void SetFill(float part) { mFill = part; } // from 0 to 1

private:
    void PutQuads(const BFVector2& offset) override;

    BFArea mBar = {0, 0, 1, 1};
    BFColor mBarColour = {1, 1, 1, 1};
    float mFill = 0;
};
