#pragma once

#include "common/code/render/BFDirect3DDrawManager.h"
#include "common/code/render/BFMoviePlayer.h"
#include "common/code/render/BFPCShader.h"
#include "common/code/render/BFPCShaderManager.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurface.h"

class BFPCDevice;
class BFPCLookupTextures;
struct BFPCShadow;
struct SDL_Window;

// Renders through a graphics device. The display manager creates the only instance.
class BFDirect3DRenderer : public BFRenderer {
public:
    enum InitFlag : std::uint32_t { kFullScreen = 1, kPrimaryDisplay = 0x20, kAnyDisplay = 0x40 };
    struct Fog {
        enum Mode : std::uint32_t { kOff = 0, kLinear = 3, kRange = 4 };
        std::uint32_t mode = kOff;
        BFColor color;
        float start = 0, end = 100, density = 1;
    };

    BFDirect3DRenderer();
    ~BFDirect3DRenderer() override;
    static BFDirect3DRenderer* Get();

    void SetTextureBudget(std::size_t bytes) { mTextureBudget = bytes; } // before Initialize; 0: no limit
    // Without a window it renders offscreen. Returns false if there is no device.
    bool Initialize(SDL_Window* window, std::uint32_t flags, int width, int height);
    bool Initialize(std::unique_ptr<gfx::Device> device, const gfx::Mode& mode);
    gfx::Device& GetDevice() const { return *mDevice; }
    BFDirect3DDrawManager& GetDrawManager() { return mDrawManager; }
    BFMoviePlayer& GetMoviePlayer() const { return *mMovie; }
    bool OpenMovie(const BFString& file, int soundTrack) { return mMovie->Open(file, soundTrack); }
    void CloseMovie() { mMovie->Close(); }
    void PauseMovie() { mMovie->Pause(); }
    void ResumeMovie() { mMovie->Resume(); }
    void SetMovieRect(int x, int y, int width, int height) { mMovie->SetRect(x, y, width, height); }
    bool DrawMovie(float volume);

    // Display mode. The next reset applies a changed mode; if the device refuses it, the old one stays.
    void ChangeDisplayMode(int width, int height, int colorDepth, int depthBufferDepth, bool vSync,
                           int samples);
    bool CanResetDevice() const { return mDevice && mDevice->GetStatus() != gfx::Status::Lost; }
    bool NeedsReset() const;
    bool Resize3DEnvironment();
    const gfx::Mode& GetMode() const { return mMode; }
    int GetBackBufferWidth() const { return mMode.width; }
    int GetBackBufferHeight() const { return mMode.height; }
    int GetColourDepth() const { return mMode.colorBits; }
    int GetDepthBufferDepth() const { return mMode.depthBits; }
    int GetMultisampleType() const { return mMode.samples; }
    bool IsBackBufferMultisampled() const { return mTargets.color && mTargets.color->desc.samples > 0; }
    bool IsWindowed() const { return !mMode.fullScreen; }
    bool IsVSyncEnabled() const { return mMode.vsync; }
    void SetVSync(bool on) { mMode.vsync = on; }                       // call before Initialize
    void SetBrightness(float brightness) { mBrightness = brightness; } // 0 to 1; 0.5: unchanged

    // Device capabilities.
    const gfx::Caps& GetCaps() const { return mDevice->GetCaps(); }
    std::uint32_t GetVertexShaderVersion() const { return GetCaps().vertexShaderVersion; }
    std::uint32_t GetPixelShaderVersion() const { return GetCaps().pixelShaderVersion; }
    bool CanCreateTexture(std::uint32_t code) const // format code, e.g. 28: A8, 75: D24S8
    {
        return mDevice->CanCreateTexture(gfx::FormatFromCode(code));
    }
    bool SupportsMultisampleType(int samples) const;
    void SetMipLodBias(float bias); // negative: sharper
    void SetMaxAnisotropy(int samples);
    void SetTextureCompression(bool on) { mCompressesTextures = on; } // affects textures loaded later
    bool CompressesTextures() const { return mCompressesTextures && GetCaps().readsBlocksFast; }

    bool BeginFrame() override;
    void EndFrame();
    void Clear(std::uint32_t bits, std::uint32_t argb, float depth = 1); // `bits`: gfx::ClearBits
    void SetClearColor(std::uint32_t argb) override { mClearColor = argb; }
    void SetFog(const Fog& fog);
    const Fog& GetFog() const { return mFog; }
    void SetBehindAll(bool on) override;
    void FogOn() override; // no effect without fog settings
    void FogOff() override;
    bool IsFogOn() const override { return mIsFogOn; }

    void SetRenderMode(int mode); // 0: points, 1: wireframe, 2: solid

