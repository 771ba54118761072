/*
 * Edits a line of text, draws a caret and reports to the parent by commands. A click asks the
 * parent to make the field active; typed characters then arrive through HandleMessage and are
 * filtered, appended or removed. mFirstShown is the index of the first visible character and is
 * shifted so that the end of a scrolling text stays in view. mIsSuggestion marks a preset text
 * that the first accepted character replaces.
 */
#include "common/code/ui/BFEditField.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFFont.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::string_view kCaret = "_";
constexpr std::int32_t kBackspace = 8, kEnter = 13;

} // namespace

BFEditField::BFEditField()
{
    mFlags |= kFocusable;
}

void BFEditField::Read(std::istream& in)
{
    // The order and sizes of these reads must match the stored data, in which the label's part
    // comes first.
    BFLabel::Read(in);
    mScrolls = ReadBytes<std::uint8_t>(in) != 0;
    mRefusesFileCharacters = ReadBytes<std::uint8_t>(in) != 0;
    mTakesDigitsOnly = ReadBytes<std::uint8_t>(in) != 0;
    ReadBytes(in, mMaximumLength);
}

void BFEditField::SendCommand(std::int32_t command)
{
    SendToParent(*this, *BFGameMessage::Create(kMsgUiCommand, command, BFRef<BFStreamable>(this)));
}

void BFEditField::OnClick(int, int, bool)
{
    if (IsEnabled()) {
        // After a click, a suggested text is edited instead of being replaced by the next
        // character.
        mIsSuggestion = false;
        SendCommand(BFContainer::kActivate);
    }
}

void BFEditField::SetSelected(bool on)
{
    // The new state is stored before the command goes out, and only a change from active to
    // inactive sends it.
    const bool wasActive = std::exchange(mIsActive, on);
    if (wasActive && !on) {
        SendCommand(kTypingEnded);
    }
}

bool BFEditField::HandleMessage(const BFGameMessage& message)
{
    std::int32_t code = 0;
    if (message.GetID() != kMsgUiCharacter || !message.GetInt(0, code)) {
        return false;
    }
    HandleCharacter(code);
    return true;
}

void BFEditField::HandleCharacter(std::int32_t code)
{
    // A refused character leaves the suggestion alone, and Enter confirms it as it stands.
    // Backspace removes all of it, after which RemoveLast finds nothing to do.
    if ((code == kBackspace || Accepts(code)) && std::exchange(mIsSuggestion, false)) {
        SetText({});
    }
    if (code == kBackspace) {
        RemoveLast();
    } else if (code != kEnter) {
        if (Accepts(code)) {
            Append(char(code));
        }
    } else if (!mText.IsEmpty()) {
        SendCommand(BFContainer::kTextConfirmed);
    }
}

bool BFEditField::Accepts(std::int32_t code) const
{
    constexpr std::int32_t kFirstForeign = 0xA1, kLast = 0xFF; // Latin-1, like the fonts
    constexpr std::int32_t kSoftHyphen = 0xAD;
    const bool isPlain = code >= ' ' && code <= '~';
    if (!isPlain && (code < kFirstForeign || code > kLast || code == kSoftHyphen)) {
        return false;
    }
    // The file character rule comes first: while it is set, mTakesDigitsOnly has no effect.
    return mRefusesFileCharacters ? std::string_view("\"*/:<>?\\|").find(char(code)) == std::string_view::npos
           : mTakesDigitsOnly     ? code >= '0' && code <= '9'
                                  : true;
}

void BFEditField::Append(char character)
{
    const char shown = HasStyle(kIsSecret) ? '*' : character;
    // With 85 pixels shown, a new character of 6 and room for 88, the sum of 91 does not fit. A
    // field that doesn't scroll then drops the character.
    const bool fits = GetFont().GetTextWidth(GetShownText()) + GetFont().GetCharWidth(shown) <= GetRoom();
    const bool isFull = mMaximumLength != kNoLimit && mText.GetLength() >= mMaximumLength;
    if (isFull || (!fits && !mScrolls)) {
        return;
    }
    if (!fits) {
        // Hides three characters at once, which usually leaves room for the next few as well.
        mFirstShown += 3;
    }
    mText.AppendChar(character);
}

void BFEditField::RemoveLast()
{
    constexpr int kStep = 8;
    if (mText.IsEmpty()) {
        return;
    }
    mText.Truncate(mText.GetLength() - 1);
    // With 12 characters and mFirstShown at 10, the removal leaves 11, one of them visible. Going
    // back to 2 brings nine into view.
    if (mScrolls && mText.GetLength() - 1 <= mFirstShown) { // only one character is still visible
        mFirstShown = std::max(mFirstShown - kStep, 0);
    }
}

int BFEditField::GetRoom() const
{
    // The caret's place is set aside: a width of 100, an inset of 4, a caret of 6 and a spacing of
    // 1 leave 88.
    return mWidth - mInset.x - GetFont().GetCharWidth(kCaret.front()) - 2 * GetFont().GetSpacing();
}

std::uint16_t BFEditField::GetTextWidth() const
{
    // Measures the whole text, including characters scrolled out of view.
    return GetFont().GetTextWidth(mText);
}

BFString BFEditField::GetShownText() const
{
    const BFString text = BFLabel::GetShownText();
    return mFirstShown > 0 ? text.From(mFirstShown) : text;
}

void BFEditField::Suggest(const BFString& text)
{
    // SetText clears the flag, so the flag has to be set afterwards.
    SetText(text);
    mIsSuggestion = true;
}

void BFEditField::SetText(const BFString& text)
{
    BFLabel::SetText(text);
    mIsSuggestion = false;
    // GetShownText starts at this index, so it must be 0 for the whole text to be measured below.
    mFirstShown = 0;
    if (!mScrolls) {
        return;
    }
    const BFString shown = GetShownText();
    int first = shown.GetLength();
    // Counts back from the end until the room is used up. With eight characters of 10 pixels each,
    // spacing included, and room for 50, the sixth from the end makes 60 and the loop stops at 3,
    // which shows the last five.
    for (int width = 0; first > 0; --first) {
        width += GetFont().GetCharWidth(shown.View()[std::size_t(first - 1)]) + GetFont().GetSpacing();
        if (width > GetRoom()) {
            break;
        }
    }
    mFirstShown = first;
}

void BFEditField::RenderOverlay()
{
    constexpr int kFewest = 8;
    BFString shown = GetShownText();
    if (mScrolls && GetFont().GetTextWidth(shown) > GetRoom()) {
        // Keeps the last eight characters: if 20 are shown, the start moves by 12. Eight or fewer
        // are left as they are.
        mFirstShown += std::max(shown.GetLength() - kFewest, 0);
        shown = GetShownText();
    }
    BFLabel::RenderOverlay();
    if (mIsActive && IsVisible()) {
        const Point place = PlaceLine(shown);
        // The caret follows the text but stops at the right edge. With the edge at 110, a text
        // that starts at 14 and is 90 wide puts it at 104 with 7 pixels to draw in; a text past
        // the edge leaves 1.
        const int right = mPosition.x + mWidth, x = std::min(place.x + GetFont().GetTextWidth(shown), right);
        DrawText(kCaret, {std::int16_t(x), place.y}, GetTextColour(), 0, right + 1 - x);
    }
}
