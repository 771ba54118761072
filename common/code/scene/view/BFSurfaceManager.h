#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/view/BFSurface.h"

#include <array>
#include <unordered_map>
#include <unordered_set>

// Creates all textures. A file is loaded once and shared, whatever folder, extension and letter case the
// caller uses.
class BFSurfaceManager {
public:
    using Type = BFPerformanceType;
    using Format = BFSurface::Format;
    using Faces = std::array<BFString, 6>; // the files of a cube

    struct Detail { // mip levels to skip, depending on the detail value of the image
        std::uint32_t threshold = 0, whenAbove = 0, otherwise = 0;
        bool operator==(const Detail&) const = default;
    };

    virtual ~BFSurfaceManager();
    BFSurfaceManager(const BFSurfaceManager&) = delete;
    BFSurfaceManager& operator=(const BFSurfaceManager&) = delete;

    // Returns the default texture if no search root has the file, and null if neither can be read. Without a
    // search, the name is a path.
    BFRef<BFSurface> GetTexture(const BFString& name, Type type, bool search = true);
    BFRef<BFSurface> GetCubeTexture(const Faces& faces, Type type, bool search = true);
    // A generated cube map that is brightest in one direction.
    BFRef<BFSurface> GetProceduralTexture(const BFString& name, std::uint32_t size,
                                          const BFVector3& direction, Type type);
    BFSurface* FindTexture(const BFString& name) const; // loads nothing

    BFRef<BFSurface> CreateScratchSurface(std::uint32_t width, std::uint32_t height, Type type,
                                          Format format = Format::Default, std::uint32_t levelCount = 1);
    BFRef<BFSurface> CreateScratchVolumeSurface(std::uint32_t width, std::uint32_t height,
                                                std::uint32_t depth, Type type,
                                                Format format = Format::Default);
    // Shareable targets of the same size are the same surface.
    BFRef<BFSurface> GetRenderTarget(std::uint32_t width, std::uint32_t height, bool shareable,
                                     bool screenRelative, Type type, Format format = Format::Default);

    const BFString& GetDefaultFile() const { return mDefaultFile; }
    void SetDefaultFile(const BFString& path) { mDefaultFile = path; } // loaded in place of unreadable files
    const BFRef<BFSurface>& GetDefaultTexture() const { return mDefaultTexture; }
    void SetDefaultTexture(BFRef<BFSurface> texture) { mDefaultTexture = std::move(texture); }
    const Detail& GetDetail(Type type) const { return mDetails[std::size_t(type)]; }
    void SetDetail(Type type, const Detail& detail) { mDetails[std::size_t(type)] = detail; }

    void ResetTextureIds(); // maps number their textures in the order of their requests
    void PreloadTextures(Type type);
    void ReloadTextures(Type type);
    void ReloadMovedTextures(); // those whose files have been replaced by switching a mod on or off
    std::vector<BFSurface*> CollectTextures(Type type) const; // all that can be found by name
    void ReleaseAllTextures();

protected:
    BFSurfaceManager() = default;

    // Implemented by the renderer.
    virtual BFRef<BFSurface> CreateTextureFromFile(const BFString& name, const BFString& path, Type type) = 0;
    virtual BFRef<BFSurface> CreateCubeTexture(const BFString& name, const Faces& paths, Type type) = 0;
    virtual void ReloadTexture(BFSurface& texture) = 0;
    virtual BFRef<BFSurface> CreateProcedural(const BFString& name, std::uint32_t size,
                                              const BFVector3& direction, Type type) = 0;
    virtual BFRef<BFSurface> CreateScratch(std::uint32_t width, std::uint32_t height, std::uint32_t depth,
                                           Type type, Format format, std::uint32_t levelCount) = 0;
    virtual BFRef<BFSurface> CreateRenderTargetSurface(std::uint32_t width, std::uint32_t height,
                                                       bool screenRelative, Type type, Format format) = 0;

    const std::unordered_set<BFSurface*>& GetSurfaces() const { return mSurfaces; } // all existing ones

private:
    friend BFSurface; // registers and unregisters itself

    BFRef<BFSurface> HandOut(BFSurface& texture);
    static BFRef<BFSurface> NameById(const char* kind, BFRef<BFSurface> surface);
    void Forget(BFSurface& surface); // when its last reference is gone

    std::unordered_set<BFSurface*> mSurfaces;
    std::unordered_map<BFString, BFSurface*> mTextures; // loaded from files; by name
    std::vector<BFSurface*> mRenderTargets;             // the shareable ones
    std::array<Detail, 4> mDetails;
    std::uint32_t mNextId = 1;
    BFString mDefaultFile;
    BFRef<BFSurface> mDefaultTexture;
};
