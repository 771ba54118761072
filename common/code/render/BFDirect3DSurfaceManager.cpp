#include "common/code/render/BFDirect3DSurfaceManager.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <algorithm>
#include <cmath>

BFRef<BFDirect3DSurface> BFDirect3DSurfaceManager::Create(const BFString& name, Type type,
                                                          std::uint32_t flags)
{
    if (type == Type::Any) {
        BFErrorRecord("BFDirect3DSurfaceManager::Create")
            << "Peformance type not set for surface [" << name << "]\n";
        type = Type::Level;
    }
    auto surface = BFRef<BFDirect3DSurface>::Take(new BFDirect3DSurface(*this, mRenderer));
    surface->mName = name;
    surface->mType = type;
    surface->mFlags |= flags;
    return surface;
}

BFRef<BFDirect3DSurface> BFDirect3DSurfaceManager::CreateBlank(std::uint32_t width, std::uint32_t height,
                                                               Type type, Format format, std::uint32_t flags)
{
    BFRef<BFDirect3DSurface> surface = Create("", type, flags);
    surface->mWidth = width;
    surface->mHeight = height;
    surface->mFormat = format == Format::Default ? Format::A8R8G8B8 : format;
    return surface;
}

BFRef<BFSurface> BFDirect3DSurfaceManager::CreateTextureFromFile(const BFString& name, const BFString& path,
                                                                 Type type)
{
    const BFRef<BFDirect3DSurface> texture = Create(name, type, 0);
    texture->mPaths = {path};
    if (!texture->LoadImages()) {
        return {};
    }
    // Linked textures have no linked texture themselves, which ends the recursion if two name each other.
    const BFString& text = texture->GetImageInfo().mText;
    if (text.Contains("thermal") && !mLinking) {
        mLinking = true;
        texture->SetLinkedTexture(GetTexture(text, type));
        mLinking = false;
    }
    return texture;
}

BFRef<BFSurface> BFDirect3DSurfaceManager::CreateCubeTexture(const BFString& name, const Faces& paths,
                                                             Type type)
{
    const BFRef<BFDirect3DSurface> texture = Create(name, type, BFSurface::kCube);
    texture->mPaths.assign(paths.begin(), paths.end());
    if (!texture->LoadImages()) {
        return {};
    }
    return texture;
}

void BFDirect3DSurfaceManager::ReloadTexture(BFSurface& texture)
{
    mRenderer.GetTextureMemory().Release(texture);
    static_cast<BFDirect3DSurface&>(texture).LoadImages();
}

BFRef<BFSurface> BFDirect3DSurfaceManager::CreateProcedural(const BFString& name, std::uint32_t size,
                                                            const BFVector3& direction, Type type)
{
    const BFRef<BFDirect3DSurface> cube = CreateBlank(
        size, size, type, Format::Default, BFSurface::kHasNoFile | BFSurface::kProcedural | BFSurface::kCube);
    cube->mName = name;
    BFDirect3DSurface::GenerateHighlight(*cube, direction);
    return cube;
}

BFRef<BFSurface> BFDirect3DSurfaceManager::CreateScratch(std::uint32_t width, std::uint32_t height,
                                                         std::uint32_t depth, Type type, Format format,
                                                         std::uint32_t levelCount)
{
    const BFRef<BFDirect3DSurface> surface = CreateBlank(width, height, type, format, BFSurface::kHasNoFile);
    surface->SetFlag(BFSurface::kVolume, depth > 0);
    surface->mDepth = std::max(1u, depth);
    surface->SetFlag(BFSurface::kHasMipLevels, levelCount > 1);
    surface->mLevelCount = levelCount;
    return surface;
}

BFRef<BFSurface> BFDirect3DSurfaceManager::CreateRenderTargetSurface(std::uint32_t width,
                                                                     std::uint32_t height,
                                                                     bool screenRelative, Type type,
                                                                     Format format)
{
    const BFRef<BFDirect3DSurface> target =
        CreateBlank(width, height, type, format, BFSurface::kRenderTarget);
    if (screenRelative) {
        target->SetFlag(BFSurface::kScreenRelative);
        target->mScaleX = float(width) / float(mRenderer.GetBackBufferWidth());
        target->mScaleY = float(height) / float(mRenderer.GetBackBufferHeight());
    }
    return target;
}

void BFDirect3DSurfaceManager::ResizeScreenTargets()
{
    for (BFSurface* const surface : GetSurfaces()) {
        if (surface->Has(BFSurface::kScreenRelative)) {
            mRenderer.GetTextureMemory().Evict(*surface); // while its old size is known
            auto& target = static_cast<BFDirect3DSurface&>(*surface);
            const auto scale = [](int size, float factor) {
                return std::max(1u, std::uint32_t(std::lround(float(size) * factor)));
            };
            target.mWidth = scale(mRenderer.GetBackBufferWidth(), target.mScaleX);
            target.mHeight = scale(mRenderer.GetBackBufferHeight(), target.mScaleY);
        }
    }
}
