#pragma once

#include "common/code/core/BFB.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/BFCounted.h"
#include "common/code/core/BFRef.h"
#include "platform/graphics/Types.h"

#include <list>

class BFSurfaceManager;

// What a texture is used for. Detail options and memory statistics are kept for each type.
enum class BFPerformanceType : std::uint8_t { Level, Character, Effect, Interface, Any };

// A texture, cube map, volume or render target. This class holds the images until they are uploaded to the
// device; the renderer derives the device part from it.
class BFSurface : public BFCounted {
public:
    using Format = gfx::Format;
    enum Flag : std::uint32_t {
        kHasMipLevels = 1,
        kBlends = 2,     // set by the image file
        kTestsAlpha = 4, // set by the image file
        kCompressed = 8, // compressed by the renderer, not in its file
        kCube = 0x10,
        kProcedural = 0x20,
        kFadesMipLevels = 0x80,
        kRenderTarget = 0x100,
        kHasNoFile = 0x200,
        kVolume = 0x400,
        kNeedsUpload = 0x1000,    // must be copied to video memory
        kScreenRelative = 0x4000, // resized with the back buffer
        kReusable = 0x10000       // uploaded while video memory was plentiful
    };

    ~BFSurface() override;
    BFSurface(const BFSurface&) = delete;
    BFSurface& operator=(const BFSurface&) = delete;

    const BFString& GetName() const { return mName; }
    const std::vector<BFString>& GetPaths() const { return mPaths; } // one file, or six for a cube
    std::uint32_t GetId() const { return mId; }
    BFPerformanceType GetPerformanceType() const { return mType; }
    bool Has(Flag flag) const { return mFlags & flag; }
    Format GetFormat() const { return mFormat; }
    bool IsBlendFormat() const; // has an alpha channel
    std::uint32_t GetWidth() const { return mWidth; }
    std::uint32_t GetHeight() const { return mHeight; }
    std::uint32_t GetDepth() const { return mDepth; }
    std::uint32_t GetLevelCount() const { return mLevelCount; }
    std::uint32_t GetBitsPerPixel() const;
    std::uint32_t GetByteSize() const; // including mip levels; for a volume, of one slice
    std::uint32_t GetSizeCategory();   // 0 to 31; first rescales images to a size that all devices support
    const BFBProperties& GetImageInfo() const { return mImages[0].GetProperties(); }

    std::uint32_t EnableMipMaps(); // all possible levels, fading to grey; returns the new byte size
    void ReplaceImage(BFB image);  // scaled to the size of the surface
    BFColor ValueToColor(std::uint32_t value) const;
    virtual BFColor GetPixel(std::uint32_t x, std::uint32_t y) = 0;

    BFSurface* GetLinkedTexture() const { return mLinked.Get(); } // replaces this one in the monochrome view
    void SetLinkedTexture(BFRef<BFSurface> texture) { mLinked = std::move(texture); }

    virtual gfx::Texture* GetTexture() const = 0; // the video copy; null until the surface is resident
    std::uint32_t GetLastFrame() const { return mLastFrame; }
    void MarkUsed(std::uint32_t frame) { mLastFrame = frame; }

protected:
    friend BFSurfaceManager;
    friend class BFTextureMemoryManager;

    explicit BFSurface(BFSurfaceManager& manager);
    void Recycle() override;
    void SetFlag(Flag flag, bool on = true) { mFlags = on ? mFlags | flag : mFlags & ~std::uint32_t(flag); }
    bool LoadImage(const BFString& path, std::size_t face);
    void UploadImages(); // fills the system copy and frees the images' pixels

    // The device part. The system copy has the device's pixel format; the video copy is used for drawing.
    virtual std::uint32_t GetLargestSide() const = 0;
    virtual void ChooseFormat() = 0; // depends on the images' format
    virtual void UploadLevel(std::uint32_t level, std::size_t face) = 0;
    virtual bool HasSystemCopy() const = 0;
    virtual bool CreateSystemCopy() = 0;
    virtual void ReleaseSystemCopy() = 0;
    virtual gfx::Result CreateVideoCopy() = 0;
    virtual void UploadSystemCopy() = 0;
    virtual void ReleaseVideoCopy() = 0;
    virtual void TakeVideoCopy(BFSurface& other) = 0;

    BFString mName;
    std::vector<BFString> mPaths;
    std::uint32_t mId;
    std::uint32_t mFlags = kNeedsUpload;
    BFPerformanceType mType = BFPerformanceType::Any;
    Format mFormat = Format::Default;
    std::uint32_t mWidth = 0, mHeight = 0, mDepth = 1, mLevelCount = 1;
    float mScaleX = 1, mScaleY = 1;                 // relative to the back buffer, with kScreenRelative
    std::vector<BFB> mImages = std::vector<BFB>(1); // six for a cube
    std::vector<std::uint32_t> mPalette;            // ARGB, for format P8

private:
    BFSurfaceManager* mManager; // null once it is destroyed
    std::uint32_t mLastFrame = 0;
    BFRef<BFSurface> mLinked;
    std::uint32_t mCategory = 0;
    std::list<BFSurface*> mLink = {this}; // spliced into the resident list and back, without allocations
    std::list<BFSurface*>::iterator mPlace = mLink.begin();
};
