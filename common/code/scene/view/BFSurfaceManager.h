#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/view/BFSurface.h"

#include <array>
#include <unordered_map>
#include <unordered_set>

// Every texture comes from here. A file is loaded once and shared by all who ask for it, whatever folder,
// extension and letter case they give.
class BFSurfaceManager {
public:
    using Type = BFPerformanceType;
    using Format = BFSurface::Format;
    using Faces = std::array<BFString, 6>; // the files of a cube

    struct Detail { // how many of its largest levels an image loses
        std::uint32_t threshold = 0, whenAbove = 0, otherwise = 0;
        bool operator==(const Detail&) const = default;
    };

    virtual ~BFSurfaceManager();
    BFSurfaceManager(const BFSurfaceManager&) = delete;
    BFSurfaceManager& operator=(const BFSurfaceManager&) = delete;

    // The default texture when no search root has the file; without a search the name is a path. Null when
    // neither the file nor the default one can be read.
    BFRef<BFSurface> GetTexture(const BFString& name, Type type, bool search = true);
    BFRef<BFSurface> GetCubeTexture(const Faces& faces, Type type, bool search = true);
    // A cube that is brightest in one direction.
    BFRef<BFSurface> GetProceduralTexture(const BFString& name, std::uint32_t size,
                                          const BFVector3& direction, Type type);
    BFSurface* FindTexture(const BFString& name) const; // loads nothing

    BFRef<BFSurface> CreateScratchSurface(std::uint32_t width, std::uint32_t height, Type type,
                                          Format format = Format::Default, std::uint32_t levelCount = 1);
    BFRef<BFSurface> CreateScratchVolumeSurface(std::uint32_t width, std::uint32_t height,
                                                std::uint32_t depth, Type type,
                                                Format format = Format::Default);
    // All who want a shareable target of one size get the same.
    BFRef<BFSurface> GetRenderTarget(std::uint32_t width, std::uint32_t height, bool shareable,
                                     bool screenRelative, Type type, Format format = Format::Default);

    const BFString& GetDefaultFile() const { return mDefaultFile; }
    void SetDefaultFile(const BFString& path) { mDefaultFile = path; } // read for a file that can't be
    const BFRef<BFSurface>& GetDefaultTexture() const { return mDefaultTexture; }
    void SetDefaultTexture(BFRef<BFSurface> texture) { mDefaultTexture = std::move(texture); }
    const Detail& GetDetail(Type type) const { return mDetails[std::size_t(type)]; }
    void SetDetail(Type type, const Detail& detail) { mDetails[std::size_t(type)] = detail; }

    void ResetTextureIds(); // a map numbers its textures in the order in which it asks for them
    void PreloadTextures(Type type);
    void ReloadTextures(Type type);
    std::vector<BFSurface*> CollectTextures(Type type) const; // all that have a name to be found by
    void ReleaseAllTextures();

protected:
    BFSurfaceManager() = default;

    // The renderer's half.
    virtual BFRef<BFSurface> CreateTextureFromFile(const BFString& name, const BFString& path, Type type) = 0;
    virtual BFRef<BFSurface> CreateCubeTexture(const BFString& name, const Faces& paths, Type type) = 0;
    virtual void ReloadTexture(BFSurface& texture) = 0;
    virtual BFRef<BFSurface> CreateProcedural(const BFString& name, std::uint32_t size,
                                              const BFVector3& direction, Type type) = 0;
    virtual BFRef<BFSurface> CreateScratch(std::uint32_t width, std::uint32_t height, std::uint32_t depth,
                                           Type type, Format format, std::uint32_t levelCount) = 0;
    virtual BFRef<BFSurface> CreateRenderTargetSurface(std::uint32_t width, std::uint32_t height,
                                                       bool screenRelative, Type type, Format format) = 0;

    const std::unordered_set<BFSurface*>& GetSurfaces() const { return mSurfaces; } // all that live

private:
    friend BFSurface; // signs on and off

    BFRef<BFSurface> HandOut(BFSurface& texture);
    static BFRef<BFSurface> NameById(const char* kind, BFRef<BFSurface> surface);
    void Forget(BFSurface& surface); // nobody holds it any more

    std::unordered_set<BFSurface*> mSurfaces;
    std::unordered_map<BFString, BFSurface*> mTextures; // from files, by name
    std::vector<BFSurface*> mRenderTargets;             // the shareable ones
    std::array<Detail, 4> mDetails;
    std::uint32_t mNextId = 1;
    BFString mDefaultFile;
    BFRef<BFSurface> mDefaultTexture;
};
