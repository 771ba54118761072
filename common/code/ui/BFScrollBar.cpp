#include "common/code/ui/BFScrollBar.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFScrollBar::Read(std::istream& in)
{
    BFContainer::Read(in);
    in.ignore(2); // page size, which the owner knows
    mCount = ReadBytes<std::uint16_t>(in);
}

void BFScrollBar::ResetImageSize()
{
    BFContainer::ResetImageSize();
    mUp = FindChildByName("prev");
    mDown = FindChildByName("next");
    mThumb = mUp && mDown ? FindChildByName("thumb") : nullptr;
    if (mThumb) {
        mThumb->SetStyle(kDraggable, true);
        mTrackStart = mUp->GetRelativePosition().y + mUp->GetHeight();
        mTrackLength = mDown->GetRelativePosition().y - mThumb->GetHeight() - mTrackStart;
        SetCount(mCount);
    }
}

void BFScrollBar::SetCount(int positions)
{
    mCount = positions;
    mStep = mTrackLength / std::max(positions, 1);
}

void BFScrollBar::PlaceThumb(int x, int y)
{
    mThumb->SetRelativePosition({std::int16_t(x), std::int16_t(y)});
    mThumb->UpdateAbsolutePosition();
}

void BFScrollBar::SetUserValue(std::uint32_t value)
{
    BFContainer::SetUserValue(value);
    if (mThumb) {
        const int position = int(value);
        const int way = position > 0 && position + 1 == mCount ? mTrackLength
                        : mStep > 0                            ? mStep * position
                                    : mTrackLength * position / std::max(mCount, 1);
        PlaceThumb(mThumb->GetRelativePosition().x, mTrackStart + way);
    }
}

void BFScrollBar::EnableArrows(bool up, bool down)
{
    if (mThumb) {
        mUp->SetEnabled(up);
        mDown->SetEnabled(down);
    }
}

void BFScrollBar::Step(int delta)
{
    const int position = int(GetUserValue());
    const int possible = std::clamp(position + delta, 0, mCount) - position;
    if (delta < 0 ? possible < 0 : possible > 0) {
        SendToParent(*this, *BFGameMessage::Create(kMsgUiScrollStep, possible));
    }
}

bool BFScrollBar::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || (clicked != mUp && clicked != mDown)) {
        return BFContainer::HandleMessage(message);
    }
    Step(clicked == mUp ? -1 : 1);
    return true;
}

void BFScrollBar::OnClick(int, int y, bool)
{
    if (!mThumb) {
        return;
    }
    const int top = mThumb->GetPosition().y;
    const bool isAbove = y < top;
    if (!isAbove && y < top + mThumb->GetHeight()) {
        return;
    }
    if ((isAbove ? mUp : mDown)->IsEnabled()) {
        Step(isAbove ? -1 : 1);
    } else {
        SetUserValue(GetUserValue());
    }
}

void BFScrollBar::OnChildMoved(BFComponent& child)
{
    if (&child != mThumb) {
        return;
    }
    const int way = std::clamp(mThumb->GetRelativePosition().y - mTrackStart, 0, std::max(mTrackLength, 0));
    const int position = mStep > 0 ? way / mStep : way * mCount / std::max(mTrackLength, 1);
    Step(std::min(position, mCount - 1) - int(GetUserValue()));
    PlaceThumb(mUp->GetRelativePosition().x, mTrackStart + way); // SetUserValue has snapped it to a step
}
