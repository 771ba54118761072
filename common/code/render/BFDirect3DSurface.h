#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/view/BFSurface.h"

class BFDirect3DRenderer;

// A surface with copies in system and video memory.
class BFDirect3DSurface final : public BFSurface {
public:
    BFDirect3DSurface(BFSurfaceManager& manager, BFDirect3DRenderer& renderer)
        : BFSurface(manager), mRenderer(renderer)
    {
    }

    gfx::Texture* GetTexture() const override { return mTexture.get(); }
    BFColor GetPixel(std::uint32_t x, std::uint32_t y) override; // black for render targets

    // Takes pixels in the surface's format, without padding between rows. For a volume, `face` is the slice.
    void SetPixels(std::uint32_t level, std::size_t face, std::span<const std::uint8_t> pixels);

    // These fill a surface of format A8 or A8R8G8B8 with a lookup table for shaders.
    static void Generate2DAttenMap(BFSurface& surface); // squared distance from the centre
    static void Generate1DAttenMap(BFSurface& surface);
    static void Generate2DFalloffMap(BFSurface& surface); // 1 at the centre, 0 at the edges
    static void Generate2DSquareFalloffMap(BFSurface& surface);
    static void Generate1DSpecularPowerMap(BFSurface& surface, float power, float scale);
    static void Generate1DFresnelMap(BFSurface& surface, float exponent, float bias);
    // Smooth noise between `low` and `high`, mirrored every `size` pixels. `scale`: noise units per pixel.
    static void Generate3DNoise(BFSurface& volume, int size, float scale, float low, float high,
                                float contrast);
    static void GenerateHighlight(BFSurface& cube, const BFVector3& direction); // brightest in that direction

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

    bool LoadImageOrFallBack(std::size_t face);
    bool LoadImages(); // also takes size, flags and format from them
    std::size_t GetFaceCount() const { return Has(kCube) ? 6 : mDepth; }
    Bytes& GetLevel(std::uint32_t level, std::size_t face) { return mLevels[face * mLevelCount + level]; }
    void Write(std::uint32_t level, std::size_t face);

    BFDirect3DRenderer& mRenderer;
    std::vector<Bytes> mLevels; // system copy, grouped by face
    std::unique_ptr<gfx::Texture> mTexture;
};
