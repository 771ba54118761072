#include "common/code/scene/view/BFSurfaceManager.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFLog.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <algorithm>

namespace {

BFString MakeKey(BFString name)
{
    name.MakeLower();
    name.Replace('\\', '/');
    return name.GetBaseName();
}

BFTextureMemoryManager& GetTextureMemory()
{
    return BFRenderer::Get()->GetTextureMemory();
}

} // namespace

BFSurfaceManager::~BFSurfaceManager()
{
    mDefaultTexture = {};
    for (BFSurface* const surface : mSurfaces) { // these are still referenced
        surface->mManager = nullptr;
        surface->mLinked = {};
    }
}

BFRef<BFSurface> BFSurfaceManager::HandOut(BFSurface& texture)
{
    if (texture.mId == 0) {
        texture.mId = mNextId++;
    }
    return &texture;
}

BFRef<BFSurface> BFSurfaceManager::NameById(const char* kind, BFRef<BFSurface> surface)
{
    if (surface) {
        surface->mName = kind + std::to_string(surface->mId);
    }
    return surface;
}

BFRef<BFSurface> BFSurfaceManager::GetTexture(const BFString& name, Type type, bool search)
{
    const BFString key = MakeKey(name);
    if (const auto known = mTextures.find(key); known != mTextures.end()) {
        return HandOut(*known->second);
    }
    BFString path = MakeFilePath(name);
    if (search && !BFFileSystem::Get().FindFile(name, path)) {
        BFLog::Printf("Warning: texture not found : %s\n", name.GetText());
        return mDefaultTexture;
    }
    BFRef<BFSurface> texture = CreateTextureFromFile(key, path, type);
    if (texture) {
        mTextures.emplace(key, texture.Get());
    }
    return texture;
}

BFRef<BFSurface> BFSurfaceManager::GetCubeTexture(const Faces& faces, Type type, bool search)
{
    const BFString key = MakeFilePath(faces[0].GetBaseName() + "cubemap");
    if (const auto known = mTextures.find(key); known != mTextures.end()) {
        return HandOut(*known->second);
    }
    Faces paths = faces;
    for (BFString& path : paths) {
        if (search && !BFFileSystem::Get().FindFile(BFString(path), path)) {
            return {};
        }
    }
    BFRef<BFSurface> texture = CreateCubeTexture(key, paths, type);
    if (texture) {
        mTextures.emplace(key, texture.Get());
    }
    return texture;
}

BFRef<BFSurface> BFSurfaceManager::GetProceduralTexture(const BFString& name, std::uint32_t size,
                                                        const BFVector3& direction, Type type)
{
    const BFString key = MakeFilePath(name).GetBaseName();
    if (BFSurface* const known = FindTexture(key)) {
        return HandOut(*known);
    }
    return CreateProcedural(key, size, direction, type);
}

BFSurface* BFSurfaceManager::FindTexture(const BFString& name) const
{
    const auto known = mTextures.find(name.GetBaseName());
    return known != mTextures.end() ? known->second : nullptr;
}

BFRef<BFSurface> BFSurfaceManager::CreateScratchSurface(std::uint32_t width, std::uint32_t height, Type type,
                                                        Format format, std::uint32_t levelCount)
{
    return NameById("Scratch", CreateScratch(width, height, 0, type, format, levelCount));
}

BFRef<BFSurface> BFSurfaceManager::CreateScratchVolumeSurface(std::uint32_t width, std::uint32_t height,
                                                              std::uint32_t depth, Type type, Format format)
{
    return NameById("Scratch", CreateScratch(width, height, depth, type, format, 1));
}

BFRef<BFSurface> BFSurfaceManager::GetRenderTarget(std::uint32_t width, std::uint32_t height, bool shareable,
                                                   bool screenRelative, Type type, Format format)
{
    const auto fits = [&](const BFSurface* target) {
        return target->mWidth == width && target->mHeight == height &&
               target->Has(BFSurface::kScreenRelative) == screenRelative;
    };
    if (shareable) {
        if (const auto known = std::ranges::find_if(mRenderTargets, fits); known != mRenderTargets.end()) {
            return *known;
        }
    }
    BFRef<BFSurface> target =
        NameById("RenderTarget", CreateRenderTargetSurface(width, height, screenRelative, type, format));
    if (target && shareable) {
        mRenderTargets.push_back(target.Get());
    }
    return target;
}

void BFSurfaceManager::Forget(BFSurface& surface)
{
    GetTextureMemory().Release(surface);
    if (const auto known = mTextures.find(surface.mName);
        known != mTextures.end() && known->second == &surface) {
        mTextures.erase(known);
    }
    std::erase(mRenderTargets, &surface);
}

void BFSurfaceManager::ResetTextureIds()
{
    for (const auto& [name, texture] : mTextures) {
        texture->mId = 0;
    }
    mNextId = 1;
}

std::vector<BFSurface*> BFSurfaceManager::CollectTextures(Type type) const
{
    std::vector<BFSurface*> textures;
    for (const auto& [name, texture] : mTextures) {
        if (type == Type::Any || texture->mType == type) {
            textures.push_back(texture);
        }
    }
    return textures;
}

void BFSurfaceManager::PreloadTextures(Type type)
{
    for (BFSurface* const texture : CollectTextures(type)) {
        BFRenderer::Get()->PrepareTexture(texture, false);
    }
}

void BFSurfaceManager::ReloadTextures(Type type)
{
    for (BFSurface* const texture : CollectTextures(type)) {
        if (!texture->Has(BFSurface::kHasNoFile)) {
            ReloadTexture(*texture);
        }
    }
}

void BFSurfaceManager::ReloadMovedTextures()
{
    for (const auto& [name, texture] : mTextures) {
        bool hasMoved = false;
        for (BFString& path : texture->mPaths) {
            if (BFString found; BFFileSystem::Get().FindFile(path, found) && found != path) {
                path = found;
                hasMoved = true;
            }
        }
        if (hasMoved && !texture->Has(BFSurface::kHasNoFile)) {
            ReloadTexture(*texture);
        }
    }
}

void BFSurfaceManager::ReleaseAllTextures()
{
    for (const auto& [name, texture] : mTextures) {
        GetTextureMemory().Release(*texture); // remaining references stay valid: the file is read again
    }
    mTextures.clear();
}
