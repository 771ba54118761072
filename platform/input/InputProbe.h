#pragma once

#include "platform/input/Keyboard.h"
#include "platform/window/Window.h"

#include <SDL2/SDL.h>
#include <cstdlib>

// Simulates a player's input in tests: opens an offscreen window and sends events to it.
struct InputProbe {
    InputProbe()
    {
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        window = win::CreateWindow("Test", win::Style::Splash, 50, 50, 640, 480);
        SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
        SDL_AddEventWatch(FollowPointer, &pointer);
    }
    ~InputProbe()
    {
        SDL_DelEventWatch(FollowPointer, &pointer);
        // The keyboard's state outlives the window, so release all keys for the next test.
        const std::array<std::uint8_t, 256> keys = keyboard::GetScanCodes();
        for (std::size_t scanCode = 0; scanCode < keys.size(); ++scanCode) {
            if (keys[scanCode] != 0) {
                Key(int(scanCode), false);
            }
        }
        win::DestroyWindow(window);
    }
    InputProbe(const InputProbe&) = delete;
    InputProbe& operator=(const InputProbe&) = delete;

    void Key(const SDL_Keysym& key, bool down) const
    {
        SDL_Event event = {};
        event.type = down ? SDL_KEYDOWN : SDL_KEYUP;
        event.key.windowID = SDL_GetWindowID(window);
        event.key.keysym = key;
        SDL_PushEvent(&event);
    }

    void Key(int scanCode, bool down) const
    {
        const SDL_Scancode place = keyboard::GetPlace(scanCode);
        Key({place, SDL_GetKeyFromScancode(place), KMOD_NONE, 0}, down);
    }

    void Write(const std::string& utf8) const
    {
        SDL_Event event = {};
        event.type = SDL_TEXTINPUT;
        event.text.windowID = SDL_GetWindowID(window);
        utf8.copy(event.text.text, sizeof event.text.text - 1);
        SDL_PushEvent(&event);
    }

    void Button(int button, bool down) const // SDL's number: left 1, middle 2, right 3
    {
        SDL_Event event = {};
        event.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
        event.button.button = std::uint8_t(button);
        SDL_PushEvent(&event);
    }

    void Move(int x, int y) const // in pixels
    {
        SDL_Event event = {};
        event.type = SDL_MOUSEMOTION;
        event.motion.x = pointer.x + x;
        event.motion.y = pointer.y + y;
        event.motion.xrel = x;
        event.motion.yrel = y;
        SDL_PushEvent(&event);
    }

    void Wheel(int notches) const
    {
        SDL_Event event = {};
        event.type = SDL_MOUSEWHEEL;
        event.wheel.y = notches;
        SDL_PushEvent(&event);
    }

    void Window(SDL_WindowEventID what) const
    {
        SDL_Event event = {};
        event.type = SDL_WINDOWEVENT;
        event.window.windowID = SDL_GetWindowID(window);
        event.window.event = std::uint8_t(what);
        SDL_PushEvent(&event);
    }

    void Focus(bool gained) const
    {
        Window(gained ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST);
    }

    static int FollowPointer(void* place, SDL_Event* event) // also sees moves by the program itself
    {
        if (event->type == SDL_MOUSEMOTION) {
            *static_cast<SDL_Point*>(place) = {event->motion.x, event->motion.y};
        }
        return 0;
    }

    SDL_Window* window;
    SDL_Point pointer = {};
};
