#include "code/shell/hud/HUDAimPanel.h"

#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"

void HUDAimPanel::Update() // one looks elsewhere while reloading
{
    if (GetStatus().human && !GetStatus().isReloading) {
        HUDPanel::Update();
    }
}

void HUDAimPanel::Refresh()
{
    float distance = -1; // to the sky
    SimQueries::FindAimTarget(*GetStatus().human, distance);
    ShowText(0, distance < 0 ? std::string() : std::to_string(int(distance)) + "M");
}

void HUDAimPanel::DrawPieces()
{
    enum Piece { kBackground, kBreathFrame, kBreathFill, kSteady, kTick };
    constexpr float kSteadySpread = 0.1f, kTickSize = 15;
    constexpr BFVector2 kTicks[] = {{197, 71}, {5, 71}, {101, 5}, {101, 137}};
    const HUDStatus& status = GetStatus();
    const BFColor alert = GetTableColour(kAlertColour);
    PutPiece(kBackground, {0, 0, float(mWidth), float(mHeight)}, GetForegroundColor());
    if (status.spread <= kSteadySpread) {
        PutPiece(kSteady, {float(mWidth) / 2 - 14.5f, float(mHeight) / 2, 29, 15}, alert);
    }
    for (const BFVector2& tick : kTicks) {
        PutPiece(kTick, {tick.x, tick.y, kTickSize, kTickSize}, alert);
    }
    if (status.breath.part >= 0) {
        PutPiece(kBreathFrame, {0, 135, 101, 22}, GetForegroundColor());
        PutPiece(kBreathFill, {23, 138, 75 * (1 - status.breath.part), 16},
                 GetTableColour(status.breath.isHeld ? kFriendColour : kAlertColour));
    }
}
