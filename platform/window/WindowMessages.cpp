#include "platform/input/Keyboard.h"
#include "platform/os/Latin1.h"
#include "platform/window/Window.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <array>
#include <deque>

namespace win {
namespace {

std::deque<Event> gMessages;
bool gInFront = true;  // offscreen there are no focus events
Uint16 gModifiers = 0; // modifier keys down at the last key event

void Post(Uint32 windowId, Message message, int wParam = 0, int lParam = 0)
{
    gMessages.push_back({SDL_GetWindowFromID(windowId), message, wParam, lParam});
}

bool IsFocusGainQueued()
{
    std::array<SDL_Event, 16> events;
    SDL_PumpEvents();
    const int count =
        SDL_PeepEvents(events.data(), int(events.size()), SDL_PEEKEVENT, SDL_WINDOWEVENT, SDL_WINDOWEVENT);
    return std::any_of(events.begin(), events.begin() + std::max(count, 0), [](const SDL_Event& event) {
        return event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED;
    });
}

void TranslateWindowEvent(const SDL_WindowEvent& event)
{
    if (event.event == SDL_WINDOWEVENT_CLOSE) {
        SDL_FlushEvent(SDL_QUIT); // SDL also sends it when the last window is closed
        Post(event.windowID, WM_DESTROY);
    } else if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED && !gInFront) {
        gInFront = true;
        Post(event.windowID, WM_ACTIVATEAPP, 1);
        Post(event.windowID, WM_SETFOCUS);
    } else if (event.event == SDL_WINDOWEVENT_FOCUS_LOST && gInFront && !IsFocusGainQueued()) {
        gInFront = false; // the focus went to another program, not to another window of ours
        Post(event.windowID, WM_KILLFOCUS);
        Post(event.windowID, WM_ACTIVATEAPP, 0);
    }
}

void TranslateKey(const SDL_KeyboardEvent& event)
{
    gModifiers = event.keysym.mod;
    const int virtualKey = keyboard::GetVirtualKey(event.keysym);
    if (virtualKey == 0) {
        return;
    }
    const bool alt = (gModifiers & KMOD_ALT) != 0;
    if (event.type == SDL_KEYUP) {
        Post(event.windowID, alt ? WM_SYSKEYUP : WM_KEYUP, virtualKey, 1);
        return;
    }
    Post(event.windowID, alt ? WM_SYSKEYDOWN : WM_KEYDOWN, virtualKey, 1);
    // SDL sends no text for Backspace, Tab, Enter and Escape.
    if (!alt && (virtualKey == 8 || virtualKey == 9 || virtualKey == 13 || virtualKey == 27)) {
        Post(event.windowID, WM_CHAR, virtualKey, 1);
    }
}

void Translate(const SDL_Event& event)
{
    switch (event.type) {
    case SDL_WINDOWEVENT:
        TranslateWindowEvent(event.window);
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        TranslateKey(event.key);
        break;
    case SDL_TEXTINPUT:
        if ((gModifiers & KMOD_LALT) == 0) { // right Alt types characters, left Alt gives commands
            for (const char character : ToLatin1(event.text.text)) {
                Post(event.text.windowID, WM_CHAR, std::uint8_t(character), 1);
            }
        }
        break;
    case SDL_QUIT: // SDL sends it for SIGINT and SIGTERM, too
        SDL_FlushEvent(SDL_QUIT);
        Post(0, WM_DESTROY);
        break;
    default:
        break;
    }
}

} // namespace

bool PeekMessage(Event& message)
{
    SDL_Event event;
    while (gMessages.empty() && SDL_PollEvent(&event) != 0) {
        Translate(event);
    }
    if (gMessages.empty()) {
        return false;
    }
    message = gMessages.front();
    gMessages.pop_front();
    return true;
}

void PostQuitMessage()
{
    Post(0, WM_QUIT);
}

void DropDeadKey()
{
    SDL_StopTextInput();
    SDL_StartTextInput();
}

bool IsKeyDown(int virtualKey)
{
    SDL_PumpEvents();
    return keyboard::IsDown(virtualKey);
}

} // namespace win
