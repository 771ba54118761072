#include "common/code/ui/BFSlider.h"

#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

constexpr std::uint16_t kMarkerColour = 0x2000, kEmptyColour = 0x2021;
// Disabled, enabled, highlighted. Each is a gradient to the next colour in the table.
constexpr std::uint16_t kFilledColours[] = {0x2025, 0x2021, 0x2023};

} // namespace

void BFSlider::Read(std::istream& in)
{
    ReadLimits<std::int16_t>(in);
    BFWithPieces::Read(in);
}

BFComponent* BFSlider::HitTest(std::int16_t x, std::int16_t y)
{
    return BFComponent::HitTest(x, y);
}

int BFSlider::GetMargin()
{
    const BFComponent* const end = GetChild(0);
    return end ? end->GetWidth() : 0;
}

void BFSlider::OnClick(int x, int, bool)
{
    const int length = GetWidth() - 2 * GetMargin(), steps = (mHighest - mLowest) / std::max(mStep, 1);
    if (!IsEnabled() || length <= 0) {
        return;
    }
    const int way = std::clamp(x - GetPosition().x - GetMargin(), 0, length);
    const int value = mLowest + (way * steps + length / 2) / length * mStep;
    if (value != GetValue()) {
        Change(value);
    }
}

void BFSlider::BuildGeometry()
{
    constexpr float kMarkerReach = 5; // pixels to both sides
    if (!mModel) {
        return;
    }
    const BFColorTable& colours = BFColorTable::Get();
    const bool isHighlighted = Has(kHighlighted);
    const std::uint16_t filled = kFilledColours[!IsEnabled() ? 0 : isHighlighted ? 2 : 1];
    const BFArea &bar = mPieces[0].texture, &marker = mPieces[1].texture;

    const float x = BFScreenMetrics::Get().GetPixelWidth();
    const auto& [left, top, right, bottom] = mScreenRect;
    const float margin = float(GetMargin()) * x;
    const float part = mHighest > mLowest ? float(GetValue() - mLowest) / float(mHighest - mLowest) : 0;
    const float value = left + margin + part * (right - left - 2 * margin);
    const float inset = (bottom - top) / 4;

    WriteQuad(0, mScreenRect, bar, GetListColor(isHighlighted ? 1 : 0));
    WriteQuad(1, {left + margin, top + inset, value, bottom - inset}, bar, colours.GetColor(filled),
              colours.GetColor(std::uint16_t(filled + 1)));
    WriteQuad(2, {value, top + inset, right - margin, bottom - inset}, bar, colours.GetColor(kEmptyColour));
    if (isHighlighted) {
        WriteQuad(3, {value - kMarkerReach * x, top, value + kMarkerReach * x, bottom}, marker,
                  colours.GetColor(kMarkerColour));
    }
    mModel->SetQuadCount(isHighlighted ? 4 : 3);
}
