#include "common/code/ui/BFSlider.h"
#include "common/code/ui/BFSpinBox.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

class BFNumberBoxTest : public WidgetTest {
protected:
    template <class T> T& LoadBox(std::uint8_t kind, std::vector<TestRecord> children)
    {
        constexpr std::array<std::int16_t, 3> kLimits = {2, 6, 2};
        return Load<T>({.kind = kind,
                        .name = "box",
                        .width = 100,
                        .height = 20,
                        .pieces = {{}, {}},
                        .before = ToBytes(kLimits),
                        .children = std::move(children)});
    }
};

TEST_F(BFNumberBoxTest, FocusedSliderFollowsTheArrowKeys)
{
    auto& slider = LoadBox<BFSlider>(18, {{.width = 10}});
    slider.SetUserValue(2);
    BFContainer screen;
    screen.AddChild(&slider);
    screen.SetFocusedChild(&slider);
    const auto press = [&](std::int32_t direction) {
        Send(screen, kMsgUiCommand, std::int32_t(BFContainer::kNavigate), direction);
        return slider.GetValue();
    };
    const std::int32_t kLeft = 0, kRight = 1, kUp = 2;
    EXPECT_EQ(press(kRight), 4);
    EXPECT_EQ(press(kUp), 4);
    EXPECT_EQ(press(kRight), 6);
    EXPECT_EQ(press(kRight), 6);
    EXPECT_EQ(press(kLeft), 4);

    const auto quads = Draw(slider);
    ASSERT_EQ(quads.size(), 4u);
    EXPECT_NEAR(quads[1].screen.right * 640, 50, 0.01f); // half the length between the margins
    EXPECT_NEAR(quads[3].screen.left * 640, 45, 0.01f);
    slider.SetEnabled(false);
    EXPECT_EQ(press(kRight), 4);
    EXPECT_EQ(Draw(slider).size(), 3u);
}

TEST_F(BFNumberBoxTest, SliderFollowsThePointer)
{
    auto& slider = LoadBox<BFSlider>(18, {{.width = 10}});
    slider.SetUserValue(2);
    const std::pair<int, int> kCases[] = {{0, 2}, {29, 2}, {31, 4}, {50, 4}, {200, 6}, {-20, 2}};
    for (const auto& [x, value] : kCases) {
        slider.OnClick(x, 5, true);
        EXPECT_EQ(slider.GetValue(), value) << x;
    }
    EXPECT_THAT(mOwner->Take(), ElementsAre("3180 child 0", "3180 child 0", "3180 child 0"));
}

TEST_F(BFNumberBoxTest, SpinBoxFollowsItsButtons)
{
    auto& box = LoadBox<BFSpinBox>(
        19, {TestButton("prev"), TestLabel("value"), TestButton("next"), TestButton("other")});
    const auto click = [&](const char* name) {
        Click(*box.FindChildByName(name));
        return std::string(dynamic_cast<BFTextComponent&>(*box.FindChildByName("value")).GetText().View());
    };
    EXPECT_EQ(click("next"), "4");
    EXPECT_EQ(click("next"), "6");
    EXPECT_THAT(mOwner->Take(), ElementsAre("3180 child 0", "3180 child 0"));
    EXPECT_EQ(click("next"), "6");
    EXPECT_THAT(mOwner->Take(), ElementsAre());
    EXPECT_EQ(click("prev"), "4");
    EXPECT_EQ(click("other"), "4");
    EXPECT_THAT(mOwner->Take(), ElementsAre("3180 child 0", "1022 box"));
}

} // namespace
