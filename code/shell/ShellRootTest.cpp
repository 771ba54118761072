#include "code/shell/ShellRoot.h"

#include "common/code/core/BFVector2.h"
#include "common/code/framework/TestClock.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>
#include <set>

namespace {

using testing::ElementsAre;

class Layer : public BFContainer {
public:
    Layer() { SetSize(400, 20); }
    const BFString& GetPicture() const { return mImageName; }
};

class ShellRootTest : public testing::Test {
protected:
    ShellRootTest()
    {
        for (std::uint32_t i = 0; i <= ShellRoot::kHud; ++i) {
            mRoot.AddChild(BFRef<BFComponent>::Take(new Layer));
        }
    }
    ~ShellRootTest() override { ShellRoot::Destroy(); }
    std::vector<std::uint32_t> GetVisible()
    {
        std::vector<std::uint32_t> visible;
        for (std::uint32_t i = 1; i <= 7; ++i) {
            if (mRoot.GetChild(i)->IsVisible()) {
                visible.push_back(i);
            }
        }
        return visible;
    }

    TestInterface mTest;
    TestClock mClock;
    ShellRoot& mRoot = *ShellRoot::Create();
};

TEST_F(ShellRootTest, BackgroundNeverRepeatsInARow)
{
    const Layer& background = dynamic_cast<Layer&>(*mRoot.GetChild(ShellRoot::kBackground));
    std::set<BFString> shown;
    for (int i = 0; i < 500; ++i) {
        const BFString before = background.GetPicture();
        mRoot.ShowRandomBackground();
        EXPECT_NE(background.GetPicture(), before);
        shown.insert(background.GetPicture());
    }
    EXPECT_EQ(shown.size(), 16u);
    EXPECT_EQ(*shown.begin(), "background01.bfb");
    EXPECT_EQ(*shown.rbegin(), "background16.bfb");
}

TEST_F(ShellRootTest, OnlyVisibleLayersAreRestored)
{
    mRoot.GetChild(2)->SetVisible(false);
    mRoot.SetLayersShown(false);
    EXPECT_THAT(GetVisible(), ElementsAre(4, 5, 6, 7));
    mRoot.SetLayersShown(false); // repeated, as when a menu opens after the mission has ended
    mRoot.SetLayersShown(true);
    EXPECT_THAT(GetVisible(), ElementsAre(1, 3, 4, 5, 6, 7));
    mRoot.SetLayersShown(true);
    EXPECT_THAT(GetVisible(), ElementsAre(1, 3, 4, 5, 6, 7));
    mRoot.ResetInGameOverlays();
    EXPECT_THAT(GetVisible(), ElementsAre(1, 3, 4, 6));
    mRoot.HideOverlays();
    EXPECT_THAT(GetVisible(), ElementsAre(4));
}

TEST_F(ShellRootTest, TextBarsAreStacked)
{
    const auto getPlaces = [this] {
        mRoot.LayoutTopBars();
        std::vector<int> places;
        for (const std::uint32_t bar : {3, 1, 2}) {
            places.push_back(mRoot.GetChild(bar)->GetPosition().y);
        }
        return places;
    };
    EXPECT_THAT(getPlaces(), ElementsAre(32, 70, 108));
    mRoot.GetChild(6)->SetVisible(false);
    mRoot.GetChild(1)->SetVisible(false);
    EXPECT_THAT(getPlaces(), ElementsAre(18, 70, 56));
}

TEST_F(ShellRootTest, HitDirectionIsShownForThreeSeconds)
{
    constexpr float kDiagonal = 0.7f;
    const struct {
        BFVector2 view;
        std::size_t direction, shown;
    } kCases[] = {{{1, 0}, 0, 0},   {{1, 0}, 7, 7},  {{0, -1}, 0, 6},
                  {{0, 1}, 3, 5},   {{-1, 0}, 1, 5}, {{kDiagonal, kDiagonal}, 0, 1},
                  {{1, 0.1f}, 0, 0}};
    for (const auto& c : kCases) {
        mRoot.ShowHit(1, c.view, c.direction);
        for (const bool isShown : {true, false}) {
            TestClock::Wait(isShown ? 0 : 3000);
            mRoot.Update();
            for (std::size_t i = 0; i < 8; ++i) {
                EXPECT_EQ(mRoot.GetHitTimes(1)[i] > 0, isShown && i == c.shown);
                EXPECT_EQ(mRoot.GetHitTimes(0)[i], 0);
            }
        }
    }
}

} // namespace
