#pragma once

#include <string>
#include <vector>

struct SDL_Window;

// Windows, monitors, window messages and message boxes. Main thread only.
// Positions count from the upper left corner of the primary monitor, sizes are those inside the frame.
namespace win {

enum Message {
    WM_OTHER, // whatever the program does not care about; PeekMessage keeps it back
    WM_DESTROY,
    WM_SETFOCUS,
    WM_KILLFOCUS,
    WM_ACTIVATEAPP, // wParam: 1 when the program comes to the front, 0 when it leaves it
    WM_KEYDOWN,     // the four key messages: virtual key, repeat count
    WM_KEYUP,
    WM_SYSKEYDOWN, // with Alt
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
std::vector<DisplayMode> GetModes(); // of the primary monitor, each size once, the smallest first

// Null on failure. The window takes an OpenGL 4.5 core context, except a splash window and a full-screen one
// beside the primary monitor, which stays black. Full screen covers the monitor at the position.
SDL_Window* CreateWindow(const char* title, Style style, int x, int y, int width, int height);
void DestroyWindow(SDL_Window* window);
void SetTitle(SDL_Window* window, const std::string& title);
void SetIcon(SDL_Window* window, const std::string& bmpFile); // none when it is no picture
void SetSize(SDL_Window* window, int width, int height);      // nothing in full screen
void Focus(SDL_Window* window);                               // and to the front
void ShowCursor(bool on); // the system's arrow; the interface draws its own

DisplayMode GetPictureSize(const std::string& bmpFile);           // 0 x 0 when it is no picture
bool ShowPicture(SDL_Window* window, const std::string& bmpFile); // in a splash window

bool PeekMessage(Event& message); // takes the next one; false when there is none
void PostQuitMessage();
bool IsKeyDown(int virtualKey); // now, not as of the last message
void DropDeadKey(); // such as "^", which would go with the next letter. What was typed since the last message
                    // goes too

// True for OK and Yes. Where nobody can answer (no display, or OZE_UNATTENDED is set) the text goes to the
// error output instead.
bool ShowBox(const char* caption, const std::string& text, Box box = Box::Ok);

} // namespace win
