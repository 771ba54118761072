/*
 * Checks how the intensity of an overlay rises, falls and stops at its limits over a series of
 * updates.
 */
#include "common/code/effects/passes/FadingOverlay.h"

#include <gtest/gtest.h>

namespace {

// Opens the protected constructor. The empty mesh is enough because a uniform pattern never
// touches it in Update.
struct Fog : FadingOverlay {
    Fog() : FadingOverlay({}, {.comes = 0.5f, .goes = 0.25f, .blur = 0}, {}) {}
};

TEST(FadingOverlay, FadesInWhileRequestedAndThenOut)
{
    Fog fog;
    // Each step continues from the one before: 0.5 + 0.5 * 0.5 gives 0.75.
    const struct {
        bool isRequested;
        float seconds, intensity;
    } kSteps[] = {{false, 1, 0},    {true, 1, 0.5f},     {true, 9, 1},
                  {false, 2, 0.5f}, {true, 0.5f, 0.75f}, {false, 3, 0}};
    for (const auto& [isRequested, seconds, intensity] : kSteps) {
        if (isRequested) {
            fog.Request();
        }
        fog.Update(seconds);
        EXPECT_FLOAT_EQ(fog.GetIntensity(), intensity);
        EXPECT_EQ(fog.IsActive(), intensity > 0);
    }
}

} // namespace