    // Render targets and viewport.
    void SetViewport(const BFRect& pixels);
    const BFRect& GetViewport() const { return mViewport; }
    void SaveRenderTarget();
    void RestoreRenderTarget();
    void RestoreMainTargets();
    bool SetRenderTargetTexture(BFSurface& texture); // keeps the depth buffer if the sizes match
    bool SetShadowTargets(BFSurface& color, gfx::Texture* depth);
    bool StretchBackBufferToTexture(const gfx::Rect* source, BFSurface& texture,
                                    const gfx::Rect* destination);
    void ForgetTarget(const gfx::Texture& texture); // call before destroying it
    void SetColorWriteMask(bool red, bool green, bool blue, bool alpha);
    void SetStencilState(const BFStencilSettings& stencil) override;
    BFRef<BFSurface> GetMirrorPicture() override;
    void BeginMirrorPicture() override;
    void EndMirrorPicture() override;

    // Buffers. If video memory runs out, textures are evicted to make room.
    std::unique_ptr<gfx::Buffer> CreateVertexBuffer(std::size_t bytes, bool isDynamic);
    std::unique_ptr<gfx::Buffer> CreateIndexBuffer(std::size_t bytes, bool isDynamic)
    {
        return CreateVertexBuffer(bytes, isDynamic); // the device has only one type of buffer
    }
    std::unique_ptr<gfx::Texture> CreateDepthStencilSurface(int width, int height, gfx::Format format);
    void SetStreamSource(int stream, gfx::Buffer* buffer, std::size_t offset, std::size_t stride)
    {
        mDevice->SetStream(stream, buffer, offset, stride);
    }
    void SetIndices(gfx::Buffer* buffer) { mDevice->SetIndices(buffer); }

    // The state and shaders of materials. The first call creates all shaders, which takes about a second.
    BFPCDevice& GetPCDevice();
    BFPCLookupTextures& GetLookupTextures() { return *mLookupTextures; }
    BFPCShadow& GetShadow() { return *mShadow; }
    // Starts drawing the interface, without fog. The viewport reaches from (0, 0) at the top left to (1, 1).
    // To draw an image there, give a BFDynamicMesh (BuildGrid) a material with
    //     desc.SetPrimaryTexture(texture, 1, desc.kClamp, desc.kLinear);
    //     desc.SetBlend(desc.kSrcAlpha, desc.kInvSrcAlpha);
    //     desc.SetDepthState(false, desc.kDepthAlways, false, 0);
    void Begin2DPass();

    BFRef<BFPCPrimitive> FindOrCreateMaterial(const BFPCMaterialDescEx& desc) override
    {
        return mShaderManager.GetShader(desc);
    }
    BFRef<BFPCPrimitive> ReadMaterial(std::istream& in) override;
    void WriteMaterial(std::ostream& out, const BFPCPrimitive& material) override;
    BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive& material) override;
    BFRef<BFPCPrimitive> ShareMaterial(const BFPCPrimitive& material, const std::optional<BFColor>& colour,
                                       const BFMaterialProperties& properties) override;
    std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) override;
    bool IsDeviceReady() const override { return mDevice && mDevice->GetStatus() == gfx::Status::Ready; }
    std::size_t GetFreeTextureMemory() const override { return mDevice->GetFreeTextureMemory(); }
    bool IsBound(const BFSurface& surface) const override;
    bool CanSkinVertices() const override { return GetVertexShaderVersion() >= kShaderModel2; }

protected:
    void OnView(const BFView& view) override;
    void OnBaseMatrix() override;
    void OnClipPlane() override;
    void OnAlternateVision() override { ApplyFogColour(); }
    void OnWorldMatrix(const BFMatrix& matrix) override;
    bool SupportsAnisotropy() const override { return GetCaps().anisotropicMagnify; }

private:
    struct Targets {
        gfx::Texture* color = nullptr;
        gfx::Texture* depth = nullptr;
    };

    Targets GetMainTargets() const { return {mDevice->GetBackBuffer(), mDevice->GetBackDepth()}; }
    void SetTargets(const Targets& targets);
    void ApplyFogColour();
    template <class Create> void CreateInVideoMemory(const char* method, Create create);

    std::unique_ptr<gfx::Device> mDevice;
    SDL_Window* mWindow = nullptr;
    gfx::Mode mMode, mNextMode;
    bool mHasNextMode = false;
    std::size_t mTextureBudget = 0;
    float mBrightness = 0.5f;
    bool mCompressesTextures = false;
    std::uint32_t mClearColor = 0xFF000000;
    Fog mFog;
    bool mIsFogOn = false;
    BFRect mViewport;
    bool mIsBehindAll = false;
    Targets mTargets, mSaved;
    BFRef<BFSurface> mMirrorPicture; // matches the back buffer's size, like mMirrorDepth
    std::unique_ptr<gfx::Texture> mMirrorDepth;
    BFDirect3DDrawManager mDrawManager{*this};
    std::unique_ptr<BFMoviePlayer> mMovie;
    BFPCShaderManager mShaderManager;
    std::unique_ptr<BFPCLookupTextures> mLookupTextures;
    std::unique_ptr<BFPCShadow> mShadow;
    std::unique_ptr<BFPCDevice> mPCDevice;
};
