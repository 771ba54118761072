#include "platform/input/InputDevices.h"

#include "platform/input/InputProbe.h"

#include <gtest/gtest.h>

namespace {

TEST(InputDevices, MouseReportsChangesSinceTheLastRead)
{
    const InputProbe probe;
    const auto devices = InputDevices::Open(probe.window);
    probe.Move(5, -3);
    probe.Move(2, 1);
    probe.Wheel(2);
    probe.Button(SDL_BUTTON_RIGHT, true);
    probe.Button(SDL_BUTTON_X1, true);

    MouseState mouse;
    devices->ReadMouse(mouse);
    EXPECT_EQ(std::tuple(mouse.x, mouse.y, mouse.wheel), std::tuple(7, -2, 240));
    EXPECT_EQ(mouse.buttons, (std::array<std::uint8_t, 8>{0, 128, 0, 128}));
    devices->ReadMouse(mouse);
    EXPECT_EQ(std::tuple(mouse.x, mouse.y, mouse.wheel), std::tuple(0, 0, 0));
    EXPECT_EQ(mouse.buttons[1], 128);

    probe.Focus(false); // the button may be released over another program
    devices->ReadMouse(mouse);
    EXPECT_EQ(mouse.buttons[1], 0);
    probe.Focus(true);
    probe.Button(SDL_BUTTON_RIGHT, false); // must not count as a click
    devices->ReadMouse(mouse);
    EXPECT_EQ(mouse.buttons[1], 0);
}

TEST(InputDevices, ShortTapsAreNotMissed)
{
    constexpr int kKey = 0x1E;
    const InputProbe probe;
    const auto devices = InputDevices::Open(probe.window);
    const auto press = [&](bool down) {
        probe.Key(kKey, down);
        probe.Button(SDL_BUTTON_LEFT, down);
    };
    const auto expect = [&](std::uint8_t told) {
        KeyboardState keyboard;
        MouseState mouse;
        devices->ReadKeyboard(keyboard);
        devices->ReadMouse(mouse);
        EXPECT_EQ(std::pair(keyboard.keys[kKey], mouse.buttons[0]), std::pair(told, told));
    };
    press(true), press(false);
    expect(128), expect(0), expect(0);
    press(true);
    expect(128);
    press(false), press(true);
    expect(0), expect(128), expect(128);
}

TEST(InputDevices, KeyboardIsOnlyReadWithFocus)
{
    const InputProbe probe;
    const auto devices = InputDevices::Open(probe.window);
    KeyboardState keyboard;
    EXPECT_TRUE(devices->ReadKeyboard(keyboard));
    probe.Focus(false);
    EXPECT_FALSE(devices->ReadKeyboard(keyboard));
    probe.Focus(true);
    EXPECT_TRUE(devices->ReadKeyboard(keyboard));
}

TEST(InputDevices, NothingIsTypedWhileTheMouseIsCaptured)
{
    const InputProbe probe;
    const auto devices = InputDevices::Open(probe.window);
    devices->Capture(true);
    EXPECT_FALSE(SDL_IsTextInputActive());
    devices->Capture(false);
    EXPECT_TRUE(SDL_IsTextInputActive());
}

TEST(InputDevices, SettingTheCursorIsNotAMouseMovement)
{
    const InputProbe probe;
    const auto devices = InputDevices::Open(probe.window);
    devices->SetCursor(0.25f, 0.5f);
    MouseState mouse;
    devices->ReadMouse(mouse);
    float x = 0, y = 0;
    devices->GetCursor(x, y);
    EXPECT_NEAR(x, 0.25f, 1e-3f);
    EXPECT_NEAR(y, 0.5f, 2e-3f);
    EXPECT_EQ(std::pair(mouse.x, mouse.y), std::pair(0, 0));
}

} // namespace
