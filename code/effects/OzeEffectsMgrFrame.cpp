// Updates and draws the effects. The display calls these steps in order in each frame.
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/SimPlayerEyes.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/view/BFRenderer.h"

void OzeEffectsMgr::AddToPictures()
{
    OzeDisplayMgr::Get()->SetSceneHooks({
        .update = [this](const BFSceneCamera& camera) { UpdateEffects(camera); },
        .beginView = [this](const BFSceneCamera& camera) { BeginView(camera); },
        .draw = [this](BFSceneCamera& camera) { DrawScene(camera); },
        .drawLate = [this](BFSceneCamera& camera) { DrawLate(camera); },
        .drawOverlays = [this](BFSceneCamera& camera) { DrawSceneOverlays(camera); },
        .drawOnHands = [this](BFSceneCamera& camera) { DrawOwnSplashes(camera); },
        .endView = [this] { EndView(); },
        .drawScreen = [this](BFSceneCamera& camera) { DrawScreenOverlays(camera); },
    });
}

void OzeEffectsMgr::UpdateEffects(const BFSceneCamera& camera)
{
    constexpr float kMilliseconds = 1000;
    const BFClockMgr& clock = *BFClockMgr::Get();
    const bool isSplit = BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen);
    const BFSceneCamera* const onlyView = isSplit ? nullptr : &camera; // effects out of view may pause
    GetEffects().Update(kMilliseconds * clock.GetTime(), onlyView);
    UpdateWeaponEffects(clock.GetFrameTime());
    UpdateFires(clock.GetFrameTime());
    UpdateGlass(clock.GetFrameTime());
    UpdatePuddles(clock.GetFrameTime());
    UpdateRoomLights();
    UpdateLens();
}

void OzeEffectsMgr::BeginView(const BFSceneCamera& camera)
{
    UpdateFog(GetPlayerInView(), camera.mRoom);
    UpdateWeather(BFClockMgr::Get()->GetFrameTime(), camera);
    UpdateShadows(camera);
    FitFlashesToScreen(camera);
    BeginLensView(camera);
}

// Reflections only show effects if the player's options say so.
bool OzeEffectsMgr::AreEffectsDrawn()
{
    constexpr int kReflectedEffects = 5;
    const BFRenderer& renderer = *BFRenderer::Get();
    return !renderer.GetBaseMatrix() || renderer.IsReflected(kReflectedEffects);
}

void OzeEffectsMgr::DrawScene(BFSceneCamera& camera)
{
    DrawGroundShadows(camera);
    DrawPuddles(camera);
    if (AreEffectsDrawn()) {
        GetEffects().Draw(camera);
        DrawFires(camera);
        DrawGlass(camera);
        if (SimPlayerEyes::GetPlayerCameraViewFlag()) {
            DrawLaserBeams(camera);
        }
        DrawGuides(camera);
    }
}

void OzeEffectsMgr::DrawLate(BFSceneCamera& camera)
{
    if (AreEffectsDrawn()) {
        DrawWeather(camera);
        GetEffects().DrawHalos(camera);
    }
}

void OzeEffectsMgr::EndView()
{
    EndLensView();
    EndGroundView();
    EndGuideView();
}
