#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/core/BFRef.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFStencilSettings.h"

#include <iosfwd>
#include <memory>
#include <optional>

struct BFPCMaterialDescEx;
class BFSurface;
class BFSurfaceManager;
class BFTextureMemoryManager;
struct BFMaterialProperties;
struct BFPCMaterialDescEx;

// The engine's side of the renderer: what cameras and nodes ask of it.
class BFRenderer {
public:
    BFRenderer();
    virtual ~BFRenderer();
    BFRenderer(const BFRenderer&) = delete;
    BFRenderer& operator=(const BFRenderer&) = delete;
    static BFRenderer* Get(); // null where nothing is drawn, as on a server

    virtual bool BeginFrame(); // false: there is nothing to draw on
    void EndFrame() { mInFrame = false; }
    bool IsInFrame() const { return mInFrame; }
    std::uint32_t GetFrameNumber() const { return mFrameNumber; }

    void SetView(const BFView& view);
    const BFView& GetViewData() const { return mView; }
    const BFVector3& GetEyePosition() const { return mView.eye; }
    void SetWorldMatrix(const BFMatrix& matrix);
    const BFMatrix& GetWorldMatrix() const { return mWorldMatrix; }
    // While set, the world is drawn through it, as in a mirror.
    void SetBaseMatrix(const std::optional<BFMatrix>& matrix);
    const std::optional<BFMatrix>& GetBaseMatrix() const { return mBaseMatrix; }
    void SetClipPlane(const std::optional<BFPlane>& plane); // what lies behind it is not drawn
    const std::optional<BFPlane>& GetClipPlane() const { return mClipPlane; }

    BFLightRegistry& GetLightRegistry() { return mLightRegistry; }
    virtual bool AllowsSecondaryLights() const { return true; }

    // Nodes change these while they draw what is below them, and put them back.
    bool GetAlternateVision() const { return mAlternateVision; }
    void SetAlternateVision(bool on);
    float GetDrawFade() const { return mDrawFade; } // opacity of all that is drawn
    void SetDrawFade(float fade) { mDrawFade = fade; }
    BFXformObject* GetCurrentNode() const { return mCurrentNode; }
    void SetCurrentNode(BFXformObject* node) { mCurrentNode = node; }

    // Replaces every other material, as where a mirror marks its place.
    void SetMaterialOverride(BFRef<BFPCPrimitive> material) { mMaterialOverride = std::move(material); }
    void ClearMaterialOverride() { mMaterialOverride = {}; }
    BFPCPrimitive* GetMaterialOverride() const { return mMaterialOverride.Get(); }
    virtual void SetStencilState(const BFStencilSettings& stencil) { mStencil = stencil; }
    const BFStencilSettings& GetStencilSettings() const { return mStencil; }
    virtual void SetClearColor(std::uint32_t) {} // ARGB
    virtual void SetBehindAll(bool) {}           // shows only what is drawn where nothing has been drawn
    virtual void FogOn() {}                      // does nothing without a fog
    virtual void FogOff() {}
    virtual bool IsFogOn() const { return false; }

    // What a mirror shows is first drawn into a picture, which its surface has as a texture.
    virtual BFRef<BFSurface> GetMirrorPicture(); // null where nothing is drawn
    virtual void BeginMirrorPicture() {}         // on black
    virtual void EndMirrorPicture() {}

    // Which of the dearer kinds of drawing the options want.
    enum Feature : std::uint32_t {
        kCubeMaps = 1,
        kBumpMaps = 2,
        kExtraMaps = 4,
        kWorldPixelLights = 0x10,
        kCharacterPixelLights = 0x20,
        kReflections = 0x80
    };
    std::uint32_t GetFeatures() const { return mFeatures; }
    void SetFeatures(std::uint32_t features) { mFeatures = features; }
    void SetFeature(Feature feature, bool on)
    {
        mFeatures = on ? mFeatures | feature : mFeatures & ~std::uint32_t(feature);
    }
    // Seven bits of them say what is drawn in reflections, the next seven what in reflections of those.
    void SetRenderOptions(bool nested) { mReflectedFeatures = mFeatures >> (nested ? 15 : 8) & 0x7F; }
    bool IsReflected(int option) const { return mReflectedFeatures >> option & 1; }
    bool IsPerPixelLightingEnabled(int category) const;
    void SetTextureFilterType(int type) { mTextureFilterType = type; } // 0 to 2, the best
    std::uint32_t GetFilterMode(bool hasMipLevels) const;              // the word for a material

    BFSurfaceManager& GetSurfaceManager() const { return *mSurfaceManager; }
    BFTextureMemoryManager& GetTextureMemory() const { return *mTextureMemory; }
    // Makes a texture ready to be bound, or only quick to be made so. False: it can't be drawn with.
    bool PrepareTexture(BFSurface* texture, bool binding);
    virtual bool CanSkinVertices() const { return false; } // in a shader
    virtual bool IsDeviceReady() const { return false; }
    virtual std::size_t GetFreeTextureMemory() const { return 0; }
    virtual bool IsBound(const BFSurface&) const { return false; } // to a texture stage

    // 0 level, 1 characters, 2 effects, 3 interface; others don't count.
    void AddMemory(int category, std::uint32_t bytes);
    void SubMemory(int category, std::uint32_t bytes); // not below 0
    std::uint32_t GetMemory(int category) const;
    void AddVideoBufferBytes(std::uint32_t bytes) { mVideoBufferBytes += bytes; }
    void SubVideoBufferBytes(std::uint32_t bytes) { mVideoBufferBytes -= bytes; }
    std::uint32_t GetVideoBufferBytes() const { return mVideoBufferBytes; }

    virtual BFRef<BFPCPrimitive>
    FindOrCreateMaterial(const BFPCMaterialDescEx& desc) = 0; // shared by all who ask
    // Materials in files and copies; each answer is the shared material that looks the same, or null.
    virtual BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) = 0;
    virtual void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive>
    ShareMaterial(const BFPCPrimitive& material, const std::optional<BFColor>& colour,
                  const BFMaterialProperties& properties) = 0; // but for these two
    virtual BFRef<BFSurface> GetDefaultAuxTexture();           // goes with bump maps; may be null

    virtual std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) = 0; // by its kind

protected:
    virtual void OnView(const BFView&) = 0; // tell the device
    virtual void OnWorldMatrix(const BFMatrix& matrix) = 0;
    virtual void OnBaseMatrix() {}
    virtual void OnClipPlane() {}
    virtual void OnAlternateVision() {}
    virtual bool SupportsAnisotropy() const { return false; }

    // Of the renderers that draw.
    std::unique_ptr<BFTextureMemoryManager> mTextureMemory;
    std::unique_ptr<BFSurfaceManager> mSurfaceManager;
    BFStencilSettings mStencil;

private:
    BFView mView;
    BFMatrix mWorldMatrix;
    std::optional<BFMatrix> mBaseMatrix;
    std::optional<BFPlane> mClipPlane;
    BFLightRegistry mLightRegistry;
    bool mAlternateVision = false;
    float mDrawFade = 1;
    BFXformObject* mCurrentNode = nullptr;
    BFRef<BFPCPrimitive> mMaterialOverride;
    std::uint32_t mFrameNumber = 0;
    bool mInFrame = false;
    std::uint32_t mFeatures = 0;
    std::uint32_t mReflectedFeatures = 0;
    int mTextureFilterType = 0;
    std::uint32_t mVideoBufferBytes = 0;
    std::array<std::uint32_t, 4> mMemory{};
};
