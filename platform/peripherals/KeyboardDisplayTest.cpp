/*
 * Checks through the public interface that the page keeps what is set on its objects, and that a
 * button counts as pressed only until the next update.
 */
#include "platform/peripherals/KeyboardDisplay.h"

#include <gtest/gtest.h>

TEST(KeyboardDisplay, StoresThePageAndReportsNewPresses)
{
    EXPECT_EQ(KeyboardDisplay::Open("none", "Applet", 160, 43), nullptr);
    const std::unique_ptr<KeyboardDisplay> display = KeyboardDisplay::Open("memory", "Applet", 160, 43);
    display->AddBar(160, 2);
    const int text = display->AddText(true, 60);
    EXPECT_TRUE(display->SetText(text, "Score") && display->SetOrigin(text, 60, 10) &&
                display->Show(text, false));
    // The text was added last, so the next number belongs to no object.
    EXPECT_FALSE(display->SetText(text + 1, "No such object"));
    const KeyboardDisplay::Object& shown = display->GetPage().at(std::size_t(text));
    EXPECT_EQ(shown.text, "Score");
    EXPECT_EQ(shown.x, 60);
    EXPECT_FALSE(shown.visible);

    display->SetButton(2, true);
    EXPECT_TRUE(display->WasPressed(2));
    // Copies the held button into the earlier state, which ends the press.
    display->Update(0);
    EXPECT_FALSE(display->WasPressed(2)); // still held down
}
