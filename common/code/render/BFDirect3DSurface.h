#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/view/BFSurface.h"

class BFDirect3DRenderer;

// A surface with its copies for the device.
class BFDirect3DSurface final : public BFSurface {
public:
    BFDirect3DSurface(BFSurfaceManager& manager, BFDirect3DRenderer& renderer)
        : BFSurface(manager), mRenderer(renderer)
    {
    }

    gfx::Texture* GetTexture() const override { return mTexture.get(); }
    BFColor GetPixel(std::uint32_t x, std::uint32_t y) override; // of a render target: black

    // In the format of the surface, without gaps between the rows. A volume has slices in place of faces.
    void SetPixels(std::uint32_t level, std::size_t face, std::span<const std::uint8_t> pixels);

    // Tables that shaders look up, in surfaces of format A8 or A8R8G8B8.
    static void Generate2DAttenMap(BFSurface& surface); // the square of the distance from the middle
    static void Generate1DAttenMap(BFSurface& surface);
    static void Generate2DFalloffMap(BFSurface& surface); // from 1 in the middle to 0 at the border
    static void Generate2DSquareFalloffMap(BFSurface& surface);
    static void Generate1DSpecularPowerMap(BFSurface& surface, float power, float scale);
    static void Generate1DFresnelMap(BFSurface& surface, float exponent, float bias);
    // Soft hills between two values, mirrored after so many pixels; the scale is that of the noise.
    static void Generate3DNoise(BFSurface& volume, int size, float scale, float low, float high,
                                float contrast);
    static void GenerateHighlight(BFSurface& cube, const BFVector3& direction); // brightest there

protected:
    std::uint32_t GetLargestSide() const override;
    void ChooseFormat() override;
    void UploadLevel(std::uint32_t level, std::size_t face) override;
    bool HasSystemCopy() const override { return Has(kRenderTarget) || !mLevels.empty(); }
    bool CreateSystemCopy() override;
    void ReleaseSystemCopy() override { mLevels.clear(); }
    gfx::Result CreateVideoCopy() override;
    void UploadSystemCopy() override;
    void ReleaseVideoCopy() override;
    void TakeVideoCopy(BFSurface& other) override;

private:
    friend class BFDirect3DSurfaceManager;
    using Bytes = std::vector<std::uint8_t>;

    bool LoadImages(); // and what they say about the surface
    std::size_t GetFaceCount() const { return Has(kCube) ? 6 : mDepth; }
    Bytes& GetLevel(std::uint32_t level, std::size_t face) { return mLevels[face * mLevelCount + level]; }
    void Write(std::uint32_t level, std::size_t face);

    BFDirect3DRenderer& mRenderer;
    std::vector<Bytes> mLevels; // the system copy, face after face
    std::unique_ptr<gfx::Texture> mTexture;
};
