#include "platform/window/Window.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/input/Keyboard.h"
#include "platform/os/Files.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <iostream>
#include <langinfo.h>
#include <locale.h>
#include <memory>

namespace win {
namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

// SDL turns SIGTERM into a request to quit. Closing the terminal must do the same, unless nohup was used.
void QuitWithTerminal()
{
    struct sigaction action = {};
    if (sigaction(SIGHUP, nullptr, &action) == 0 && action.sa_handler == SIG_DFL) {
        std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    }
}

bool StartVideo()
{
    QuitWithTerminal();
    // Without this list, SDL would open an invisible window if there is no display.
    if (!SDL_GetHint(SDL_HINT_VIDEODRIVER)) {
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,kmsdrm");
    }
    // The video subsystem stays up until the process ends, so that windows and input devices can be destroyed
    // in any order.
    if (!SDL_WasInit(SDL_INIT_VIDEO) && SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
        return false;
    }
    // The splash picture must not wait for the graphics driver to load.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    keyboard::Follow();
    return true;
}

Surface LoadPicture(const std::string& bmpFile)
{
    return {SDL_LoadBMP(FindRealPath(bmpFile).c_str()), SDL_FreeSurface};
}

SDL_Rect GetBounds(int display)
{
    SDL_Rect bounds = {};
    SDL_GetDisplayBounds(display, &bounds);
    return bounds;
}

// Releases the pointer, which a full-screen game grabs, while a message box is open.
class FreePointer {
public:
    FreePointer() : mWindow(SDL_GetGrabbedWindow()), mWasRelative(SDL_GetRelativeMouseMode())
    {
        Set(SDL_FALSE, SDL_FALSE);
    }
    ~FreePointer() { Set(mWasRelative, SDL_TRUE); }
    FreePointer(const FreePointer&) = delete;
    FreePointer& operator=(const FreePointer&) = delete;

private:
    void Set(SDL_bool isRelative, SDL_bool isGrabbed) const
    {
        SDL_SetRelativeMouseMode(isRelative);
        if (mWindow) {
            SDL_SetWindowMouseGrab(mWindow, isGrabbed);
        }
    }
    SDL_Window* mWindow;
    SDL_bool mWasRelative;
};

// SDL doesn't wrap lines, which could extend beyond the monitor.
std::string WrapLines(std::string text)
{
    constexpr std::size_t kLongest = 80;
    for (std::size_t start = 0; text.size() - start > kLongest;) {
        const std::size_t end = text.find_last_of(" \n", start + kLongest);
        if (end == std::string::npos || end < start) {
            break; // one long word
        }
        text[end] = '\n';
        start = end + 1;
    }
    return text;
}

// A message box only shows characters of the locale. If that isn't installed, the text would end at the first
// accent.
void UseUnicode()
{
    const locale_t locale = newlocale(LC_CTYPE_MASK, "", nullptr);
    const bool isUnicode = locale && std::string_view(nl_langinfo_l(CODESET, locale)) == "UTF-8";
    if (locale) {
        freelocale(locale);
    }
    if (!isUnicode) {
        setenv("LC_ALL", "C.UTF-8", 1);
    }
}

bool HasDisplay()
{
    const char* const driver = StartVideo() ? SDL_GetCurrentVideoDriver() : nullptr;
    return driver && std::string_view(driver) != "offscreen" && std::string_view(driver) != "dummy";
}

} // namespace

std::vector<Monitor> GetMonitors()
{
    std::vector<Monitor> monitors;
    if (!StartVideo()) {
        return monitors;
    }
    const SDL_Rect primary = GetBounds(0); // SDL lists the primary monitor first
    for (int i = 0; i < SDL_GetNumVideoDisplays(); ++i) {
        const SDL_Rect bounds = GetBounds(i);
        if (i > 0 && bounds.x == primary.x && bounds.y == primary.y) {
            continue; // shows the same picture as the primary monitor
        }
        const char* const name = SDL_GetDisplayName(i);
        monitors.push_back({name ? name : "", "DISPLAY" + std::to_string(i + 1), bounds.x - primary.x,
                            bounds.y - primary.y, bounds.w, bounds.h, i == 0});
    }
    return monitors;
}

std::vector<DisplayMode> GetModes()
{
    std::vector<DisplayMode> modes;
    if (!StartVideo()) {
        return modes;
    }
    const SDL_Rect desktop = GetBounds(0);
    modes.push_back({desktop.w, desktop.h}); // the only mode offscreen
    SDL_DisplayMode mode;
    for (int i = 0; SDL_GetDisplayMode(0, i, &mode) == 0; ++i) {
        if (mode.w > 0) {
            modes.push_back({mode.w, mode.h});
        }
    }
    std::ranges::sort(modes);
    const auto repeated = std::ranges::unique(modes);
    modes.erase(repeated.begin(), repeated.end());
    return modes;
}

