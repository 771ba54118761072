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

// The renderer's interface for the engine, mostly for cameras and nodes.
class BFRenderer {
public:
    BFRenderer();
    virtual ~BFRenderer();
    BFRenderer(const BFRenderer&) = delete;
    BFRenderer& operator=(const BFRenderer&) = delete;
    static BFRenderer* Get(); // null if nothing is drawn, e.g. on a server

    virtual bool BeginFrame(); // false: there is nothing to draw on
    void EndFrame() { mInFrame = false; }
    bool IsInFrame() const { return mInFrame; }
    std::uint32_t GetFrameNumber() const { return mFrameNumber; }

    void SetView(const BFView& view);
    const BFView& GetViewData() const { return mView; }
    const BFVector3& GetEyePosition() const { return mView.eye; }
    void SetWorldMatrix(const BFMatrix& matrix);
    const BFMatrix& GetWorldMatrix() const { return mWorldMatrix; }
    // Applied to the whole world while set, e.g. to draw a reflection.
    void SetBaseMatrix(const std::optional<BFMatrix>& matrix);
    const std::optional<BFMatrix>& GetBaseMatrix() const { return mBaseMatrix; }
    void SetClipPlane(const std::optional<BFPlane>& plane); // nothing behind it is drawn
    const std::optional<BFPlane>& GetClipPlane() const { return mClipPlane; }

    BFLightRegistry& GetLightRegistry() { return mLightRegistry; }
    virtual bool AllowsSecondaryLights() const { return true; }

    // Nodes change these while drawing their children, and restore them afterwards.
    bool GetAlternateVision() const { return mAlternateVision; }
    void SetAlternateVision(bool on);
    float GetDrawFade() const { return mDrawFade; } // opacity of everything drawn
    void SetDrawFade(float fade) { mDrawFade = fade; }
    BFXformObject* GetCurrentNode() const { return mCurrentNode; }
    void SetCurrentNode(BFXformObject* node) { mCurrentNode = node; }

    // Replaces all other materials, e.g. to draw the mask of a mirror.
    void SetMaterialOverride(BFRef<BFPCPrimitive> material) { mMaterialOverride = std::move(material); }
    void ClearMaterialOverride() { mMaterialOverride = {}; }
    BFPCPrimitive* GetMaterialOverride() const { return mMaterialOverride.Get(); }
    virtual void SetStencilState(const BFStencilSettings& stencil) { mStencil = stencil; }
    const BFStencilSettings& GetStencilSettings() const { return mStencil; }
    virtual void SetClearColor(std::uint32_t) {} // ARGB
    virtual void SetBehindAll(bool) {}           // draws only where nothing has been drawn yet
    virtual void FogOn() {}                      // no effect without fog settings
    virtual void FogOff() {}
    virtual bool IsFogOn() const { return false; }

    // A mirror's view is first drawn into a render target, which then serves as the mirror's texture.
    virtual BFRef<BFSurface> GetMirrorPicture(); // null if nothing is drawn
    virtual void BeginMirrorPicture() {}         // cleared to black
    virtual void EndMirrorPicture() {}

    // Expensive features that the player's options enable.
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
    // Bits 8 to 14 say what is drawn in reflections, bits 15 to 21 what in nested reflections.
    void SetRenderOptions(bool nested) { mReflectedFeatures = mFeatures >> (nested ? 15 : 8) & 0x7F; }
    bool IsReflected(int option) const { return mReflectedFeatures >> option & 1; }
    bool IsPerPixelLightingEnabled(int category) const;
    void SetTextureFilterType(int type) { mTextureFilterType = type; } // 0 to 2 (best)
    std::uint32_t GetFilterMode(bool hasMipLevels) const;              // filter word for a material

    BFSurfaceManager& GetSurfaceManager() const { return *mSurfaceManager; }
    BFTextureMemoryManager& GetTextureMemory() const { return *mTextureMemory; }
    // Uploads a texture, or without `binding` only loads it into system memory. Returns false if that fails.
    bool PrepareTexture(BFSurface* texture, bool binding);
    virtual bool CanSkinVertices() const { return false; } // whether shaders can apply bones
    virtual bool IsDeviceReady() const { return false; }
    virtual std::size_t GetFreeTextureMemory() const { return 0; }
    virtual bool IsBound(const BFSurface&) const { return false; } // in use as texture or render target

    // Categories: 0 level, 1 characters, 2 effects, 3 interface; others are ignored.
    void AddMemory(int category, std::uint32_t bytes);
    void SubMemory(int category, std::uint32_t bytes); // not below 0
    std::uint32_t GetMemory(int category) const;
    void AddVideoBufferBytes(std::uint32_t bytes) { mVideoBufferBytes += bytes; }
    void SubVideoBufferBytes(std::uint32_t bytes) { mVideoBufferBytes -= bytes; }
    std::uint32_t GetVideoBufferBytes() const { return mVideoBufferBytes; }

    virtual BFRef<BFPCPrimitive> FindOrCreateMaterial(const BFPCMaterialDescEx& desc) = 0; // shared
    // These return the shared material that looks the same, or null.
    virtual BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) = 0;
    virtual void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive& material) = 0;
    virtual BFRef<BFPCPrimitive>
    ShareMaterial(const BFPCPrimitive& material, const std::optional<BFColor>& colour,
                  const BFMaterialProperties& properties) = 0; // with this colour and these properties
    virtual BFRef<BFSurface> GetDefaultAuxTexture();           // used with bump maps; may be null

    virtual std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) = 0; // by geometry kind

protected:
    virtual void OnView(const BFView&) = 0; // these update the device
    virtual void OnWorldMatrix(const BFMatrix& matrix) = 0;
    virtual void OnBaseMatrix() {}
    virtual void OnClipPlane() {}
    virtual void OnAlternateVision() {}
    virtual bool SupportsAnisotropy() const { return false; }

    // Created by the derived renderer.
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
