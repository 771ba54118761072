#include "platform/input/InputDevices.h"

#include "platform/input/Keyboard.h"

#include <SDL2/SDL.h>
#include <utility>

namespace {

// Collects what the events say about the mouse and the focus, for the same reason as the keyboard does.
class SDLInputDevices final : public InputDevices {
public:
    explicit SDLInputDevices(SDL_Window* window) : mWindowId(SDL_GetWindowID(window))
    {
        SDL_AddEventWatch(Follow, this);
        Capture(false);
    }
    ~SDLInputDevices() override
    {
        SDL_DelEventWatch(Follow, this);
        SDL_SetRelativeMouseMode(SDL_FALSE);
    }
    SDLInputDevices(const SDLInputDevices&) = delete;
    SDLInputDevices& operator=(const SDLInputDevices&) = delete;

    bool ReadKeyboard(KeyboardState& state) override
    {
        SDL_PumpEvents();
        state.keys = keyboard::GetScanCodes();
        return mFocused;
    }

    void ReadMouse(MouseState& state) override
    {
        SDL_PumpEvents();
        state = mMouse;
        mMouse.x = mMouse.y = mMouse.wheel = 0;
    }

    std::string GetKeyName(int scanCode) const override { return keyboard::GetKeyName(scanCode); }

    void SetCursor(int x, int y) override
    {
        mCursorX = x;
        mCursorY = y;
        if (SDL_Window* const window = GetWindow()) {
            SDL_WarpMouseInWindow(window, x, y);
        }
    }

    void GetCursor(int& x, int& y) const override
    {
        x = mCursorX;
        y = mCursorY;
    }

    void Capture(bool on) override
    {
        const bool fullScreen = (SDL_GetWindowFlags(GetWindow()) & SDL_WINDOW_FULLSCREEN) != 0;
        SDL_SetRelativeMouseMode(on || fullScreen ? SDL_TRUE : SDL_FALSE);
    }

private:
    SDL_Window* GetWindow() const { return SDL_GetWindowFromID(mWindowId); } // null once it is destroyed

    static int Follow(void* self, SDL_Event* event)
    {
        static_cast<SDLInputDevices*>(self)->Follow(*event);
        return 0;
    }

    void Follow(const SDL_Event& event)
    {
        switch (event.type) {
        case SDL_WINDOWEVENT:
            FollowWindow(event.window);
            break;
        case SDL_MOUSEMOTION:
            mMouse.x += event.motion.xrel;
            mMouse.y += event.motion.yrel;
            mCursorX = event.motion.x;
            mCursorY = event.motion.y;
            break;
        case SDL_MOUSEWHEEL:
            mMouse.wheel += 120 * event.wheel.y;
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            FollowButton(event.button);
            break;
        default:
            break;
        }
    }

    void FollowWindow(const SDL_WindowEvent& event)
    {
        if (event.windowID != mWindowId) {
            return;
        }
        if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
            mFocused = true;
        } else if (event.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            mFocused = false;
            mMouse.buttons = {}; // another program may see them come up
        }
    }

    void FollowButton(const SDL_MouseButtonEvent& event)
    {
        int index = event.button - 1;
        if (event.button == SDL_BUTTON_RIGHT) {
            index = 1;
        } else if (event.button == SDL_BUTTON_MIDDLE) {
            index = 2;
        }
        if (index >= 0 && index < int(mMouse.buttons.size())) {
            mMouse.buttons[std::size_t(index)] = event.type == SDL_MOUSEBUTTONDOWN ? 128 : 0;
        }
    }

    Uint32 mWindowId;
    bool mFocused = true; // until lost; offscreen nobody tells
    MouseState mMouse = {};
    int mCursorX = 0, mCursorY = 0;
};

} // namespace

std::unique_ptr<InputDevices> InputDevices::Open(SDL_Window* window)
{
    return window ? std::make_unique<SDLInputDevices>(window) : nullptr;
}
