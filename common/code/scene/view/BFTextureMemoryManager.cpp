#include "common/code/scene/view/BFTextureMemoryManager.h"

#include "common/code/core/BFConsole.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <algorithm>
#include <bit>

namespace {

constexpr std::size_t kMegabyte = 1 << 20;
constexpr std::uint32_t kReuseAge = 60; // frames without being drawn
constexpr std::uint32_t kTrimAge = 20;

std::size_t GetMemorySize(const BFSurface& surface)
{
    return std::size_t(surface.GetByteSize()) * surface.GetDepth();
}

bool HaveSameShape(const BFSurface& a, const BFSurface& b)
{
    const auto getShape = [](const BFSurface& surface) {
        return std::tuple(surface.GetFormat(), surface.GetWidth(), surface.GetHeight(), surface.GetDepth(),
                          surface.GetLevelCount(), surface.Has(BFSurface::kCube),
                          surface.Has(BFSurface::kRenderTarget));
    };
    return getShape(a) == getShape(b);
}

void HandleFlushTexture(const BFConsoleVariable*, int, const char* const*)
{
    if (BFRenderer* const renderer = BFRenderer::Get()) {
        renderer->GetTextureMemory().EvictTextures(false);
    }
}

const BFConsoleCommand kFlushTexture("flushtexture", HandleFlushTexture);

} // namespace

void BFTextureMemoryManager::SetBudget(std::size_t budget)
{
    const std::size_t available = mRenderer.GetFreeTextureMemory();
    mReserve = budget == 0 || budget >= available
                   ? 0
                   : std::clamp(std::bit_floor(available - budget) * 2, 16 * kMegabyte, 512 * kMegabyte);
}

bool BFTextureMemoryManager::IsShort() const
{
    return mRenderer.GetFreeTextureMemory() <= mReserve;
}

bool BFTextureMemoryManager::EnsureSystemCopy(BFSurface& surface)
{
    return surface.HasSystemCopy() || surface.CreateSystemCopy();
}

bool BFTextureMemoryManager::MakeResident(BFSurface& surface)
{
    if (!mRenderer.IsDeviceReady()) {
        return false;
    }
    Unlink(surface);
    if (!surface.GetTexture()) {
        if (!EnsureSystemCopy(surface)) {
            return false;
        }
        surface.mCategory = surface.GetSizeCategory();
        if (IsShort()) {
            if (BFSurface* const idle = FindReusable(surface)) {
                TakeOver(surface, *idle);
            } else {
                Trim();
            }
        }
        if (!surface.GetTexture() && !CreateVideoCopy(surface)) {
            return false;
        }
        surface.SetFlag(BFSurface::kNeedsUpload);
    }
    if (surface.Has(BFSurface::kNeedsUpload)) {
        surface.UploadSystemCopy();
        surface.SetFlag(BFSurface::kNeedsUpload, false);
    }
    List& list = mLists[surface.mCategory];
    list.splice(list.end(), surface.mLink);
    surface.SetFlag(BFSurface::kReusable, !IsShort());
    return true;
}

bool BFTextureMemoryManager::CreateVideoCopy(BFSurface& surface)
{
    do {
        const std::size_t size = GetMemorySize(surface);
        const gfx::Result result = size > mRenderer.GetFreeTextureMemory() ? gfx::Result::OutOfVideoMemory
                                                                           : surface.CreateVideoCopy();
        if (result == gfx::Result::Ok) {
            mUsed[std::size_t(surface.mType)] += size;
            return true;
        }
        if (result != gfx::Result::OutOfVideoMemory) {
            return false; // freeing memory wouldn't help
        }
        if (BFSurface* const twin = FindResident(surface, [](const BFSurface&) { return true; })) {
            TakeOver(surface, *twin);
            return true;
        }
    } while (FreeSpace(surface));
    return false;
}

template <class Condition>
BFSurface* BFTextureMemoryManager::FindResident(const BFSurface& surface, Condition condition) const
{
    for (BFSurface* const other : mLists[surface.mCategory]) {
        if (HaveSameShape(*other, surface) && !mRenderer.IsBound(*other) && condition(*other)) {
            return other;
        }
    }
    return nullptr;
}

