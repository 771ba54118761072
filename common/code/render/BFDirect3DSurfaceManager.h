#pragma once

#include "common/code/scene/view/BFSurfaceManager.h"

class BFDirect3DRenderer;
class BFDirect3DSurface;

class BFDirect3DSurfaceManager final : public BFSurfaceManager {
public:
    explicit BFDirect3DSurfaceManager(BFDirect3DRenderer& renderer) : mRenderer(renderer) {}

    void ResizeScreenTargets(); // call after the back buffer's size has changed

protected:
    BFRef<BFSurface> CreateTextureFromFile(const BFString& name, const BFString& path, Type type) override;
    BFRef<BFSurface> CreateCubeTexture(const BFString& name, const Faces& paths, Type type) override;
    void ReloadTexture(BFSurface& texture) override;
    BFRef<BFSurface> CreateProcedural(const BFString& name, std::uint32_t size, const BFVector3& direction,
                                      Type type) override;
    BFRef<BFSurface> CreateScratch(std::uint32_t width, std::uint32_t height, std::uint32_t depth, Type type,
                                   Format format, std::uint32_t levelCount) override;
    BFRef<BFSurface> CreateRenderTargetSurface(std::uint32_t width, std::uint32_t height, bool screenRelative,
                                               Type type, Format format) override;

private:
    BFRef<BFDirect3DSurface> Create(const BFString& name, Type type, std::uint32_t flags);
    BFRef<BFDirect3DSurface> CreateBlank(std::uint32_t width, std::uint32_t height, Type type, Format format,
                                         std::uint32_t flags);

    BFDirect3DRenderer& mRenderer;
    bool mLinking = false;
};
