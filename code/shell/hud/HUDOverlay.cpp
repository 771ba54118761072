#include "code/shell/hud/HUDOverlay.h"

#include "code/simulation/SimPlayerView.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFScreenMetrics.h"

HUDOverlay::HUDOverlay() = default;
HUDOverlay::~HUDOverlay() = default;
HUDOverlay::HUDOverlay(HUDOverlay&&) noexcept = default;
HUDOverlay& HUDOverlay::operator=(HUDOverlay&&) noexcept = default;

BFColor HUDOverlay::Fade(BFColor colour)
{
    colour.alpha = 192 / 255.0f;
    return colour;
}

void HUDOverlay::SetUpQuads(std::uint32_t count, const BFString& picture, const BFVector2& size,
                            const BFArea& piece)
{
    mModel = std::make_unique<BFComponentModel>();
    mModel->SetUp(count, {picture, true, false});
    mSize = size;
    mPiece = piece;
}

bool HUDOverlay::TestInView(const BFVector3& point)
{
    const SimPlayerView::ScreenPoint place = SimPlayerView::Project(point);
    mPlace = {place.x, place.y};
    return place.isInside;
}

void HUDOverlay::PutQuad(std::uint32_t quad, const BFVector2& offset, float width, const BFArea& piece,
                         const BFColor& colour)
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    const float across = screen.GetPixelWidth(), down = screen.GetPixelHeight();
    const float left = mPlace.x - mSize.x / 2 + offset.x, top = mPlace.y - mSize.y / 2 + offset.y;
    mModel->SetTextureArea(quad, piece);
    mModel->SetPosition(quad, {left * across, top * down, (left + width) * across, (top + mSize.y) * down});
    mModel->SetColours(quad, colour, colour);
    mModel->SetQuadCount(quad + 1);
}

void HUDOverlay::Draw(const BFVector3& point, const BFVector2& offset)
{
    if (mModel && TestInView(point)) {
        PutQuads(offset);
        mModel->Draw();
    }
}

void HUDProgressOverlay::Setup(const BFString& picture, const BFVector2& size, const BFArea& piece,
                               const BFArea& bar)
{
    SetUpQuads(2, picture, size, piece);
    mBar = bar;
}

void HUDProgressOverlay::PutQuads(const BFVector2& offset)
{
    HUDOverlay::PutQuads(offset);
    PutQuad(1, offset, mSize.x * mFill, mBar, mBarColour);
}