// Finds a surface that was uploaded while memory was plentiful and hasn't been drawn for a while.
BFSurface* BFTextureMemoryManager::FindReusable(const BFSurface& surface) const
{
    const std::uint32_t frame = mRenderer.GetFrameNumber();
    return frame < kReuseAge
               ? nullptr
               : FindResident(
                     surface,
                     [frame](const BFSurface& other) {
                         return other.Has(BFSurface::kReusable) && !other.Has(BFSurface::kRenderTarget) &&
                                other.GetLastFrame() < frame - kReuseAge;
                     });
}

void BFTextureMemoryManager::TakeOver(BFSurface& surface, BFSurface& from)
{
    Unlink(from);
    mUsed[std::size_t(from.mType)] -= GetMemorySize(from);
    mUsed[std::size_t(surface.mType)] += GetMemorySize(surface);
    surface.TakeVideoCopy(from);
}

// Evicts surfaces that haven't been drawn lately, at most once per frame. If that frees enough memory, also
// evicts those uploaded while it was short, so that they come back as reusable.
void BFTextureMemoryManager::Trim()
{
    const std::uint32_t frame = mRenderer.GetFrameNumber();
    if (frame < kTrimAge || frame == mLastTrim) {
        return;
    }
    mLastTrim = frame;
    const std::vector<BFSurface*> textures =
        mRenderer.GetSurfaceManager().CollectTextures(BFPerformanceType::Any);
    const auto evict = [&](auto condition) {
        for (BFSurface* const texture : textures) {
            if (condition(*texture) && !mRenderer.IsBound(*texture)) {
                Evict(*texture);
            }
        }
    };
    evict([&](const BFSurface& texture) { return texture.GetLastFrame() < frame - kTrimAge; });
    if (!IsShort()) {
        evict([&](const BFSurface& texture) {
            return texture.GetLastFrame() + 1 >= frame && !texture.Has(BFSurface::kReusable) &&
                   !texture.Has(BFSurface::kRenderTarget);
        });
    }
}

// Evicts the oldest surfaces, same size category first. Returns false if there was nothing to evict.
bool BFTextureMemoryManager::FreeSpace(const BFSurface& surface)
{
    const std::size_t needed =
        std::max(std::size_t(surface.GetWidth()) * surface.GetHeight() * 2, GetMemorySize(surface));
    bool progress = false;
    for (std::size_t i = 0; i < mLists.size(); ++i) {
        List& list = mLists[(surface.mCategory + i) % mLists.size()];
        for (auto next = list.begin(); next != list.end();) {
            BFSurface& oldest = **next++;
            if (mRenderer.IsBound(oldest)) {
                continue;
            }
            Evict(oldest);
            progress = true;
            if (mRenderer.GetFreeTextureMemory() >= needed) {
                return true;
            }
        }
    }
    return progress;
}

void BFTextureMemoryManager::Unlink(BFSurface& surface)
{
    if (surface.mLink.empty()) {
        surface.mLink.splice(surface.mLink.end(), mLists[surface.mCategory], surface.mPlace);
    }
}

void BFTextureMemoryManager::Evict(BFSurface& surface)
{
    Unlink(surface);
    if (surface.GetTexture()) {
        mUsed[std::size_t(surface.mType)] -= GetMemorySize(surface);
        surface.ReleaseVideoCopy();
    }
}

void BFTextureMemoryManager::EvictTextures(bool force)
{
    for (List& list : mLists) {
        while (!list.empty()) {
            BFSurface& newest = *list.back();
            if (force || !newest.Has(BFSurface::kRenderTarget)) {
                Evict(newest);
            } else {
                Unlink(newest);
            }
        }
    }
}

void BFTextureMemoryManager::EvictAll()
{
    for (const List& list : mLists) {
        for (BFSurface* const surface : list) {
            if (!surface->Has(BFSurface::kHasNoFile)) { // the others couldn't be restored
                surface->ReleaseSystemCopy();
            }
        }
    }
    EvictTextures(true);
}

void BFTextureMemoryManager::Release(BFSurface& surface)
{
    surface.ReleaseSystemCopy();
    Evict(surface);
}
