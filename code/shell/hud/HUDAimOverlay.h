#pragma once

#include "code/shell/hud/HUDPanel.h"

// The overlay of a sniper's scope: a line across the view with a ring in the middle, a gauge for the held
// breath, and an arrow to the designated target. Markers pulse over teammates and the target. The overlay
// stays visible when the rest of the HUD is switched off.
class HUDAimOverlay : public HUDPanel {
public:
    HUDAimOverlay();
    ~HUDAimOverlay() override;
    void Subscribe() override;
    void Unsubscribe() override;
    void CreateResources() override;
    void ReleaseResources() override;
    void Update() override;

protected:
    void DrawPieces() override;

private:
    enum Arrow { kUp, kUpRight, kRight, kDownRight, kDown, kDownLeft, kLeft, kUpLeft, kNoArrow };
    static const BFHandlerRow<HUDAimOverlay> kRows[3];

    void DrawLine();
    void DrawBreath();
    void DrawArrow(Arrow arrow);
    void PutCentred(std::size_t piece, float x, float y, const BFColor& colour, int flip = kPlain);
    void Track();         // follows the designated target
    void SubmitMarkers(); // over teammates and the target
    void HandleTarget(const BFGameMessage& message);
    void HandleReset(const BFGameMessage&) { mTarget = -1; }

    std::unique_ptr<BFComponentModel> mSigns;
    std::int32_t mTarget = -1; // a human's object id
    Arrow mArrow = kNoArrow;
    BFVector2 mTargetPlace;
    bool mIsTargetOnScreen = false;
    float mTargetTime = 0; // game time at which mTarget was designated
};
