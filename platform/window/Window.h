#pragma once

#include <string>
#include <vector>

struct SDL_Window;

// Windows, monitors, window messages and message boxes. Main thread only.
// Positions are relative to the upper left corner of the primary monitor. Sizes exclude the frame.
namespace win {

enum Message {
    WM_OTHER, // anything else; PeekMessage never returns it
    WM_DESTROY,
    WM_SETFOCUS,
    WM_KILLFOCUS,
    WM_ACTIVATEAPP, // wParam: 1 when the program comes to the front, else 0
    WM_KEYDOWN,     // the four key messages: virtual key, repeat count
    WM_KEYUP,
    WM_SYSKEYDOWN, // key pressed while Alt is down
    WM_SYSKEYUP,
    WM_CHAR, // character below 256, repeat count
    WM_QUIT,
};

struct Event {
    SDL_Window* window;
    Message message;
    int wParam, lParam;
};

struct Monitor {
    std::string name, device;
    int x, y, width, height;
    bool primary;
};

struct DisplayMode {
    int width, height;
    auto operator<=>(const DisplayMode&) const = default;
};

enum class Style { Windowed, FullScreen, Splash };
enum class Box { Ok, YesNo };

std::vector<Monitor> GetMonitors();
std::vector<DisplayMode> GetModes(); // modes of the primary monitor: each size once, smallest first

// Null on failure. The window supports an OpenGL core context, except a splash window and a full-screen
// one on a secondary monitor, which stays black. Full screen covers the monitor at the position.
SDL_Window* CreateWindow(const char* title, Style style, int x, int y, int width, int height);
void DestroyWindow(SDL_Window* window);
void SetTitle(SDL_Window* window, const std::string& title);
void SetIcon(SDL_Window* window, const std::string& bmpFile); // does nothing when the file isn't a picture
void SetSize(SDL_Window* window, int width, int height);      // does nothing in full screen
void Focus(SDL_Window* window);                               // also brings it to the front
void ShowCursor(bool on); // the system's arrow; the interface draws its own

DisplayMode GetPictureSize(const std::string& bmpFile);           // 0 x 0 when it isn't a picture
bool ShowPicture(SDL_Window* window, const std::string& bmpFile); // opens a splash window

bool PeekMessage(Event& message); // takes the next message; false when there is none
void PostQuitMessage();
bool IsKeyDown(int virtualKey); // now, not as of the last message
// Drops a pending dead key, such as "^", and all text typed since the last message.
void DropDeadKey();

// True for OK and Yes. Without a display, or when OZE_UNATTENDED is set, writes the text to the error output
// instead and returns true.
bool ShowBox(const char* caption, const std::string& text, Box box = Box::Ok);

} // namespace win
