#pragma once

#include "common/code/scene/view/BFSurface.h"

#include <array>

class BFRenderer;

// Decides which surfaces have a copy in video memory. A surface gets one when it is bound; when memory is
// short, it takes over the copy of a surface that hasn't been used for a while.
class BFTextureMemoryManager {
public:
    explicit BFTextureMemoryManager(BFRenderer& renderer) : mRenderer(renderer) {}

    // Call this once the device is open. A budget of 0 allows all of its memory.
    void SetBudget(std::size_t budget);

    bool IsResident(const BFSurface& surface) const { return surface.mLink.empty(); }
    bool MakeResident(BFSurface& surface);     // false if the surface can't be used
    bool EnsureSystemCopy(BFSurface& surface); // makes MakeResident faster later
    void Evict(BFSurface& surface);
    void EvictTextures(bool force); // without force, render targets keep their contents
    void EvictAll();                // before the device is reset; files are read again afterwards
    void Release(BFSurface& surface);
    std::size_t GetUsedMemory(BFPerformanceType type) const { return mUsed[std::size_t(type)]; }

private:
    using List = std::list<BFSurface*>; // the oldest first

    bool IsShort() const;
    bool CreateVideoCopy(BFSurface& surface);
    BFSurface* FindReusable(const BFSurface& surface) const;
    template <class Condition>
    BFSurface* FindResident(const BFSurface& surface, Condition condition) const; // same shape only
    void TakeOver(BFSurface& surface, BFSurface& from);
    void Trim();
    bool FreeSpace(const BFSurface& surface);
    void Unlink(BFSurface& surface);

    BFRenderer& mRenderer;
    std::size_t mReserve = 0;    // memory is short when no more than this is free
    std::array<List, 32> mLists; // by size category
    std::array<std::size_t, 5> mUsed{};
    std::uint32_t mLastTrim = 0;
};
