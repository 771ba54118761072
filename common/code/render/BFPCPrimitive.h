#pragma once

#include "common/code/render/BFMaterialProperties.h"

class BFString;
class BFSurface;
struct BFPCMaterialDescEx;

// A material: what a batch of triangles is drawn with. All nodes that look the same share one.
class BFPCPrimitive {
public:
    virtual ~BFPCPrimitive() = default;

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
    virtual bool HasDarkmap() const { return false; }                   // light that is painted on
    virtual void WriteToDesc(BFPCMaterialDescEx&) const {}              // from which the same one is made
    virtual void Prepare() {}                                           // after a change

    void AddRef() { ++mRefCount; }
    void DropRef()
    {
        if (--mRefCount == 0) {
            delete this;
        }
    }

protected:
    std::uint32_t mStateFlags = kTestsDepth | kWritesDepth;
    BFMaterialProperties mMaterial;
    BFColor mColor = {0, 0, 0, 1};

private:
    std::uint32_t mRefCount = 1;
};
