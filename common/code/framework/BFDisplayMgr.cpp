#include "common/code/framework/BFDisplayMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRef.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "platform/window/Window.h"

namespace {

constexpr const char* kTitle = "Q7:Brimwall";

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
    return CreateGameWindow() ? 0 : -1;
}

void BFDisplayMgr::ReadDisplayOptions()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    mFullScreen = !state.TestFlags(BFGameStateMgr::kAutoServe) && state.GetOptions()->mGraphics.mFullScreen;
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

void BFDisplayMgr::Release()
{
    if (!IsReleased()) {
        BFRunnable::Release();
        CloseWindows();
    }
}

void BFDisplayMgr::CloseWindows()
{
    for (SDL_Window* const window : mWindows) {
        win::DestroyWindow(window);
    }
    mWindows.clear();
    mWindow = nullptr;
}
