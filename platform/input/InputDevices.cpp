#include "platform/input/InputDevices.h"

#include "platform/input/Keyboard.h"

#include <SDL2/SDL.h>
#include <bitset>
#include <utility>

namespace {

// Makes sure that no change of a key or button between two reads is missed: see InputDevices.
template <std::size_t kCount> class Presses {
public:
    using Keys = std::array<std::uint8_t, kCount>;

    void Change(std::size_t key) { mChanged.set(key); }
    void Read(Keys& keys) // in: the current state; out: the state to report
    {
        for (std::size_t i = 0; i < kCount; ++i) {
            if (mChanged[i] && keys[i] == mTold[i]) {
                keys[i] ^= 128;
            }
        }
        mTold = keys;
        mChanged.reset();
    }

private:
    Keys mTold = {};
    std::bitset<kCount> mChanged; // since the last read
};

// Tracks the mouse and the focus by events: SDL's own state would miss those that a test pushes.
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
        mKeys.Read(state.keys);
        return mFocused;
    }

    void ReadMouse(MouseState& state) override
    {
        SDL_PumpEvents();
        state = mMouse;
        mButtons.Read(state.buttons);
        mMouse.x = mMouse.y = mMouse.wheel = 0;
    }

    std::string GetKeyName(int scanCode) const override { return keyboard::GetKeyName(scanCode); }

    void SetCursor(float x, float y) override
    {
        const SDL_Point size = GetSize();
        mCursor = {int(x * float(size.x)), int(y * float(size.y))};
        if (SDL_Window* const window = GetWindow()) {
            SDL_WarpMouseInWindow(window, mCursor.x, mCursor.y);
        }
    }

    void GetCursor(float& x, float& y) const override // the centre of the cursor's pixel
    {
        const SDL_Point size = GetSize();
        x = (float(mCursor.x) + 0.5f) / float(size.x);
        y = (float(mCursor.y) + 0.5f) / float(size.y);
    }

    void Capture(bool on) override
    {
        SDL_Window* const window = GetWindow();
        const bool isFullScreen = (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN) != 0;
        // The pointer must not reach the black windows on other monitors.
        const bool isConfined = isFullScreen && SDL_GetNumVideoDisplays() > 1;
        SDL_SetRelativeMouseMode(on ? SDL_TRUE : SDL_FALSE);
        SDL_SetWindowMouseGrab(window, isConfined ? SDL_TRUE : SDL_FALSE);
        const bool isTyping = SDL_IsTextInputActive() != SDL_FALSE;
        if (on && isTyping) {
            SDL_StopTextInput(); // input methods, e.g. for Chinese, would take the keys that move the player
        } else if (!on && !isTyping) {
            SDL_StartTextInput();
        }
    }

    void Release() override
    {
        SDL_SetRelativeMouseMode(SDL_FALSE);
        SDL_SetWindowMouseGrab(GetWindow(), SDL_FALSE);
    }

private:
    SDL_Window* GetWindow() const { return SDL_GetWindowFromID(mWindowId); } // null once it is destroyed
    SDL_Point GetSize() const
    {
        SDL_Point size = {1, 1};
        SDL_GetWindowSize(GetWindow(), &size.x, &size.y);
        return size;
    }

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
            mCursor = {event.motion.x, event.motion.y};
            break;
        case SDL_MOUSEWHEEL:
            mMouse.wheel += 120 * event.wheel.y;
            break;
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (event.key.repeat == 0) {
                mKeys.Change(std::size_t(keyboard::GetScanCode(event.key.keysym.scancode)));
            }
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
            if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
                // The player clicked a black window on another monitor. GNOME needs the second call, as it
                // may refuse to activate a window that raises itself.
                SDL_RaiseWindow(GetWindow());
                SDL_SetWindowInputFocus(GetWindow());
            }
            return;
        }
        if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED) {
            mFocused = true;
            // SDL misses the release of a button over another program, and therefore skips its next press.
            mSkippedPresses =
                SDL_GetMouseState(nullptr, nullptr) & ~SDL_GetGlobalMouseState(nullptr, nullptr);
        } else if (event.event == SDL_WINDOWEVENT_FOCUS_LOST) {
            mFocused = false;
            mMouse.buttons = {}; // they may be released over another program
            mButtons = {};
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
            const std::uint8_t state = event.type == SDL_MOUSEBUTTONDOWN ? 128 : 0;
            const Uint32 button = SDL_BUTTON(event.button);
            const bool wasSkipped = (mSkippedPresses & button) != 0; // SDL didn't report the press
            mSkippedPresses &= ~button;
            // A button pressed before the focus was lost no longer counts, and neither does its release.
            if (std::exchange(mMouse.buttons[std::size_t(index)], state) != state || wasSkipped) {
                mButtons.Change(std::size_t(index));
            }
        }
    }

    Uint32 mWindowId;
    bool mFocused = true; // offscreen there are no focus events
    MouseState mMouse = {};
    Uint32 mSkippedPresses = 0; // SDL's mask of the buttons whose next press it will skip
    Presses<256> mKeys;
    Presses<std::tuple_size_v<decltype(MouseState::buttons)>> mButtons;
    SDL_Point mCursor = {}; // in the window's pixels
};

} // namespace

std::unique_ptr<InputDevices> InputDevices::Open(SDL_Window* window)
{
    return window ? std::make_unique<SDLInputDevices>(window) : nullptr;
}
