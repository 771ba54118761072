#include "platform/input/GamePad.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <cstdlib>

struct GamePad::Device {
    bool Find() // false without a game pad
    {
        if (controller && !SDL_GameControllerGetAttached(controller.get())) {
            controller.reset();
        }
        for (int i = 0; !controller && i < SDL_NumJoysticks(); ++i) {
            controller.reset(SDL_GameControllerOpen(i));
        }
        return controller != nullptr;
    }

    struct Close {
        void operator()(SDL_GameController* pad) const { SDL_GameControllerClose(pad); }
    };
    bool FollowTrigger(std::size_t side, SDL_GameControllerAxis axis) // true while it is pulled
    {
        constexpr int kPulled = SDL_JOYSTICK_AXIS_MAX / 3, kLetGo = SDL_JOYSTICK_AXIS_MAX / 5;
        // Hysteresis: a finger that holds the trigger halfway trembles.
        isPulled[side] =
            SDL_GameControllerGetAxis(controller.get(), axis) > (isPulled[side] ? kLetGo : kPulled);
        return isPulled[side];
    }

    bool isReady = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    std::array<bool, 2> isPulled = {};
    std::unique_ptr<SDL_GameController, Close> controller;
};

GamePad::GamePad() : mDevice(std::make_unique<Device>()) {}

GamePad::~GamePad()
{
    mDevice->controller.reset();
    if (mDevice->isReady) {
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }
}

GamePad::State GamePad::Read()
{
    constexpr int kFull = 1000;
    constexpr int kRest = 8000; // dead zone: sticks don't return exactly to the centre
    static constexpr std::array kSticks = {SDL_CONTROLLER_AXIS_LEFTX, SDL_CONTROLLER_AXIS_LEFTY,
                                           SDL_CONTROLLER_AXIS_RIGHTX, SDL_CONTROLLER_AXIS_RIGHTY};
    static constexpr std::array kButtons = {SDL_CONTROLLER_BUTTON_A,
                                            SDL_CONTROLLER_BUTTON_B,
                                            SDL_CONTROLLER_BUTTON_X,
                                            SDL_CONTROLLER_BUTTON_Y,
                                            SDL_CONTROLLER_BUTTON_BACK,
                                            SDL_CONTROLLER_BUTTON_START,
                                            SDL_CONTROLLER_BUTTON_LEFTSTICK,
                                            SDL_CONTROLLER_BUTTON_RIGHTSTICK,
                                            SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
                                            SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
                                            SDL_CONTROLLER_BUTTON_DPAD_UP,
                                            SDL_CONTROLLER_BUTTON_DPAD_DOWN,
                                            SDL_CONTROLLER_BUTTON_DPAD_LEFT,
                                            SDL_CONTROLLER_BUTTON_DPAD_RIGHT};
    State state;
    if (!mDevice->isReady) {
        return state;
    }
    SDL_GameControllerUpdate();
    if (!mDevice->Find()) {
        return state;
    }
    SDL_GameController* const pad = mDevice->controller.get();
    for (std::size_t i = 0; i < kSticks.size(); ++i) {
        const int value = SDL_GameControllerGetAxis(pad, kSticks[i]);
        const int beyond = std::max(std::abs(value) - kRest, 0) * kFull / (SDL_JOYSTICK_AXIS_MAX - kRest);
        state.sticks[i] = std::min(beyond, kFull) * (value < 0 ? -1 : 1);
    }
    for (std::size_t i = 0; i < kButtons.size(); ++i) {
        state.buttons[i] = SDL_GameControllerGetButton(pad, kButtons[i]) != 0;
    }
    state.buttons[kLeftTrigger] = mDevice->FollowTrigger(0, SDL_CONTROLLER_AXIS_TRIGGERLEFT);
    state.buttons[kRightTrigger] = mDevice->FollowTrigger(1, SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
    return state;
}
