#include "common/code/ui/BFFramedLabel.h"

#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

void BFFramedLabel::BuildGeometry()
{
    if (!mModel) {
        return;
    }
    const std::size_t first = IsEnabled() ? 0 : 2;
    const BFTexturePiece &cap = mPieces[first], &middle = mPieces[first + 1];
    const auto& [left, top, right, bottom] = mScreenRect;
    const float width = cap.width * BFScreenMetrics::Get().GetPixelWidth();

    const BFColor colour = GetColor();
    WriteQuad(0, {left, top, left + width, bottom}, cap.texture, colour);
    WriteQuad(1, {right - width, top, right, bottom}, cap.MirroredAcross(), colour);
    WriteQuad(2, {left + width, top, right - width, bottom}, middle.texture, colour);
    mModel->SetQuadCount(3);
}
