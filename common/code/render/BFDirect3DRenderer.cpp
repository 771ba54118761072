/*
 * Owns the graphics device and what depends on it, and leads them through start, frames, mode
 * changes and shutdown. Initialize must succeed before a view is set. ChangeDisplayMode merely
 * records a mode; NeedsReset then reports true, and Resize3DEnvironment applies the mode and
 * renews the targets. Changes of view, base matrix and clip plane arrive through the handlers at
 * the end, which translate them for the device.
 */
#include "common/code/render/BFDirect3DRenderer.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFDirect3DSurfaceManager.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCLookupTextures.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/render/BFPCShadow.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"
#include "platform/window/Window.h"

#include <cmath>

namespace {

BFDirect3DRenderer* gRenderer = nullptr;

} // namespace

BFDirect3DRenderer::BFDirect3DRenderer()
    : mShaderManager(BFPCMaterial::GetKinds()), mLookupTextures(std::make_unique<BFPCLookupTextures>()),
      mShadow(std::make_unique<BFPCShadow>())
{
    mTextureMemory = std::make_unique<BFTextureMemoryManager>(*this);
    mSurfaceManager = std::make_unique<BFDirect3DSurfaceManager>(*this);
    // Get() doesn't return this renderer until the managers above exist.
    gRenderer = this;
}

BFDirect3DRenderer::~BFDirect3DRenderer()
{
    ClearMaterialOverride();
    // mDevice isn't reset here: as a member, it is destroyed after this body and so outlives what
    // is released in it.
    mPCDevice.reset();
    mLookupTextures.reset();
    mShadow.reset();
    mSurfaceManager->ReleaseAllTextures();
    mSurfaceManager.reset(); // surfaces may still need gRenderer
    gRenderer = nullptr;
}

BFDirect3DRenderer* BFDirect3DRenderer::Get()
{
    return gRenderer;
}

bool BFDirect3DRenderer::Initialize(SDL_Window* window, std::uint32_t flags, int width, int height)
{
    // Starting from mMode keeps the settings that the arguments don't cover, such as vsync.
    gfx::Mode mode = mMode;
    mode.width = width;
    mode.height = height;
    mode.fullScreen = flags & kFullScreen;
    mWindow = window;
    return Initialize(gfx::Device::Open(window ? "window" : "offscreen", window, mode), mode);
}

bool BFDirect3DRenderer::Initialize(std::unique_ptr<gfx::Device> device, const gfx::Mode& mode)
{
    if (!device) {
        return false;
    }
    // The movie player and mPCDevice are built on the device, so it has to be in place first.
    mDevice = std::move(device);
    mMode = mode;
    mMovie = std::make_unique<BFMoviePlayer>(*mDevice);
    mPCDevice = std::make_unique<BFPCDevice>(*mDevice, *this);
    mTextureMemory->SetBudget(mTextureBudget);
    RestoreMainTargets();
    SaveRenderTarget();
    return true;
}

bool BFDirect3DRenderer::SupportsMultisampleType(int samples) const
{
    // The range check keeps the shift valid. Bit n stands for n samples: a mask of 20 (binary
    // 10100) allows 2 and 4, as 20 >> 4 & 1 is 1, but not 3.
    return samples >= 0 && samples < 16 && GetCaps().sampleMask >> samples & 1;
}

void BFDirect3DRenderer::SetMipLodBias(float bias)
{
    mPCDevice->SetMipLodBias(bias);
}

void BFDirect3DRenderer::SetMaxAnisotropy(int samples)
{
    mPCDevice->SetMaxAnisotropy(samples);
}

void BFDirect3DRenderer::ChangeDisplayMode(int width, int height, int colorDepth, int depthBufferDepth,
                                           bool vSync, int samples)
{
    // Full screen can't be switched here, and an unsupported sample count becomes 0. A second call
    // before the reset replaces the first.
    mNextMode = {.width = width,
                 .height = height,
                 .fullScreen = mMode.fullScreen,
                 .vsync = vSync,
                 .samples = SupportsMultisampleType(samples) ? samples : 0,
                 .colorBits = colorDepth,
                 .depthBits = depthBufferDepth};
    mHasNextMode = true;
}

