#include "common/code/ui/BFIconButton.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

void BFIconButton::Read(std::istream& in)
{
    mIsIconInCorner = ReadBytes<std::uint16_t>(in) != 0;
    BFWithPieces::Read(in);
}

void BFIconButton::OnClick(int x, int y, bool)
{
    BFWithPieces::OnClick(x, y, false);
}

void BFIconButton::BuildGeometry()
{
    constexpr float kInsetX = 4, kInsetY = 1; // pixels
    if (!mModel) {
        return;
    }
    const std::size_t look = mState == kSelectedState || mState == kPressedState ? 1
                             : mState == kDisabledState                          ? 2
                                                                                 : 0;
    const BFTexturePiece &box = mPieces[look], &icon = mPieces[look + 3];
    const float x = BFScreenMetrics::Get().GetPixelWidth(), y = BFScreenMetrics::Get().GetPixelHeight();
    const float left = mScreenRect.left + (mIsIconInCorner ? 0 : kInsetX * x);
    const float top = mScreenRect.top + (mIsIconInCorner ? 0 : kInsetY * y);

    const BFColor colour = GetDrawColor();
    WriteQuad(0, mScreenRect, box.texture, colour);
    WriteQuad(1, {left, top, left + icon.width * x, top + icon.height * y}, icon.texture, colour);
    mModel->SetQuadCount(2);
}
