/*
 * Holds the state behind a keyboard display, both for use without hardware and as the base of
 * displays that paint the page. Buttons are set from outside, and each update moves their current
 * state into the earlier one.
 */
#pragma once

#include "platform/peripherals/KeyboardDisplay.h"

#include <array>

// Stores the page and the state of the buttons, but needs no hardware.
class MemoryDisplay : public KeyboardDisplay {
public:
    bool IsConnected() const override { return mConnected; }

    int AddText(bool scrolling, int width) override;
    int AddBitmap(const std::string& iconFile, int width, int height) override;
    int AddBar(int width, int height) override;

    bool SetOrigin(int object, int x, int y) override;
    bool SetText(int object, const std::string& text) override;
    bool SetFill(int object, float fill) override;
    bool Show(int object, bool visible) override;

    bool WasPressed(int button) const override;
    // A derived class must call this before it sets new button states, or their presses are lost.
    void Update(std::uint32_t) override { mDownBefore = mDown; }

    const std::vector<Object>& GetPage() const override { return mPage; }
    void SetButton(int button, bool down) override { mDown.at(std::size_t(button)) = down; }
    void Connect(bool connected) override { mConnected = connected; }

private:
    int Add(Object object);
    template <class Action> bool Change(int object, Action action);

    // Adding an object may move the others, so references taken from GetPage don't outlast it.
    std::vector<Object> mPage;
    std::array<bool, kButtons> mDown = {};
    std::array<bool, kButtons> mDownBefore = {};
    bool mConnected = true;
};
