#pragma once

#include "common/code/core/BFCounted.h"
#include "common/code/core/BFVector2.h"
#include "common/code/render/material/BFMaterialProperties.h"

class BFPCBatch;
class BFString;
class BFSurface;
struct BFPCMaterialDescEx;

// A material: what a batch of triangles is drawn with. All nodes that look the same share one. The renderer
// makes them from descriptions: see BFPCMaterialDesc.
class BFPCPrimitive : public BFCounted {
public:
    enum State : std::uint32_t {
        kPrivate = 1, // never shared
        kBlends = 2,
        kTestsAlpha = 4,
        kTestsDepth = 8,
        kWritesDepth = 0x10,
        kHasColour = 0x20,
        kHalvesColour = 0x40
    };
    bool Has(State state) const { return mStateFlags & state; }
    bool IsPrivate() const { return Has(kPrivate); }
    const BFMaterialProperties& GetProperties() const { return mMaterial; }
    BFColor GetOwnColour() const // of vertices, when it has one
    {
        BFColor colour = mColor;
        return Has(kHalvesColour) ? HalveColour(colour) : colour;
    }

    virtual BFSurface* GetPrimaryTexture() const { return nullptr; }
    virtual const BFString* GetPropertyText() const { return nullptr; } // of the image of the primary texture
    virtual bool IsAnimated() const { return false; }                   // the same image has frames or moves
    virtual bool HasDarkmap() const { return false; }                   // light that is painted on
    virtual void Prepare() {}                                           // after a change

    // For who wants another one much like it: changes the description and asks the renderer.
    virtual void WriteToDesc(BFPCMaterialDescEx&) const {}
    virtual bool Matches(const BFPCMaterialDescEx&) const { return false; } // would be made from it

    // These change the material for all who hold it.
    virtual void SetPrimaryTexture(BFSurface*) {}
    virtual void SetColor(const BFColor&) {} // of the materials of effects
    virtual void SetBumpMatrix(const std::array<float, 4>&) {}
    virtual void SetLuminanceScale(float) {}
    virtual void SetLuminanceOffset(float) {}
    struct Effect {                   // what effects change from frame to frame
        std::uint32_t mode = 0;       // of highlights and shadow passes; an overlay is off when it is not 0
        BFVector2 shift{};            // of hot air
        float density = 4;            // of the noise in the motion view
        bool reversesCulling = false; // while a shadow map is drawn
        int quality = 0;              // added to that of shadows, which depends on their size
    };
    Effect mEffect;

    virtual void Draw(BFPCBatch&, int) const {
    } // in a category: 0 level, 1 characters, 2 effects, 3 interface

protected:
    std::uint32_t mStateFlags = kTestsDepth | kWritesDepth;
    BFMaterialProperties mMaterial;
    BFColor mColor = {0, 0, 0, 1};
};
