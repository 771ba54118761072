#include "common/code/framework/display/BFDisplayMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMath.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCWater.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"
#include "platform/window/Window.h"

namespace {

constexpr const char* kTitle = "Q7:Brimwall";
constexpr std::uint32_t kAllFeatures = 0x1F; // except reflections, which have an option

BFRef<BFDisplayMgr> gDisplayMgr;

} // namespace

BFDisplayMgr* BFDisplayMgr::Instance()
{
    if (!gDisplayMgr) {
        gDisplayMgr = BFRef<BFDisplayMgr>::Take(new BFDisplayMgr);
    }
    return gDisplayMgr.Get();
}

BFDisplayMgr* BFDisplayMgr::Get()
{
    return gDisplayMgr.Get();
}

void BFDisplayMgr::Destroy()
{
    gDisplayMgr = {};
}

void BFDisplayMgr::SetInstance(BFRef<BFDisplayMgr> display)
{
    gDisplayMgr = std::move(display);
}

BFDisplayMgr::BFDisplayMgr() : mSceneRoot(CreateSceneNode()) {}

BFDisplayMgr::~BFDisplayMgr()
{
    CloseWindows();
}

int BFDisplayMgr::InitDisplay(bool forceWindowed)
{
    if (const int status = Initialize(); status != 0) {
        mInitialized = false;
        return status;
    }
    ReadDisplayOptions();
    if (forceWindowed) {
        mFullScreen = false;
    }
    if (!CreateGameWindow() || !CreateRenderer()) {
        CloseWindows(); // they would cover the error message
        return -1;
    }
    CreateSceneCamera();
    CreateOverlayCamera();
    ResizeViewport();
    return 0;
}

int BFDisplayMgr::InitHandlers()
{
    static constexpr BFHandlerRow<BFDisplayMgr> kRows[] = {
        {kMsgSetFarPlane, &BFDisplayMgr::HandleSetFarPlane},
        {kMsgSetNearPlane, &BFDisplayMgr::HandleSetNearPlane},
    };
    return RegisterHandlers(*this, kRows);
}

void BFDisplayMgr::ReadDisplayOptions()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const BFGraphicsOptions& options = state.GetOptions()->mGraphics;
    mFullScreen = !state.TestFlags(BFGameStateMgr::kAutoServe) && options.mFullScreen;
    mVSync = mFullScreen && options.mVSyncEnabled;
}

bool BFDisplayMgr::CreateGameWindow()
{
    if (mWindow) {
        return true;
    }
    if (mFullScreen) {
        if (!CreateFullScreenWindows()) {
            BFErrorRecord("BFDisplayMgr::CreateGameWindow") << "could not create (fullscreen) window\n";
            return false;
        }
    } else {
        mWindow = win::CreateWindow(kTitle, win::Style::Windowed, 50, 50, mWidth, mHeight);
        if (!mWindow) {
            BFErrorRecord("BFDisplayMgr::CreateGameWindow") << "could not create window\n";
            return false;
        }
        mWindows.push_back(mWindow);
    }
    win::Focus(mWindow);
    return true;
}

bool BFDisplayMgr::CreateFullScreenWindows()
{
    for (const win::Monitor& monitor : win::GetMonitors()) {
        const std::string place = monitor.name + " attached to " + monitor.device + '\n';
        BFErrorRecord("BFDisplayMgr::CreateGameWindow")
            << "Creating a " << monitor.width << 'x' << monitor.height << " window at " << monitor.x << ','
            << monitor.y << " on monitor " << place;
        SDL_Window* const window = win::CreateWindow(kTitle, win::Style::FullScreen, monitor.x, monitor.y,
                                                     monitor.width, monitor.height);
        if (!window) {
            continue;
        }
        mWindows.push_back(window);
        if (monitor.primary) {
            mWindow = window;
            BFErrorRecord("BFDisplayMgr::CreateGameWindow") << "Game running on primary display " << place;
        }
    }
    return mWindow != nullptr;
}

