#include "code/shell/hud/HUDAimPanel.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

void HUDAimPanel::Update() // hidden while reloading
{
    if (GetStatus().human && !GetStatus().isReloading) {
        HUDPanel::Update();
    }
}

void HUDAimPanel::Refresh()
{
    constexpr float kFarthest = 10000;
    constexpr auto kRay = std::uint32_t(kAimRay) | kLetsLooksThrough; // ignores people, passes through glass
    const SimHuman& human = *GetStatus().human;
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit,
                                                  kFarthest, &human, kRay);
    ShowText(0, isHit ? std::to_string(int(hit.mDistance)) + "M" : std::string()); // nothing for the sky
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
