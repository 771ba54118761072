#include "common/code/ui/BFEditField.h"

#include "common/code/ui/TestWidgets.h"

namespace {

using testing::ElementsAre;

class BFEditFieldTest : public WidgetTest {
protected:
    struct Settings {
        bool scrolls = false, refusesFileCharacters = false, takesDigitsOnly = false;
        std::int16_t maximumLength = -1;
    };

    // Loads a field with room for ten characters and the caret.
    BFEditField& LoadField(const Settings& settings)
    {
        TestRecord record = TestLabel("Edit", "", 5);
        record.width = 88;
        record.after += ToBytes(settings.scrolls, settings.refusesFileCharacters, settings.takesDigitsOnly,
                                settings.maximumLength);
        record.flags |= BFComponent::kFocusable;
        return Load<BFEditField>(record);
    }
    void Type(std::string_view text)
    {
        for (const char character : text) {
            Send(mRoot, kMsgUiCharacter, std::int32_t(static_cast<unsigned char>(character)));
        }
    }
};

TEST_F(BFEditFieldTest, AcceptsOnlyValidInput)
{
    const struct {
        Settings settings;
        const char *typed, *text;
    } kCases[] = {
        {{}, "a?\t b\x7F", "a? b"},
        {{}, "\xE9\xA1\xDC\xE7\x80\xAD", "\xE9\xA1\xDC\xE7"},
        {{}, "ab\bc\b\b\b\bd", "d"},
        {{}, "0123456789abc", "0123456789"}, // no room for more
        {{.scrolls = true}, "0123456789abc", "0123456789abc"},
        {{.maximumLength = 4}, "abcde", "abcd"},
        {{.refusesFileCharacters = true}, "a?/b", "ab"},
        {{.takesDigitsOnly = true}, "a1b2", "12"},
    };
    for (const auto& c : kCases) {
        BFEditField& field = LoadField(c.settings);
        mRoot.SetActiveChild(&field);
        Type(c.typed);
        EXPECT_EQ(field.GetText(), c.text);
    }
}

TEST_F(BFEditFieldTest, NotifiesItsParent)
{
    BFEditField& field = LoadField({});
    Click(field);
    EXPECT_THAT(mOwner->Take(), ElementsAre("1026 5 Edit"));
    mRoot.SetActiveChild(&field);
    Type("\r");
    EXPECT_THAT(mOwner->Take(), ElementsAre()); // there is nothing to confirm
    Type("a\r");
    EXPECT_THAT(mOwner->Take(), ElementsAre("1026 6 Edit"));
    mRoot.SetActiveChild(&field); // it stays active
    EXPECT_THAT(mOwner->Take(), ElementsAre());
    mRoot.SetActiveChild(nullptr);
    EXPECT_THAT(mOwner->Take(), ElementsAre("1026 10 Edit"));
    field.SetEnabled(false);
    field.Click();
    EXPECT_THAT(mOwner->Take(), ElementsAre());
}

TEST_F(BFEditFieldTest, TypingReplacesASuggestion)
{
    BFEditField& field = LoadField({});
    const struct {
        bool isClicked;
        const char *typed, *text;
    } kCases[] = {{false, "ab", "ab"}, {false, "\b", ""}, {true, "a", "Newa"}};
    for (const auto& c : kCases) {
        field.Suggest("New");
        if (c.isClicked) { // a click starts editing
            Click(field);
        }
        mRoot.SetActiveChild(&field);
        Type(c.typed);
        EXPECT_EQ(field.GetText(), c.text);
    }
}

TEST_F(BFEditFieldTest, ShowsTheEndOfALongText)
{
    BFEditField& field = LoadField({.scrolls = true});
    field.SetStyle(BFLabel::kOwnsLetters, true);
    const auto countLetters = [&] { return Draw(field).size(); };
    field.SetText("0123456789abcdef");
    EXPECT_EQ(countLetters(), 10u);
    mRoot.SetActiveChild(&field);
    Type("g");
    EXPECT_EQ(countLetters(), 8u);
    Type("\b\b\b\b\b\b\b\b");
    EXPECT_GE(countLetters(), 1u); // it has scrolled back
}

} // namespace