bool BFDirect3DRenderer::NeedsReset() const
{
    return mDevice && (mHasNextMode || mDevice->GetStatus() == gfx::Status::NeedsReset);
}

bool BFDirect3DRenderer::Resize3DEnvironment()
{
    const gfx::Mode mode = mHasNextMode ? mNextMode : mMode;
    gfx::Result result = mDevice->Reset(mode);
    if (result != gfx::Result::Ok) {
        BFErrorRecord("BFDirect3DRenderer::Resize3DEnvironment") << "Failed to Reset Device\n";
        result = mDevice->Reset(mode);
    }
    if (result == gfx::Result::Lost) {
        return false; // keeps the new mode for when the device is back
    }
    // Cleared even if the reset failed for another reason, so that a rejected mode isn't tried
    // over and over. mMode still holds the last one that worked.
    mHasNextMode = false;
    if (result != gfx::Result::Ok) {
        BFErrorRecord("BFDirect3DRenderer::Resize3DEnvironment") << "Failed to Reset Device Again\n";
        return false;
    }
    mMode = mode;
    if (mWindow && IsWindowed()) {
        win::SetSize(mWindow, mode.width, mode.height);
    }
    RestoreMainTargets();
    SaveRenderTarget(); // the saved target no longer exists
    // The cast holds because the constructor creates exactly this type.
    static_cast<BFDirect3DSurfaceManager&>(*mSurfaceManager).ResizeScreenTargets();
    return true;
}

bool BFDirect3DRenderer::BeginFrame()
{
    // The base class begins its frame even if the device isn't ready. EndFrame does the same, so
    // the two stay paired.
    BFRenderer::BeginFrame();
    if (!IsDeviceReady()) {
        return false;
    }
    // Clear affects the current targets, so the main ones have to be restored first.
    RestoreMainTargets();
    Clear(gfx::ClearTarget | gfx::ClearDepth | gfx::ClearStencil, mClearColor);
    return true;
}

void BFDirect3DRenderer::EndFrame()
{
    BFRenderer::EndFrame();
    if (IsDeviceReady()) {
        // Maps brightness 0, 0.5 and 1 to 0.5, 1 and 2.
        mDevice->Present(std::exp2(mBrightness * 2 - 1));
    }
}

void BFDirect3DRenderer::OnView(const BFView& view)
{
    SetViewport(view.viewport);
    mPCDevice->GetTransforms().SetView(view);
    // The converted plane depends on the view and projection, so a new view needs a new
    // conversion.
    OnClipPlane();
}

void BFDirect3DRenderer::OnBaseMatrix()
{
    // Any base matrix counts as mirroring, whatever it contains.
    mPCDevice->SetMirrored(GetBaseMatrix().has_value());
}

void BFDirect3DRenderer::OnClipPlane()
{
    mDevice->Set(gfx::State::ClipPlane, GetClipPlane().has_value());
    // The plane is in the nodes' space; the device needs it in clip space.
    if (GetClipPlane()) {
        const BFMatrix toClip =
            GetBaseMatrix().value_or(BFMatrix()) * GetViewData().view * GetViewData().projection;
        const BFMatrix back = toClip.Invert();
        const BFVector3& n = GetClipPlane()->normal;
        // Points are row vectors, p' = p * M, so a plane is transformed by the inverse: each new
        // coefficient is one of its rows times (n, d). If M doubles all axes, the plane y = 3,
        // given as (0, 1, 0, -3), becomes (0, 0.5, 0, -3), which is y = 6.
        const auto convert = [&](const BFVector4& row) {
            return row.x * n.x + row.y * n.y + row.z * n.z + row.w * GetClipPlane()->d;
        };
        const float plane[] = {convert(back.r0), convert(back.r1), convert(back.r2), convert(back.r3)};
        mDevice->SetClipPlane(plane);
    }
}
