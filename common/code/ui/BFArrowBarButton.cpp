#include "common/code/ui/BFArrowBarButton.h"

#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

void BFArrowBarButton::BuildGeometry()
{
    constexpr float kOverlap = 4, kArrowX = 7, kArrowY = 8; // pixels
    if (!mModel) {
        return;
    }
    const std::size_t first = mState == kPressedState    ? 4
                              : mState == kSelectedState ? 8
                              : mState == kDisabledState ? 12
                                                         : 0;
    const BFTexturePiece &cap = mPieces[first], &middle = mPieces[first + 1], &end = mPieces[first + 2],
                         &arrow = mPieces[first + 3];
    const float x = BFScreenMetrics::Get().GetPixelWidth(), y = BFScreenMetrics::Get().GetPixelHeight();
    const auto& [left, top, right, bottom] = mScreenRect;
    const float endLeft = right - end.width * x;
    const float secondCap = endLeft - (cap.width - kOverlap) * x;
    const float arrowLeft = endLeft + kArrowX * x, arrowTop = top + kArrowY * y;

    const BFColor colour = GetDrawColor();
    WriteQuad(0, {left, top, left + cap.width * x, bottom}, cap.texture, colour);
    WriteQuad(1, {secondCap, top, secondCap + cap.width * x, bottom}, cap.MirroredAcross(), colour);
    WriteQuad(2, {left + cap.width * x, top, secondCap, bottom}, middle.texture, colour);
    WriteQuad(3, {endLeft, top, right, bottom}, end.texture, colour);
    WriteQuad(4, {arrowLeft, arrowTop, arrowLeft + arrow.width * x, arrowTop + arrow.height * y},
              arrow.MirroredDown(), colour);
    mModel->SetQuadCount(5);
}
