/*
 * Works out where a component is: an offset from its parent, an absolute position in pixels, and a
 * rectangle in fractions of the screen. Changes to the offset flow through UpdateAbsolutePosition,
 * which adds the parent's position and then refreshes the rectangle. The parent's own position
 * must therefore be current before its children are updated.
 */
#include "common/code/ui/BFComponent.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFScreenMetrics.h"

namespace {

using Point = BFComponent::Point;

// Positions wrap around in 16 bits.
Point operator+(Point a, Point b)
{
    return {std::int16_t(a.x + b.x), std::int16_t(a.y + b.y)};
}

Point operator-(Point a, Point b)
{
    return {std::int16_t(a.x - b.x), std::int16_t(a.y - b.y)};
}

// With an area of 640, a size of 101 and an anchor of 3, the result is 3 at the start, 272 centred
// (539 / 2 = 269) and 542 at the end. A size larger than the area gives a negative offset.
std::int16_t AlignIn(int area, int size, int anchor, bool atEnd, bool centred)
{
    return std::int16_t(anchor + (centred ? (area - size) / 2 : atEnd ? area - size : 0));
}

} // namespace

// Shifts only the absolute position. The offset and the screen rectangle keep their values, and
// the next UpdateAbsolutePosition computes the position afresh from the offset.
void BFComponent::MoveBy(std::int16_t dx, std::int16_t dy)
{
    mPosition = mPosition + Point{dx, dy};
}

void BFComponent::MoveRelativeBy(std::int16_t dx, std::int16_t dy)
{
    const Point moved = mRelative + Point{dx, dy};
    // Each axis is judged on its own: one that would reach 0 or less keeps its old value while the
    // other still moves.
    mRelative = {moved.x > 0 ? moved.x : mRelative.x, moved.y > 0 ? moved.y : mRelative.y};
    UpdateAbsolutePosition();
    if (mParent) {
        mParent->OnChildMoved(*this);
    }
}

void BFComponent::UpdateAbsolutePosition()
{
    mPosition = mRelative;
    if (mParent) {
        mPosition = mPosition + mParent->GetPosition();
        const auto bottom = std::int16_t(mParent->GetPosition().y + mParent->GetHeight());
        // With a parent at y 50 and 100 high, bottom is 150: a child at 170 goes to 20, while one
        // at exactly 150 stays. The result counts from the top of the screen, not of the parent.
        if (Has(kWrapsToTop) && mPosition.y > bottom) {
            mPosition.y = std::int16_t(mPosition.y - bottom);
        }
    }
    // The qualified name rules out virtual dispatch, so no override runs at this point.
    BFComponent::UpdateScreenRect();
}

void BFComponent::RestoreSavedPosition()
{
    if (mParent) {
        // The saved position is absolute, so the offset depends on where the parent is now.
        // Restore the parent first.
        mRelative = mSavedPosition - mParent->GetPosition();
    }
    mPosition = mSavedPosition;
    PlaceOnDesignScreen();
}

void BFComponent::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    if (!HasStyle(kAutoAlign)) {
        return;
    }
    // kCentred and kMiddle serve as masks here as well as values: each includes the bits of kRight
    // or kBottom, so the masked result is compared for equality rather than tested for a bit.
    const std::uint32_t across = mStyle & kCentred, down = mStyle & kMiddle;
    mRelative = {AlignIn(areaWidth, mWidth, mAnchor.x, across == kRight, across == kCentred),
                 AlignIn(areaHeight, mHeight, mAnchor.y, down == kBottom, down == kMiddle)};
    UpdateAbsolutePosition();
}

void BFComponent::UpdateScreenRect()
{
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    PlaceOnScreen(screen.GetViewWidth(), screen.GetViewHeight());
}

void BFComponent::PlaceOnDesignScreen()
{
    const BFScreen* const root = BFScreen::Get();
    PlaceOnScreen(root->GetDesignWidth(), root->GetDesignHeight());
}

// Position 64 and width 30 on a screen 640 wide give left 0.1 and right 0.146875. Neither
// dimension may be 0.
void BFComponent::PlaceOnScreen(float width, float height)
{
    mScreenRect.left = mPosition.x / width;
    mScreenRect.top = mPosition.y / height;
    mScreenRect.right = mScreenRect.left + mWidth / width;
    mScreenRect.bottom = mScreenRect.top + mHeight / height;
}

bool BFComponent::ContainsLocalPoint(std::int16_t x, std::int16_t y) const
{
    // The right and bottom edges are outside, so neighbours that touch never both claim a pixel.
    return x >= 0 && y >= 0 && x < mWidth && y < mHeight;
}

BFComponent* BFComponent::HitTest(std::int16_t x, std::int16_t y)
{
    const Point local = Point{x, y} - mPosition;
    // Disabled components are still hit; only hidden ones and those with kNeverHit are passed
    // over.
    return IsVisible() && !HasStyle(kNeverHit) && ContainsLocalPoint(local.x, local.y) ? this : nullptr;
}
