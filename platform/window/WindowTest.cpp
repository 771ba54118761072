#include "platform/window/Window.h"

#include "platform/input/InputProbe.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>
#include <memory>

namespace {

using namespace win;

std::vector<std::array<int, 3>> TakeMessages()
{
    std::vector<std::array<int, 3>> messages;
    for (Event event; PeekMessage(event);) {
        messages.push_back({event.message, event.wParam, event.lParam});
    }
    return messages;
}

TEST(Window, KeysHaveAScanCodeAVirtualKeyAndACharacter)
{
    const struct {
        SDL_Scancode place;
        SDL_Keycode writes;
        int modifiers, scanCode, virtualKey, character;
    } kCases[] = {
        {SDL_SCANCODE_ESCAPE, SDLK_ESCAPE, 0, 0x01, 27, 27},
        {SDL_SCANCODE_0, SDLK_0, 0, 0x0B, 48, 0},
        {SDL_SCANCODE_BACKSPACE, SDLK_BACKSPACE, 0, 0x0E, 8, 8},
        {SDL_SCANCODE_Q, SDLK_q, 0, 0x10, 'Q', 0},
        {SDL_SCANCODE_Q, SDLK_a, 0, 0x10, 'A', 0},     // French
        {SDL_SCANCODE_Q, 0x439, 0, 0x10, 'Q', 0},      // Russian
        {SDL_SCANCODE_1, SDLK_AMPERSAND, 0, 2, 49, 0}, // French
        {SDL_SCANCODE_RETURN, SDLK_RETURN, 0, 0x1C, 13, 13},
        {SDL_SCANCODE_KP_ENTER, SDLK_KP_ENTER, 0, 0x9C, 13, 13},
        {SDL_SCANCODE_GRAVE, SDLK_BACKQUOTE, 0, 0x29, 192, 0},
        {SDL_SCANCODE_RSHIFT, SDLK_RSHIFT, KMOD_RSHIFT, 0x36, 16, 0},
        {SDL_SCANCODE_F12, SDLK_F12, 0, 0x58, 123, 0},
        {SDL_SCANCODE_KP_0, SDLK_KP_0, KMOD_NUM, 0x52, 96, 0},
        {SDL_SCANCODE_KP_0, SDLK_KP_0, 0, 0x52, 45, 0},
        {SDL_SCANCODE_KP_PERIOD, SDLK_KP_PERIOD, 0, 0x53, 46, 0},
        {SDL_SCANCODE_DELETE, SDLK_DELETE, 0, 0xD3, 46, 0},
    };
    const InputProbe probe;
    TakeMessages();
    for (const auto& c : kCases) {
        SCOPED_TRACE(SDL_GetScancodeName(c.place));
        const SDL_Keysym key = {c.place, c.writes, Uint16(c.modifiers), 0};
        std::vector<std::array<int, 3>> expected = {{WM_KEYDOWN, c.virtualKey, 1}};
        if (c.character != 0) {
            expected.push_back({WM_CHAR, c.character, 1});
        }
        probe.Key(key, true);
        EXPECT_TRUE(IsKeyDown(c.virtualKey));
        EXPECT_EQ(keyboard::GetScanCodes()[std::size_t(c.scanCode)], 128);
        EXPECT_EQ(TakeMessages(), expected);
        probe.Key(key, false);
        EXPECT_FALSE(IsKeyDown(c.virtualKey));
        EXPECT_EQ(TakeMessages(), (std::vector<std::array<int, 3>>{{WM_KEYUP, c.virtualKey, 1}}));
    }
}

void Type(const char* text)
{
    SDL_Event event = {};
    event.type = SDL_TEXTINPUT;
    std::snprintf(event.text.text, sizeof(event.text.text), "%s", text);
    SDL_PushEvent(&event);
}

void PressAlt(const InputProbe& probe, SDL_Scancode place, int modifier)
{
    probe.Key({place, SDL_GetKeyFromScancode(place), Uint16(modifier), 0}, true);
    probe.Key({SDL_SCANCODE_RETURN, SDLK_RETURN, Uint16(modifier), 0}, true);
    Type("q");
    probe.Key({SDL_SCANCODE_RETURN, SDLK_RETURN, Uint16(modifier), 0}, false);
    probe.Key({place, SDL_GetKeyFromScancode(place), KMOD_NONE, 0}, false);
}

TEST(Window, EventsBecomeMessages)
{
    const struct {
        const char* name;
        void (*happens)(const InputProbe&);
        std::vector<std::array<int, 3>> messages;
    } kCases[] = {
        {"text, with a character that is too large",
         [](const InputProbe&) { Type("a\u00e9\u20ac\u0416!"); },
         {{WM_CHAR, 'a', 1}, {WM_CHAR, 0xE9, 1}, {WM_CHAR, '!', 1}}},
        {"left Alt commands",
         [](const InputProbe& p) { PressAlt(p, SDL_SCANCODE_LALT, KMOD_LALT); },
         {{WM_SYSKEYDOWN, 18, 1}, {WM_SYSKEYDOWN, 13, 1}, {WM_SYSKEYUP, 13, 1}, {WM_KEYUP, 18, 1}}},
        {"right Alt writes",
         [](const InputProbe& p) { PressAlt(p, SDL_SCANCODE_RALT, KMOD_RALT); },
         {{WM_SYSKEYDOWN, 18, 1},
          {WM_SYSKEYDOWN, 13, 1},
          {WM_CHAR, 'q', 1},
          {WM_SYSKEYUP, 13, 1},
          {WM_KEYUP, 18, 1}}},
        {"to another window of ours", [](const InputProbe& p) { p.Focus(false), p.Focus(true); }, {}},
        {"to another program",
         [](const InputProbe& p) { p.Focus(false); },
         {{WM_KILLFOCUS, 0, 0}, {WM_ACTIVATEAPP, 0, 0}}},
        {"and back",
         [](const InputProbe& p) { p.Focus(true); },
         {{WM_ACTIVATEAPP, 1, 0}, {WM_SETFOCUS, 0, 0}}},
        {"the last window is closed",
         [](const InputProbe& p) {
             p.Window(SDL_WINDOWEVENT_CLOSE);
             SDL_Event quit = {};
             quit.type = SDL_QUIT;
             SDL_PushEvent(&quit);
         },
         {{WM_DESTROY, 0, 0}}},
        {"the program quits", [](const InputProbe&) { PostQuitMessage(); }, {{WM_QUIT, 0, 0}}},
    };
    const InputProbe probe;
    TakeMessages();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        c.happens(probe);
        EXPECT_EQ(TakeMessages(), c.messages);
    }
}

