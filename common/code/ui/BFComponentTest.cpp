/*
 * Checks placement, hit testing, highlighting and style bits of a bare component, then what it
 * draws. The drawing tests share a fixture that captures quads instead of rendering them, so
 * colours and coordinates can be compared as numbers. Most expectations follow from a 640 by 480
 * screen.
 */
#include "common/code/ui/BFComponent.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFImageRecord.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

// Makes protected members public so that tests can set up states directly that would otherwise
// come from a record.
class TestComponent : public BFComponent {
public:
    using BFComponent::mAnchor, BFComponent::mAnimation, BFComponent::mFrameColorIds, BFComponent::mFlags,
        BFComponent::mImage, BFComponent::mImageHeight, BFComponent::mImageWidth, BFComponent::mStyle,
        BFComponent::WriteQuad;
};

MATCHER_P2(IsAt, x, y, "")
{
    return arg.x == x && arg.y == y;
}

TEST(BFComponent, AlignsWithinTheArea)
{
    const struct {
        std::uint32_t style;
        int x, y;
    } kCases[] = {
        {BFComponent::kAutoAlign, 3, 4},
        {BFComponent::kAutoAlign | BFComponent::kCentred | BFComponent::kMiddle, 269 + 3, 214 + 4},
        {BFComponent::kAutoAlign | BFComponent::kRight | BFComponent::kBottom, 539 + 3, 429 + 4},
        {BFComponent::kCentred, 7, 7}, // stays where it is
    };
    for (const auto& c : kCases) {
        TestComponent component;
        component.SetSize(101, 51);
        component.SetRelativePosition({7, 7});
        component.mAnchor = {3, 4};
        component.mStyle = c.style;
        component.Align(640, 480);
        EXPECT_THAT(component.GetRelativePosition(), IsAt(c.x, c.y));
    }
}

TEST(BFComponent, MovesWithItsParentAndWrapsToTheTop)
{
    TestComponent parent, child;
    parent.SetPosition(100, 50);
    parent.SetSize(200, 100);
    child.JoinTree(&parent, 0);
    child.SetRelativePosition({5, 120});
    child.UpdateAbsolutePosition();
    // 100 + 5 and 50 + 120. That is below the parent's bottom edge at 150, which has no effect
    // until kWrapsToTop is set; then y becomes 170 - 150 = 20.
    EXPECT_THAT(child.GetPosition(), IsAt(105, 170));
    EXPECT_FLOAT_EQ(child.GetScreenRect().left, 105 / 640.0f);
    child.SetFlag(BFComponent::kWrapsToTop, true);
    child.UpdateAbsolutePosition();
    EXPECT_THAT(child.GetPosition(), IsAt(105, 20));

    // The x move is refused because 5 - 10 is below zero, yet y still advances from 120 to 123.
    child.MoveRelativeBy(-10, 3); // x would become negative
    EXPECT_THAT(child.GetRelativePosition(), IsAt(5, 123));
}

TEST(BFComponent, IsHitOnlyInsideAndWhileVisible)
{
    TestComponent component;
    component.SetPosition(10, 10);
    component.SetSize(5, 5);
    // At 10 with size 5, the component covers 10 to 14, so 14 is the last coordinate that hits and
    // 15 the first that misses.
    EXPECT_EQ(component.HitTest(14, 14), &component);
    EXPECT_EQ(component.HitTest(15, 14), nullptr);
    EXPECT_EQ(component.HitTest(9, 14), nullptr);
    component.SetVisible(false);
    EXPECT_EQ(component.HitTest(14, 14), nullptr);
}

TEST(BFComponent, OnlyEnabledComponentsAreHighlighted)
{
    BFComponent component;
    component.SetHighlighted(true);
    EXPECT_TRUE(component.Has(BFComponent::kHighlighted));
    // Disabling has to remove a highlight that is already there, as well as block new ones.
    component.SetFlag(BFComponent::kEnabled, false);
    EXPECT_FALSE(component.Has(BFComponent::kHighlighted));
    component.SetHighlighted(true);
    EXPECT_FALSE(component.Has(BFComponent::kHighlighted));
}

TEST(BFComponent, AlignmentReplacesThePreviousOne)
{
    const struct {
        std::uint32_t before, bits, after;
    } kCases[] = {{3, 2, 2}, {12, 8, 8}, {0x2F, 0, 0x20}, {3, 0x20, 0x23}};
    for (const auto& c : kCases) {
        TestComponent component;
        component.mStyle = c.before;
        component.SetStyle(c.bits, true);
        EXPECT_EQ(component.mStyle, c.after);
    }
}

class BFComponentDrawingTest : public testing::Test {
protected:
    static constexpr std::uint16_t kRed = 0, kGreen = 1, kBlue = 2;
    static constexpr std::uint32_t kRedWord = 0xFFFF0000, kGreenWord = 0xFF00FF00, kBlueWord = 0xFF0000FF;