bool BFDisplayMgr::CreateRenderer()
{
    if (mRenderer) {
        return true;
    }
    std::uint32_t flags = BFGameStateMgr::Get()->GetOptions()->mGraphics.mUsePrimaryDisplayDevice
                              ? BFDirect3DRenderer::kPrimaryDisplay
                              : BFDirect3DRenderer::kAnyDisplay;
    if (mFullScreen) {
        flags |= BFDirect3DRenderer::kFullScreen;
    }
    mRenderer = std::make_unique<BFDirect3DRenderer>();
    mRenderer->SetFeatures(kAllFeatures);
    mRenderer->SetVSync(mVSync);
    if (!mRenderer->Initialize(mWindow, flags, mWidth, mHeight)) {
        BFErrorRecord("BFDisplayMgr::CreateRenderer") << "Could not initialize renderer\n";
        mRenderer.reset();
        return false;
    }
    BFSurfaceManager& textures = mRenderer->GetSurfaceManager();
    if (BFString path; BFFileSystem::Get().FindFile("default.bfb", path)) {
        textures.SetDefaultFile(path);
    }
    textures.SetDefaultTexture(textures.GetTexture("default.bfb", BFPerformanceType::Interface));
    return true;
}

void BFDisplayMgr::CreateSceneCamera()
{
    mCamera.mFieldOfView = kBFPi / 4;
    mCamera.mUp = {0, 0, 1};
    mCamera.mNear = 0.1f;
    mCamera.mFar = 1000;
    mCamera.mSortedDraw = mCamera.mBatching = true;
    mCamera.SetDrawQueue(&mDrawQueue);
    mCamera.SetBatchList(&mBatchList);
}

void BFDisplayMgr::CreateOverlayCamera()
{
    mOverlayCamera.mFieldOfView = kBFPi / 4;
    mOverlayCamera.mUp = {0, 0, 1};
    mOverlayCamera.mNear = 0.5f;
    mOverlayCamera.mFar = 1000;
}

void BFDisplayMgr::SetViewport(int left, int top, int right, int bottom)
{
    mWidth = right - left;
    mHeight = bottom - top;
    for (BFCamera* const camera : {&mOverlayCamera, static_cast<BFCamera*>(&mCamera)}) {
        camera->mViewport = {float(left), float(right), float(top), float(bottom)};
        camera->mAspect = float(mWidth) / float(mHeight);
        camera->UpdateMatrices();
    }
}

void BFDisplayMgr::HandleSetFarPlane(const BFGameMessage& message)
{
    message.Read(mCamera.mFar);
}

void BFDisplayMgr::HandleSetNearPlane(const BFGameMessage& message)
{
    message.Read(mCamera.mNear);
}

bool BFDisplayMgr::BeginFrame()
{
    ApplyDebugDisplay();
    BFPCWater::sTime = BFClockMgr::Get()->GetTime();
    return mRenderer->BeginFrame();
}

void BFDisplayMgr::ApplyDebugDisplay()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    BFDebugOptions& options = state.GetOptions()->mDebug;
    mShowsFrameRate = state.IsGameType7() && options.mShowFrameRate;
    options.mShowPlayerPosition = mShowsFrameRate;
}

std::uint32_t BFDisplayMgr::GetSceneCounter() const
{
    return mRenderer->GetFrameNumber();
}

void BFDisplayMgr::EndFrame()
{
    mRenderer->EndFrame();
}

void BFDisplayMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    if (what == 0) {
        ClearScene();
        if (mRenderer) {
            mRenderer->GetTextureMemory().EvictTextures(false); // textures still in use are reloaded
        }
    }
}

void BFDisplayMgr::ClearScene()
{
    ClearModelCache();
    mSceneRoot->ReleaseAllChildren();
    mSceneLights.clear();
    mCamera.mRoom = nullptr; // rooms are deleted with the map
}

void BFDisplayMgr::Release()
{
    if (!IsReleased()) {
        BFRunnable::Release();
        ClearScene();
        CloseWindows();
    }
}

void BFDisplayMgr::CloseWindows()
{
    mRenderer.reset(); // it draws into one of the windows
    for (SDL_Window* const window : mWindows) {
        win::DestroyWindow(window);
    }
    mWindows.clear();
    mWindow = nullptr;
}
