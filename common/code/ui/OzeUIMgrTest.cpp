#include "common/code/ui/OzeUIMgr.h"

#include "code/main/OzeInputMgr.h"
#include "code/main/TestGame.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

#include <numbers>

namespace {

TEST(OzeUIMgr, OpensTheMainMenuWithAWorkingPointer)
{
    const SampleFolder folder;
    const TestGame game;
    const ShellRoot& root = *ShellRoot::Get();
    for (int frame = 0; frame < 3; ++frame) { // the intro has nothing to play
        game.game.Update();
    }
    ASSERT_EQ(root.GetOpenScreens().size(), 1u);
    EXPECT_EQ(root.GetOpenScreens()[0]->GetName(), "MainMenu");

    game.input.Move(-400, -140); // from the middle of the screen
    game.game.Update();
    const BFComponent* const focused = root.GetOpenScreens()[0]->GetFocusedChild();
    ASSERT_TRUE(focused);
    EXPECT_EQ(focused->GetName(), "SinglePlayer");
}

TEST(OzeUIMgr, TranslatesMouseAndStickInput)
{
    struct Case {
        const char* name;
        std::uint16_t input;
        std::int32_t value;
        std::uint16_t output;
        float result;
        float zoom = 1;
    };
    constexpr float kTenSteps = 0.0290817f; // 5 * 10 / 15 * 0.008727
    constexpr Case kCases[] = {
        {"to the right", kMsgMouseLookX, 10, kMsgLookYaw, -kTenSteps},
        {"down", kMsgMouseLookY, 10, kMsgLookPitch, kTenSteps * 3 / 4},
        {"through a scope", kMsgMouseLookX, 10, kMsgLookYaw, -kTenSteps / 2.6f, 2},
        {"stick within its dead zone", kMsgStickSide, 50, kMsgAxisSide, 0},
        {"stick to the side", kMsgStickSide, 525, kMsgAxisSide, 0.5f},
        {"stick beyond its end", kMsgStickForward, 1100, kMsgAxisForward, -1},
        {"stick beyond all ends", kMsgStickForward, INT32_MIN, kMsgAxisForward, 1},
        {"beyond all mice", kMsgMouseLookX, INT32_MAX, kMsgLookYaw, -std::numbers::pi_v<float> / 2},
    };
    class Ear {
    public:
        explicit Ear(std::uint16_t id) : mId(id)
        {
            OzeMessageMgr::Get()->RegisterHandler(id, {this, &Ear::Hear});
        }
        ~Ear() { OzeMessageMgr::Get()->UnregisterHandler(mId, this); }
        float mValue = 99;

    private:
        void Hear(const BFGameMessage& message) { message.GetFloat(1, mValue); }
        std::uint16_t mId;
    };

    const SampleFolder folder;
    const TestGame game;
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        const Ear ear(c.output);
        OzeDisplayMgr::Get()->SetCameraFOV(2 *
                                           std::atan(std::tan(OzeGameConstants::kFieldOfView / 2) / c.zoom));
        PostToLocalSlot(c.input, 7, c.value);
        EXPECT_NEAR(ear.mValue, c.result, 1e-5f);
    }
}

} // namespace
