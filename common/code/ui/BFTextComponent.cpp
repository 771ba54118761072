#include "common/code/ui/BFTextComponent.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"

void BFTextComponent::SetText(const BFString& text)
{
    mText = text;
    if (HasStyle(kUpperCase)) {
        mText.MakeUpper();
    }
}

void BFTextComponent::SetTextId(std::uint32_t id)
{
    if (id != kNoString) {
        SetText(BFStrMgr::Get()->GetString(id));
    }
}

void BFTextComponent::ReadText(std::istream& in)
{
    ReadBytes(in, mLabelFont);
    const auto id = ReadBytes<std::uint32_t>(in);
    if (id == kNoString) {
        mText.ReadBin(in);
    } else {
        SetTextId(id);
    }
}

const BFFont& BFTextComponent::GetFont() const
{
    return BFFontMgr::Get()->GetFont(mLabelFont);
}

BFComponent::Point BFTextComponent::PlaceText(int width, int height, Point inset) const
{
    const auto align = [](int size, int textSize, int distance, bool isCentred, bool isAtEnd) {
        return isCentred ? (size - textSize) / 2 + distance : isAtEnd ? size - textSize - distance : distance;
    };
    return {
        std::int16_t(mPosition.x + align(mWidth, width, inset.x, HasStyle(kCentred), HasStyle(kRight))),
        std::int16_t(mPosition.y + align(mHeight, height, inset.y, HasStyle(kMiddle), HasStyle(kBottom)))};
}

void BFTextComponent::DrawText(std::string_view text, Point at, const BFColor& colour, int shadow,
                               int clipWidth)
{
    if (shadow > 0) {
        DrawLetters(text, {std::int16_t(at.x + shadow), std::int16_t(at.y + shadow)}, {0, 0, 0, colour.alpha},
                    clipWidth);
    }
    DrawLetters(text, at, colour, clipWidth);
}

void BFTextComponent::DrawLetters(std::string_view text, Point at, const BFColor& colour, int clipWidth)
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    BFFontMgr::Get()->DrawTextWithFont(text, at.x / screen.GetViewWidth(), at.y / screen.GetViewHeight(),
                                       colour, mLabelFont, {.clipWidth = std::uint16_t(clipWidth)});
}
