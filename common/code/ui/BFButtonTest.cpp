/*
 * Runs buttons through flag changes, clicks, fades and drawing, and checks the resulting state,
 * the messages to the parent, the colours and the sounds. The tests based on the fixture load most
 * of their buttons from records, and read the parent's messages through mOwner. The sound test
 * needs no fixture: it builds its own bank and parent, and recognises the sound played by its
 * pitch.
 */
#include "common/code/ui/BFButton.h"

#include "common/code/framework/TestClock.h"
#include "common/code/sound/TestSound.h"
#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

class BFButtonTest : public WidgetTest {};

TEST_F(BFButtonTest, StateFollowsFlags)
{
    using B = BFButton;
    // In each row the flags are applied in order to a new button that starts in the given state,
    // and only the final state is compared.
    const struct {
        std::uint32_t style;
        std::uint16_t state;
        std::vector<std::pair<std::uint16_t, bool>> flags;
        std::uint16_t expected;
    } kCases[] = {
        {0, B::kNormalState, {{B::kHighlighted, true}}, B::kHighlightedState},
        {0, B::kHighlightedState, {{B::kPressed, true}}, B::kPressedState},
        {0, B::kPressedState, {{B::kPressed, false}}, B::kNormalState},
        {B::kToggles, B::kNormalState, {{B::kPressed, true}}, B::kNormalState},
        {0, B::kSelectedState, {{B::kHighlighted, true}, {B::kPressed, true}}, B::kSelectedState},
        {0, B::kHighlightedState, {{B::kEnabled, false}}, B::kDisabledState},
        {0, B::kDisabledState, {{B::kPressed, false}}, B::kDisabledState}, // disabled while held down
        {0, B::kDisabledState, {{B::kEnabled, true}}, B::kNormalState},
        {B::kToggles, B::kSelectedState, {{B::kEnabled, false}}, B::kSelectedDisabledState},
        {B::kToggles, B::kSelectedDisabledState, {{B::kEnabled, true}}, B::kSelectedState},
    };
    for (const auto& c : kCases) {
        B button;
        button.SetStyle(c.style, true);
        // The state is set directly rather than reached through flags, so a row can begin in any
        // state.
        button.SetState(c.state);
        for (const auto& [flag, on] : c.flags) {
            button.SetFlag(flag, on);
        }
        // The pointer difference is the row's index, printed if the check fails.
        EXPECT_EQ(button.GetState(), c.expected) << &c - kCases;
    }
}

TEST_F(BFButtonTest, ClicksAndEnterNotifyTheParent)
{
    auto& button = Load<BFButton>(TestButton("OK"));
    Click(button);
    EXPECT_TRUE(Send(button, kMsgUiActivate));
    // One message comes from the click and one from kMsgUiActivate. Take also empties the log, so
    // the check below sees only what the disabled button sends.
    EXPECT_THAT(mOwner->Take(), ElementsAre("1022 OK", "1022 OK"));
    button.SetEnabled(false);
    // This calls OnClick directly, so the button itself has to refuse while it is disabled.
    button.Click();
    EXPECT_FALSE(Send(button, kMsgUiActivate));
    EXPECT_THAT(mOwner->Take(), ElementsAre());

    button.SetEnabled(true);
    button.SetStyle(BFComponent::kToggles, true);
    // The first click toggles the button on, the second off again.
    for (const auto state : {BFButton::kSelectedState, BFButton::kNormalState}) {
        Click(button);
        EXPECT_EQ(button.GetState(), state);
    }
}

TEST_F(BFButtonTest, OnlyOneButtonOfAGroupIsSelected)
{
    auto &first = Load<BFButton>(TestButton("first", "", 0)),
         &second = Load<BFButton>(TestButton("second", "", 0));
    // The repeated click on the second button must leave it selected and still notify the parent,
    // hence three messages for two buttons.
    for (BFButton* const clicked : {&first, &second, &second}) {
        Click(*clicked);
        EXPECT_EQ(first.GetState() == BFButton::kSelectedState, clicked == &first);
        EXPECT_EQ(second.GetState() == BFButton::kSelectedState, clicked == &second);
    }
    EXPECT_EQ(mOwner->Take().size(), 3u);
    // The group holds a plain pointer, so a button that leaves the tree must not remain selected
    // in it.
    second.LeaveTree();
    EXPECT_EQ(mRoot.GetButtonGroup(0)->selected, nullptr);
}

TEST_F(BFButtonTest, FadingButtonIsHiddenWhenTheFadeEnds)
{
    const TestClock clock;
    const auto draw = [](BFButton& button) {
        TestClock::Wait(600);
        button.Update();
        return button.IsVisible();
    };
    TestRecord record = TestButton("fading");
    record.animation = 0;
    auto& button = Load<BFButton>(record);
    button.SetVisible(false);
    EXPECT_TRUE(draw(button));
    // This result is left open: the fade must still run after the first draw and be over by the
    // third, but may end in between.
    draw(button);
    EXPECT_FALSE(draw(button));
    button.SetVisible(true);
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(draw(button));
    }
}

TEST_F(BFButtonTest, HudButtonUsesThePlayersColours)
{
    auto& button = Load<BFButton>(TestButton("hud", "", BFComponent::kNone, 14));
    PostToLocalSlot(kMsgHudBackgroundColour, 0xFF00FF00);
    // Without the highlight the posted colour keeps its green but has alpha 0x99, 153 of 255 or
    // 60%; highlighting restores the full alpha.
    EXPECT_EQ(button.GetColor().ToARGB(), 0x9900FF00);
    button.SetHighlighted(true);
    EXPECT_EQ(button.GetColor().ToARGB(), 0xFF00FF00);
}

TEST(BFButtonSound, DependsOnParentAndStyle)
{
    // The first event uses resource 0, the 440 Hz tone, and the second resource 1, at 880 Hz, so
    // the pitch tells which event was played. An expected pitch of 0 means silence.
    TestSound sound(R"(<Bank Name="Shell"><Event ID="5636109"><Resource Index="0"/></Event>
                                          <Event ID="5636113"><Resource Index="1"/></Event></Bank>)");
    snd::probe::WriteBank("data/audio/shell.fsb",
                          {{.hertz = 440, .seconds = 2}, {.hertz = 880, .seconds = 2}});
    const struct {
        const char* parent;
        std::uint32_t style, sound;
        float pitch;
    } kCases[] = {{"menu", 0, kSoundClick, 440},
                  {"menu", BFComponent::kToggles, kSoundClick, 880},
                  {"menu", 0, BFComponent::kSilent, 0},
                  {"scrollbar", 0, kSoundClick, 0}};
    for (const auto& c : kCases) {
        sound.Start(TestSound::kInShell);
        // Declared before the button, the parent is destroyed after it, so the button's parent
        // pointer stays valid.
        TestOwner parent(c.parent);
        BFButton button;
        button.JoinTree(&parent, 0);
        button.SetStyle(c.style, true);
        button.SetClickSound(c.sound);
        button.OnClick(0, 0, true);
        sound.Listen(2);
        EXPECT_NEAR(snd::probe::Pitch(sound.Listen(5), 0), c.pitch, 0.2f);
    }
}

} // namespace
