#include "common/code/ui/BFBarButton.h"

#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

void BFBarButton::BuildGeometry()
{
    if (!mModel) {
        return;
    }
    const std::size_t first = mState == kSelectedState ? 3 : 0;
    const BFTexturePiece &start = mPieces[first], &middle = mPieces[first + 1], &end = mPieces[first + 2];
    const float x = BFScreenMetrics::Get().GetPixelWidth(), y = BFScreenMetrics::Get().GetPixelHeight();
    const float startRight = mScreenRect.left + start.width * x, endLeft = mScreenRect.right - end.width * x;
    const float top = mScreenRect.top, bottom = top + start.height * y;

    const BFColor colour = GetDrawColor();
    WriteQuad(0, {mScreenRect.left, top, startRight, bottom}, start.texture, colour);
    WriteQuad(1, {endLeft, top, mScreenRect.right, bottom}, end.texture, colour);
    WriteQuad(2, {startRight, top, endLeft, bottom}, middle.texture, colour);
    mModel->SetQuadCount(3);
}
