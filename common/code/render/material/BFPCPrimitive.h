#pragma once

#include "common/code/core/BFCounted.h"
#include "common/code/core/BFVector2.h"
#include "common/code/render/material/BFMaterialProperties.h"

class BFPCBatch;
class BFString;
class BFSurface;
struct BFPCMaterialDescEx;

// A material, shared by all nodes that look the same. The renderer creates materials from a BFPCMaterialDesc.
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
    BFColor GetOwnColour() const // written to the vertices if kHasColour is set
    {
        BFColor colour = mColor;
        return Has(kHalvesColour) ? HalveColour(colour) : colour;
    }

    virtual BFSurface* GetPrimaryTexture() const { return nullptr; }
    virtual const BFString* GetPropertyText() const { return nullptr; } // stored with the primary texture
    virtual bool IsAnimated() const { return false; }                   // its image has frames or moves
    virtual bool HasDarkmap() const { return false; }                   // baked lighting
    virtual void Prepare() {} // called after a change of the material

    // To create a similar material, change this description and pass it to the renderer.
    virtual void WriteToDesc(BFPCMaterialDescEx&) const {}
    virtual bool Matches(const BFPCMaterialDescEx&) const { return false; } // whether the description fits

    // These change the material for all of its users.
    virtual void SetPrimaryTexture(BFSurface*) {}
    virtual void SetColor(const BFColor&) {} // only for effect materials
    virtual void SetBumpMatrix(const std::array<float, 4>&) {}
    virtual void SetLuminanceScale(float) {}
    virtual void SetLuminanceOffset(float) {}
    struct Effect {                   // changed by effects every frame
        std::uint32_t mode = 0;       // pass of highlights and shadows; overlays are only drawn at 0
        BFVector2 shift{};            // offset of the heat haze
        float density = 4;            // noise density in the motion view
        bool reversesCulling = false; // while a shadow map is drawn
        int quality = 0;              // added to the shadow quality, which depends on the shadow's size
    };
    Effect mEffect;

    virtual void Draw(BFPCBatch&, int) const {} // category: 0 level, 1 characters, 2 effects, 3 interface

protected:
    std::uint32_t mStateFlags = kTestsDepth | kWritesDepth;
    BFMaterialProperties mMaterial;
    BFColor mColor = {0, 0, 0, 1};
};
