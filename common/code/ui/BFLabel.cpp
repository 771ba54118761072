#include "common/code/ui/BFLabel.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kMostLetters = 128; // limit for a label with its own model

BFString ReadFirstOf(std::istream& in) // skips the other texts, and the numbers stored with them
{
    BFString first;
    const auto count = ReadBytes<std::uint16_t>(in);
    for (int i = 0; i < count && in; ++i) {
        BFString text;
        text.ReadBin(in);
        if (i == 0) {
            first = text;
        }
    }
    in.ignore(count * 4);
    return first;
}

} // namespace

void BFLabel::Read(std::istream& in)
{
    BFTextComponent::Read(in);
    if (mWidth == 0) {
        mWidth = 100;
    }
    if (ReadBytes<std::uint8_t>(in) != 0) {
        ReadBytes(in, mColumns.emplace(std::array<Column, 9>()));
    }
    const bool hasAlternatives = ReadBytes<std::uint8_t>(in) != 0;
    const BFString alternative = hasAlternatives ? ReadFirstOf(in) : BFString();
    ReadText(in);
    ReadBytes(in, mInset);
    for (BFColor* const colour : {&mDisabledColour, &mHighlightColour, &mNormalColour}) {
        ReadBytes(in, *colour);
    }
    const auto fields = ReadBytes<std::uint16_t>(in);
    std::string row;
    for (int i = 0; i < fields && in; ++i) {
        row += i == 0 ? "" : "\t";
        row += BFStrMgr::Get()->GetString(ReadBytes<std::uint32_t>(in)).View();
    }
    SetText(fields != 0 ? BFString(row) : hasAlternatives ? alternative : mText);
}

void BFLabel::SetText(const BFString& text)
{
    BFTextComponent::SetText(HasStyle(kHasColumns) ? SplitAtTabs(text) : text);
    if (HasStyle(kWraps)) {
        mLines = WrapText(mText, GetFont(), mWidth - mInset.x);
        mFirstLine = std::min(mFirstLine, GetScrollLimit());
    }
}

BFString BFLabel::SplitAtTabs(const BFString& text)
{
    std::string joined;
    std::size_t column = 0;
    if (mColumns) {
        for (Column& each : *mColumns) {
            each.end = kNone;
        }
    }
    for (const char character : text.View()) {
        if (character != '\t') {
            joined += character;
        } else if (mColumns && column < mColumns->size()) {
            (*mColumns)[column++].end = std::uint16_t(joined.size());
        }
    }
    return joined;
}

void BFLabel::OnClick(int, int, bool withSound)
{
    const std::uint32_t sound = mClickSound; // the click may destroy this label
    SendClick();
    if (withSound) {
        PlayInterfaceSound(sound);
    }
}

BFString BFLabel::GetShownText() const
{
    return HasStyle(kIsSecret) ? BFString(std::string(mText.View().size(), '*')) : mText;
}

int BFLabel::GetLineHeight() const
{
    constexpr int kUsual = 12;
    const int height = GetFont().GetHeight();
    return height > 0 ? height : kUsual;
}

int BFLabel::GetTextHeight() const
{
    return HasStyle(kWraps) ? int(mLines.size()) * GetLineHeight() : GetLineHeight();
}

int BFLabel::GetTextWidth() const
{
    return GetFont().GetTextWidth(mText);
}

// Scrolling. One line fewer is shown than would fit.

int BFLabel::GetScrollLimit() const
{
    const int room = std::max(mHeight / GetLineHeight() - 1, 1);
    return HasStyle(kWraps) ? std::max(int(mLines.size()) - room, 0) : 0;
}

void BFLabel::ScrollTo(int line, BFComponent* up, BFComponent* down)
{
    mFirstLine = std::clamp(line, 0, GetScrollLimit());
    UpdateScrollButtons(up, down);
}

void BFLabel::ScrollDown(BFComponent* up, BFComponent* down)
{
    ScrollTo(mFirstLine + 1, up, down);
}

void BFLabel::ScrollUp(BFComponent* up, BFComponent* down)
{
    ScrollTo(mFirstLine - 1, up, down);
}

void BFLabel::ScrollToTop(BFComponent* up, BFComponent* down)
{
    ScrollTo(0, up, down);
}

void BFLabel::ScrollToBottom(BFComponent* up, BFComponent* down)
{
    ScrollTo(GetScrollLimit(), up, down);
}

void BFLabel::UpdateScrollButtons(BFComponent* up, BFComponent* down) const
{
    if (up && down) {
        up->SetEnabled(mFirstLine > 0);
        down->SetEnabled(mFirstLine < GetScrollLimit());
    }
}

