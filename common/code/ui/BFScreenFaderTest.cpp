#include "common/code/ui/BFScreenFader.h"

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/TestClock.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFLetterbox.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

class BFScreenFaderTest : public testing::Test {
protected:
    ~BFScreenFaderTest() override { BFRootContainer::Destroy(); }
    template <class T> T& Add()
    {
        const BFRef<T> component = BFRef<T>::Take(new T);
        component->SetFlag(BFComponent::kHasQuad, true);
        component->Initialize();
        mRoot.AddChild(component);
        return *component;
    }
    std::vector<QuadRenderer::Quad> WaitAndDraw(std::uint32_t milliseconds)
    {
        TestClock::Wait(milliseconds);
        mRoot.Update();
        return mTest.renderer.Take();
    }

    TestInterface mTest;
    TestClock mClock;
    BFRootContainer& mRoot = *BFRootContainer::Create();
};

TEST_F(BFScreenFaderTest, OpacityFollowsTheMode)
{
    const struct {
        const char* name;
        std::uint8_t mode;
        std::vector<float> values;
        std::vector<int> alphas; // every half second; -1: nothing is drawn
    } kCases[] = {
        {"out", 1, {2, 0, 0, 1}, {191, 127, 63, -1, -1}},
        {"in, and stays", 2, {1, 0, 0, 1}, {127, 255, 255}},
        {"through", 3, {1, 0.5f, 1}, {127, 255, 255, 127, -1}},
        {"fixed", 4, {1, 0, 0, 0.5f}, {127, 127}},
        {"stop", 5, {}, {-1}},
        {"unknown", 6, {}, {-1}},
    };
    const BFScreenFader& fader = Add<BFScreenFader>();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgFadeScreen, c.mode);
        for (const float value : c.values) {
            message->Add(value);
        }
        PostToLocalSlot(*message);
        for (const int alpha : c.alphas) {
            const auto quads = WaitAndDraw(500);
            ASSERT_EQ(quads.size(), alpha < 0 ? 0u : 1u);
            EXPECT_EQ(fader.IsVisible(), alpha >= 0);
            if (alpha >= 0) {
                EXPECT_NEAR(int(quads[0].first >> 24), alpha, 1);
                EXPECT_EQ(quads[0].screen.right, 1);
            }
        }
    }
}

TEST_F(BFScreenFaderTest, FadeResumesInALoadedGame)
{
    BFScreenFader& fader = Add<BFScreenFader>();
    int covered = 0;
    BFScreenFader::SetCoveredCallback([&covered] { ++covered; });
    PostToLocalSlot(kMsgFadeScreen, std::uint8_t(3), 2.0f, 1.0f, 1.0f);
    WaitAndDraw(500);
    std::stringstream saved;
    fader.WriteState(saved);
    PostToLocalSlot(kMsgFadeScreen, std::uint8_t(5));
    WaitAndDraw(9000);
    fader.ReadState(saved);
    PostToLocalSlot(kMsgStartPlay);
    const auto quads = WaitAndDraw(500);
    ASSERT_EQ(quads.size(), 1u);
    EXPECT_NEAR(int(quads[0].first >> 24), 127, 1);
    EXPECT_EQ(covered, 0);
    WaitAndDraw(1500);
    EXPECT_EQ(covered, 1) << "scripts wait for the callback";
    BFScreenFader::SetCoveredCallback({});
}

TEST_F(BFScreenFaderTest, LetterboxShowsCaptionsFromMessages)
{
    BFLetterbox& bars = Add<BFLetterbox>();
    const auto addCaption = [&bars]() -> BFLabel& {
        const BFRef<BFLabel> label = BFRef<BFLabel>::Take(new BFLabel);
        bars.AddChild(label);
        return *label;
    };
    const BFLabel &first = addCaption(), &second = addCaption();
    const auto tell = [](std::int32_t index, const char* text, std::uint32_t id = 0xFFFFFFFF) {
        PostToLocalSlot(kMsgLetterboxText, index, text, 2.0f, std::uint8_t(2), 1.0f, 0.5f, 0.0f, 0, 0, 0, 0,
                        id);
    };
    bars.Show(true);
    tell(0, "Brimwall, 05:40");
    tell(1, "unseen", TextId(103, 0));
    tell(2, "no such caption");
    EXPECT_EQ(first.GetText(), "BRIMWALL, 05:40");
    EXPECT_EQ(second.GetText(), BFStrMgr::Get()->GetString(TextId(103, 0)));
    EXPECT_TRUE(first.HasStyle(BFComponent::kCentred));
    EXPECT_EQ(first.GetPosition().y, 432); // a tenth of the display above its lower edge
    EXPECT_EQ(second.GetPosition().y, 432 + first.GetLineHeight() / 3 + first.GetTextHeight());
    PostToLocalSlot(kMsgResetMission, false, false); // the next mission may follow at once
    EXPECT_FALSE(bars.IsVisible());
    EXPECT_EQ(first.GetText(), "");
}

} // namespace