TEST(Window, SplashShowsItsPicture)
{
    const InputProbe probe;
    const TestFolder folder;
    const std::string file = "Splash.bmp";
    SDL_Surface* const picture = SDL_CreateRGBSurfaceWithFormat(0, 20, 10, 24, SDL_PIXELFORMAT_BGR24);
    SDL_FillRect(picture, nullptr, SDL_MapRGB(picture->format, 10, 200, 30));
    SDL_SaveBMP(picture, file.c_str());
    SDL_FreeSurface(picture);

    EXPECT_EQ(GetPictureSize(file), (DisplayMode{20, 10}));
    EXPECT_EQ(GetPictureSize(file + "x"), DisplayMode());
    SDL_Window* const splash = CreateWindow("Banner", Style::Splash, 100, 100, 20, 10);
    EXPECT_FALSE(ShowPicture(splash, file + "x"));
    ASSERT_TRUE(ShowPicture(splash, "splash.bmp")); // letter case doesn't matter
    const SDL_Surface* const shown = SDL_GetWindowSurface(splash);
    Uint8 red = 0, green = 0, blue = 0;
    SDL_GetRGB(*static_cast<const Uint32*>(shown->pixels), shown->format, &red, &green, &blue);
    EXPECT_EQ(std::tuple(red, green, blue), std::tuple(10, 200, 30));
    DestroyWindow(splash);
}

TEST(Window, StaysOnTheMonitorWhenItGrows)
{
    const InputProbe probe;
    const int monitorWidth = GetMonitors()[0].width;
    SDL_Window* const window = CreateWindow("Banner", Style::Splash, 50, 60, 20, 10);
    SetSize(window, monitorWidth - 30, 10);
    int x = 0, y = 0;
    SDL_GetWindowPosition(window, &x, &y);
    EXPECT_EQ(std::pair(x, y), std::pair(30, 60));
    DestroyWindow(window);
}

TEST(Window, WorksWithoutADisplay)
{
    const InputProbe probe;
    // Keeps the driver loaded after the window is gone, because the leak check can't follow an unloaded one.
    ASSERT_EQ(SDL_GL_LoadLibrary(nullptr), 0);
    SDL_Window* const window = CreateWindow("Game", Style::Windowed, 50, 50, 320, 200);
    const SDL_GLContext context = SDL_GL_CreateContext(window);
    EXPECT_NE(context, nullptr) << SDL_GetError();
    SDL_GL_DeleteContext(context);
    DestroyWindow(window);

    const std::vector<Monitor> monitors = GetMonitors();
    ASSERT_EQ(monitors.size(), 1u);
    EXPECT_TRUE(monitors[0].primary);
    EXPECT_EQ(GetModes(), (std::vector<DisplayMode>{{monitors[0].width, monitors[0].height}}));

    testing::internal::CaptureStderr();
    EXPECT_TRUE(ShowBox("Fatal error!", "No map", Box::YesNo));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Fatal error!: No map\n");
}

} // namespace
