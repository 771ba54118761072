#pragma once

#include <SDL2/SDL.h>

// A virtual game pad for tests.
struct GamePadProbe {
    GamePadProbe()
    {
        // Without a display the window never has focus, and SDL would drop the game pad's events.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                          SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1, 0);
        pad = SDL_JoystickOpen(index);
    }
    ~GamePadProbe()
    {
        SDL_JoystickClose(pad);
        SDL_JoystickDetachVirtual(index);
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }
    GamePadProbe(const GamePadProbe&) = delete;
    GamePadProbe& operator=(const GamePadProbe&) = delete;

    void Button(SDL_GameControllerButton button, bool down) const
    {
        SDL_JoystickSetVirtualButton(pad, button, down ? 1 : 0);
    }
    void Stick(SDL_GameControllerAxis axis, float part) const // -1 to 1
    {
        SDL_JoystickSetVirtualAxis(pad, axis, Sint16(part * SDL_JOYSTICK_AXIS_MAX));
    }

    int index;
    SDL_Joystick* pad;
};
