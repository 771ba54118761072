#include "code/shell/hud/HUDScreenMarkers.h"

#include "common/code/framework/OzeMessageMgr.h"

const BFHandlerRow<HUDScreenMarkers> HUDScreenMarkers::kRows[] = {
    {kMsgScreenMarker, &HUDScreenMarkers::HandleMarker, -2}};

void HUDScreenMarkers::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDScreenMarkers::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDScreenMarkers::HandleMarker(const BFGameMessage& message)
{
    std::uint32_t index = 0;
    Marker marker;
    bool isOpen = false;
    if (!message.Read(index, marker.x, marker.y, marker.fill, isOpen) || index >= mMarkers.size()) {
        return;
    }
    marker.x -= float(mPosition.x);
    marker.y -= float(mPosition.y);
    if (marker.y >= 0 && marker.y < float(mParent->GetHeight())) { // markers outside are in the other view
        marker.isShown = true;
        mMarkers[index] = marker;
        mIsOpen = isOpen;
    }
}

void HUDScreenMarkers::DrawPieces()
{
    enum Piece : std::size_t { kLock, kOpenLock, kShutDoor, kFill, kBar, kOpenDoor };
    constexpr float kIcon = 36, kBarWidth = 27, kBarHeight = 18, kAlpha = 128 / 255.0f;
    const auto fade = [](BFColor colour) {
        colour.alpha = kAlpha;
        return colour;
    };
    for (std::uint32_t i = 0; i < mMarkers.size(); ++i) {
        const Marker marker = mMarkers[i];
        if (!std::exchange(mMarkers[i].isShown, false)) {
            continue;
        }
        const bool isDoor = i == kDoor;
        const Piece icon = isDoor ? mIsOpen ? kOpenDoor : kShutDoor : marker.fill > 0 ? kLock : kOpenLock;
        PutPiece(icon, {marker.x - (isDoor ? kIcon : kIcon / 2), marker.y - kIcon, kIcon, kIcon},
                 fade(GetForegroundColor()));
        if (marker.fill > 0 && !mIsOpen) {
            const float left = marker.x - (isDoor ? kBarWidth : kBarWidth / 2);
            PutPiece(kBar, {left, marker.y, kBarWidth, kBarHeight}, fade(GetBackgroundColor()));
            PutPiece(kFill, {left, marker.y, kBarWidth * std::min(marker.fill, 1.0f), kBarHeight},
                     fade(GetTableColour(kAlertColour)));
        }
    }
}