    BFComponentDrawingTest()
    {
        // The colour table is global, so the destructor clears it again. The colour ids above are
        // the positions of the three colours in this stream.
        std::stringstream colours;
        WriteBytes(colours, std::array<std::uint16_t, 2>{1, 3});
        WriteBytes(colours, std::array<BFColor, 3>{{{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}}});
        BFColorTable::Get().Read(colours);

        mImage.width = mImage.height = 64;
        // Three frames of 10 by 5 side by side fill the component's 30 by 5. With the component at
        // x 64, they start at 64, 74 and 84 on the screen.
        for (const float x : {0.0f, 10.0f, 20.0f}) {
            mImage.frames.push_back({{0, 0, 0.5f, 0.5f}, {x, 0, x + 10, 5}, {1, 1, 1, 1, 1, 1, 1, 1}});
        }
        mComponent.SetFlag(BFComponent::kHasQuad, true);
        mComponent.SetPosition(64, 48);
        mComponent.SetSize(30, 5);
        mComponent.SetColorId(kRed);
        mComponent.mImageWidth = mComponent.mImageHeight = 64;
    }
    ~BFComponentDrawingTest() override { BFColorTable::Get().Clear(); }

    std::vector<std::uint32_t> Draw() // returns the colours of the quads
    {
        // Resources are created on the first call only, so changes made between two calls must
        // take effect through Update alone.
        if (!mIsOpen) {
            mComponent.CreateResources();
            mIsOpen = true;
        }
        mComponent.Update();
        mQuads = mRenderer.Take();
        std::vector<std::uint32_t> colours;
        for (const QuadRenderer::Quad& quad : mQuads) {
            colours.push_back(quad.first);
        }
        return colours;
    }

    QuadRenderer mRenderer;
    // Declared before mComponent, and so destroyed after it, because tests give the component a
    // plain pointer to this image.
    BFImageRecord mImage;
    TestComponent mComponent;
    std::vector<QuadRenderer::Quad> mQuads;

private:
    bool mIsOpen = false;
};

TEST_F(BFComponentDrawingTest, ComponentWithoutImageIsOneQuad)
{
    EXPECT_THAT(Draw(), testing::ElementsAre(kRedWord));
    EXPECT_FLOAT_EQ(mQuads[0].screen.left, 0.1f);
    EXPECT_FLOAT_EQ(mQuads[0].screen.bottom, 53 / 480.0f);
    // The texture area starts half a texel inside the image, which is 64 wide.
    EXPECT_FLOAT_EQ(mQuads[0].texture.left, 0.5f / 64);
}

TEST_F(BFComponentDrawingTest, VisibleFramesDependOnTheState)
{
    mComponent.mImage = &mImage;
    mImage.frames[1].isVisibleIn[0] = false;
    // Frame 1 is hidden in state 0, so the second quad is frame 2 and starts at 64 + 20 = 84.
    EXPECT_EQ(Draw().size(), 2u);
    EXPECT_FLOAT_EQ(mQuads[1].screen.left, 84 / 640.0f);
    EXPECT_FLOAT_EQ(mQuads[1].screen.right, 94 / 640.0f);
    mComponent.SetState(1);
    EXPECT_EQ(Draw().size(), 3u);

    mComponent.SetStyle(BFComponent::kFrameByState, true);
    // In this style the state picks a single frame: state 1 gives frame 1 at 74, and state 3,
    // beyond the three frames, gives frame 0.
    EXPECT_EQ(Draw().size(), 1u);
    EXPECT_FLOAT_EQ(mQuads[0].screen.left, 74 / 640.0f);
    mComponent.SetState(3); // there is no frame for this state
    EXPECT_EQ(Draw().size(), 1u);
    EXPECT_FLOAT_EQ(mQuads[0].screen.left, 64 / 640.0f);
}

TEST_F(BFComponentDrawingTest, ColoursDependOnStateOrFrame)
{
    using testing::ElementsAre;
    mComponent.mImage = &mImage;
    mComponent.SetStyle(BFComponent::kColourByState, true);
    EXPECT_THAT(Draw(), ElementsAre(kRedWord, kRedWord, kRedWord)); // there is no list yet
    mComponent.mFrameColorIds = {kGreen, kBlue};
    mComponent.SetState(4);
    // State 4 is past the end of a list of two, and the last entry is used.
    EXPECT_THAT(Draw(), ElementsAre(kBlueWord, kBlueWord, kBlueWord));
    mComponent.SetStyle(BFComponent::kColourByFrame, true);
    // The frame now chooses the colour even though kColourByState was turned on before. Frame 2
    // has no entry of its own and also gets the last one.
    EXPECT_THAT(Draw(), ElementsAre(kGreenWord, kBlueWord, kBlueWord));
}

TEST_F(BFComponentDrawingTest, TransparentBlackKeepsTheColour)
{
    Draw();
    // kNoColour must leave the red from the first Draw in place, and kNone must then keep the next
    // Draw from replacing it. Green goes to the other corner, which Draw doesn't report.
    mComponent.WriteQuad(0, {}, {}, BFComponent::kNoColour, {0, 1, 0, 1});
    mComponent.SetColorId(BFComponent::kNone);
    EXPECT_THAT(Draw(), testing::ElementsAre(kRedWord));
}

} // namespace