// Drawing.

std::uint32_t BFLabel::GetFrameCount() const
{
    return HasStyle(kOwnsLetters) ? kMostLetters : BFTextComponent::GetFrameCount();
}

void BFLabel::Render()
{
    if (!HasStyle(kOwnsLetters)) {
        BFTextComponent::Render();
    }
}

void BFLabel::RenderOverlay()
{
    const bool ownsLetters = HasStyle(kOwnsLetters);
    if (!IsVisible() || (ownsLetters && !mModel)) {
        return;
    }
    mDrawColour = GetTextColour();
    if (!ownsLetters) {
        DrawLines(GetShownText());
        return;
    }
    mLetterCount = 0;
    mModel->SetQuadCount(0);
    DrawLines(GetShownText());
    mModel->Draw();
}

BFColor BFLabel::GetTextColour() const
{
    const bool isHighlighted =
        Has(kHighlighted) || mState == BFButton::kHighlightedState || mState == BFButton::kSelectedState;
    BFColor colour = isHighlighted ? mHighlightColour : IsEnabled() ? mNormalColour : mDisabledColour;
    if (mAnimation) {
        colour.alpha *= mAnimation->Evaluate();
    }
    return colour;
}

void BFLabel::DrawLines(std::string_view text)
{
    if (HasStyle(kWraps)) {
        const int height = GetLineHeight();
        const bool scrolls = HasStyle(kScrolls);
        int y = 0;
        for (std::size_t i = scrolls ? std::size_t(mFirstLine) : 0; i < mLines.size(); ++i, y += height) {
            const int bottom = y + height * (scrolls ? 2 : 1);
            if (y > 0 && (scrolls ? bottom > mHeight : bottom >= mHeight)) {
                break;
            }
            const std::string_view line = text.substr(mLines[i].start, mLines[i].length);
            const Point place = PlaceLine(line);
            DrawLine(line, {place.x, std::int16_t(place.y + y)});
        }
        return;
    }
    ForEachCell(text, [this](std::string_view cell, std::size_t column, int room) {
        DrawLine(cell, PlaceLine(cell, column), room);
    });
}

// Visits the cells of a single line. Without columns, the text may be of any width, passed as 0.
template <class Action> void BFLabel::ForEachCell(std::string_view text, Action action) const
{
    std::size_t column = 0, start = 0;
    int left = mInset.x;
    for (; mColumns && column < mColumns->size() && (*mColumns)[column].end <= text.size(); ++column) {
        constexpr int kGap = 4; // pixels kept free before the next column
        const auto& [next, end] = (*mColumns)[column];
        action(text.substr(start, end - start), column, std::max(next - left - kGap, 0));
        start = end;
        left = next;
    }
    action(text.substr(start), column, HasStyle(kHasColumns) ? std::max(mWidth - left, 0) : 0);
}

bool BFLabel::IsCut() const
{
    bool isCut = false;
    ForEachCell(mText.View(), [&](std::string_view cell, std::size_t column, int room) {
        const int width = GetFont().GetTextWidth(cell);
        const int left = column > 0 ? (*mColumns)[column - 1].nextPosition : mInset.x;
        isCut |= room > 0 ? width > room : left + width > mWidth;
    });
    return isCut;
}

BFComponent::Point BFLabel::PlaceLine(std::string_view text, std::size_t column) const
{
    const bool isBlock = HasStyle(kWraps) && mLines.size() > 1 && 2 * GetLineHeight() < mHeight;
    Point inset = mInset;
    if (column > 0) {
        inset.x = std::int16_t((*mColumns)[column - 1].nextPosition);
    }
    return PlaceText(GetFont().GetTextWidth(text), isBlock ? GetTextHeight() : GetFont().GetHeight(), inset);
}

void BFLabel::DrawLine(std::string_view text, Point place, int clipWidth)
{
    if (!text.empty()) {
        DrawText(text, place, mDrawColour, HasStyle(kDeepShadow) ? 2 : HasStyle(kShadow) ? 1 : 0, clipWidth);
    }
}

void BFLabel::DrawLetters(std::string_view text, Point at, const BFColor& colour, int clipWidth)
{
    if (HasStyle(kOwnsLetters)) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        BFFontMgr::FillModel(mLetterCount, kMostLetters, *mModel, text, at.x / screen.GetViewWidth(),
                             at.y / screen.GetViewHeight(), colour, GetFont());
    } else {
        BFTextComponent::DrawLetters(text, at, colour, clipWidth);
    }
}