SDL_Window* CreateWindow(const char* title, Style style, int x, int y, int width, int height)
{
    StartVideo();
    // The graphics device draws into a buffer of its own and copies it here, so the window needs no depth.
    static constexpr std::pair<SDL_GLattr, int> kAttributes[] = {
        {SDL_GL_CONTEXT_MAJOR_VERSION, 4},
        {SDL_GL_CONTEXT_MINOR_VERSION, 3},
        {SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE},
        {SDL_GL_RED_SIZE, 8},
        {SDL_GL_GREEN_SIZE, 8},
        {SDL_GL_BLUE_SIZE, 8},
        {SDL_GL_DEPTH_SIZE, 0},
    };
    for (const auto& [attribute, value] : kAttributes) {
        SDL_GL_SetAttribute(attribute, value);
    }

    const bool cover = style == Style::FullScreen && (x != 0 || y != 0);
    Uint32 flags = cover ? SDL_WINDOW_SKIP_TASKBAR : SDL_WINDOW_OPENGL;
    if (style == Style::FullScreen) {
        flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    } else if (style == Style::Splash) {
        flags = SDL_WINDOW_BORDERLESS | SDL_WINDOW_ALWAYS_ON_TOP | SDL_WINDOW_SKIP_TASKBAR;
    }
    // KDE's Alt+Tab leaves out windows of this type, but not those that skip the taskbar. Other desktops
    // treat it like a normal window.
    SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, cover ? "_KDE_NET_WM_WINDOW_TYPE_TOPMENU" : "");
    const SDL_Rect primary = GetBounds(0);
    SDL_Window* const window = SDL_CreateWindow(title, primary.x + x, primary.y + y, width, height, flags);
    if (!window) {
        BFErrorRecord("win::CreateWindow") << SDL_GetError() << '\n';
    } else if (cover) {
        SDL_FillRect(SDL_GetWindowSurface(window), nullptr, 0);
        SDL_UpdateWindowSurface(window);
    }
    return window;
}

void DestroyWindow(SDL_Window* window)
{
    SDL_DestroyWindow(window);
}

void SetTitle(SDL_Window* window, const std::string& title)
{
    SDL_SetWindowTitle(window, title.c_str());
}

void SetIcon(SDL_Window* window, const std::string& bmpFile)
{
    if (const Surface picture = LoadPicture(bmpFile)) {
        SDL_SetWindowIcon(window, picture.get());
    }
}

void SetSize(SDL_Window* window, int width, int height)
{
    if ((SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0) {
        return;
    }
    SDL_Rect monitor = {}; // before growing, which may move the window's centre to the next monitor
    SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &monitor);
    SDL_SetWindowSize(window, width, height);
    // Growing must not push the picture's right or lower edge off the monitor.
    SDL_PumpEvents(); // a new window learns the size of its frame from them
    int x = 0, y = 0, top = 0, left = 0, bottom = 0, right = 0;
    SDL_GetWindowPosition(window, &x, &y);
    SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
    const int fittingX = std::max(monitor.x + left, std::min(x, monitor.x + monitor.w - width - right));
    const int fittingY = std::max(monitor.y + top, std::min(y, monitor.y + monitor.h - height - bottom));
    if (fittingX != x || fittingY != y) {
        SDL_SetWindowPosition(window, fittingX, fittingY);
    }
}

void Focus(SDL_Window* window)
{
    SDL_RaiseWindow(window);
}

void ShowCursor(bool on)
{
    SDL_ShowCursor(on ? SDL_ENABLE : SDL_DISABLE);
}

DisplayMode GetPictureSize(const std::string& bmpFile)
{
    const Surface picture = LoadPicture(bmpFile);
    return picture ? DisplayMode{picture->w, picture->h} : DisplayMode{};
}

bool ShowPicture(SDL_Window* window, const std::string& bmpFile)
{
    const Surface picture = LoadPicture(bmpFile);
    return picture && SDL_BlitSurface(picture.get(), nullptr, SDL_GetWindowSurface(window), nullptr) == 0 &&
           SDL_UpdateWindowSurface(window) == 0;
}

bool ShowBox(const char* caption, const std::string& text, Box box)
{
    static constexpr SDL_MessageBoxButtonData kYesNo[] = {
        {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT, 1, "Yes"},
        {SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 0, "No"},
    };
    static constexpr SDL_MessageBoxButtonData kOk[] = {
        {SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT | SDL_MESSAGEBOX_BUTTON_ESCAPEKEY_DEFAULT, 1, "OK"},
    };
    const bool ask = box == Box::YesNo;
    const std::string lines = WrapLines(text);
    const SDL_MessageBoxData data = {SDL_MESSAGEBOX_INFORMATION, nullptr, caption, lines.c_str(), ask ? 2 : 1,
                                     ask ? kYesNo : kOk,         nullptr};
    int answer = 0;
    const auto show = [&data, &answer] {
        const FreePointer pointer;
        UseUnicode();
        return SDL_ShowMessageBox(&data, &answer) == 0;
    };
    if (std::getenv("OZE_UNATTENDED") || !HasDisplay() || !show()) {
        std::cerr << caption << ": " << text << std::endl;
        return true;
    }
    return !ask || answer == 1; // closing the box means No
}

} // namespace win
