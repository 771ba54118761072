#include "code/shell/BFKeyCapturePanel.h"

#include "common/code/framework/BFKeyCode.h"
#include "common/code/ui/TestWidgets.h"

namespace {

class TestBindings final : public BFKeyBindings {
public:
    bool IsKeyFree(std::int32_t, std::int32_t key) const override { return key != kKeyW; }
    std::vector<std::int32_t> FindOtherActions(std::int32_t, std::int32_t) const override
    {
        return {kMsgMoveForward};
    }
    void AssignKey(std::int32_t action, std::int32_t key) override { mAssigned.emplace_back(action, key); }
    std::vector<std::pair<std::int32_t, std::int32_t>> mAssigned;
};

TEST_F(WidgetTest, KeyInUseNeedsConfirmation)
{
    constexpr std::int32_t kAction = 1;
    const struct {
        std::int32_t key;
        const char* answer;
        bool isAssigned;
    } kCases[] = {
        {kKeyA, nullptr, true}, {kKeyW, "Yes", true}, {kKeyW, "No", false}, {kKeyW, nullptr, false}};
    auto& panel = Load<BFKeyCapturePanel>(
        {.kind = 34,
         .before = ToBytes(0u),
         .children = {TestLabel(""), TestLabel(""), TestButton("Yes"), TestButton("No")}});
    for (const auto& c : kCases) {
        TestBindings bindings;
        panel.Ask(bindings, kAction);
        ASSERT_TRUE(mRoot.OpenChild(&panel, false));
        PostToLocalSlot(kMsgCaptureKey, std::int32_t(kKeyLeftMouse)); // a double click opened the panel
        EXPECT_TRUE(panel.IsVisible());
        EXPECT_FALSE(panel.FindChildByName("Yes")->IsVisible());
        PostToLocalSlot(kMsgCaptureKey, c.key);
        if (c.answer) {
            Click(*panel.FindChildByName(c.answer));
        } else if (panel.IsVisible()) {
            Send(panel, kMsgUiBackKey);
        }
        EXPECT_FALSE(panel.IsVisible());
        EXPECT_EQ(bindings.mAssigned.size(), c.isAssigned);
        PostToLocalSlot(kMsgCaptureKey, c.key); // the closed panel no longer listens
        EXPECT_EQ(bindings.mAssigned.size(), c.isAssigned);
    }
    mRoot.OpenChild(&panel, false);
    Send(panel, kMsgUiKey, std::int32_t(kKeyEscape));
    EXPECT_FALSE(panel.IsVisible());
}

} // namespace
