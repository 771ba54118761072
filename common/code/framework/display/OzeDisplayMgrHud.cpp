// Overlays on the world.
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/view/OverlayMaterial.h"
#include "common/code/ui/BFColorTable.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFLetterbox.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFStrMgr.h"

#include <cstdio>

void OzeDisplayMgr::LoadWaypointIcon()
{
    mWaypointIcon = LoadModel("waypoint_icon.pob", false, false, true);
    if (!mWaypointIcon) {
        return;
    }
    std::vector<BFModelNode*> models;
    CollectModels(*mWaypointIcon, models);
    for (BFModelNode* const model : models) {
        IgnoreDepth(*model); // visible through walls
    }
    mWaypointIcon->SetNormalVision(true);
    mWaypointIcon->SetAnimSetting1(true);
    mWaypointIcon->SetAnimSetting4(false, true);
    mWaypointIcon->SetHidden(true);
}

void OzeDisplayMgr::ShowWaypointIcon(bool show)
{
    constexpr std::uint16_t kMarkerColor = 0x2011;
    if (!mWaypointIcon) {
        return;
    }
    if (show) {
        ApplyColorToGeometry(*mWaypointIcon, BFColorTable::Get().GetColor(kMarkerColor));
    }
    mWaypointIcon->SetHidden(!show);
}

void OzeDisplayMgr::SetWaypointIconPosition(const BFVector3& point)
{
    if (mWaypointIcon) {
        mWaypointIcon->SetPosition(point);
        mWaypointIcon->UpdateTransform();
    }
}

void OzeDisplayMgr::DrawWaypointIcon()
{
    if (mWaypointIcon && !mWaypointIcon->IsHidden()) {
        AdvanceNodeAnimations(*mWaypointIcon, BFClockMgr::Get()->GetTime(), false);
        GetRenderer()->FogOff();
        mWaypointIcon->Draw(GetCamera(), 0);
        GetRenderer()->FogOn();
    }
}

void OzeDisplayMgr::DrawFrameRate()
{
    constexpr float kPeriod = 0.5f; // seconds; the rate of single frames would be unreadable
    if (const float time = BFClockMgr::Get()->GetFrameTime(); time > 0) {
        mCountedTime += time;
        ++mCountedFrames;
    }
    if (mCountedTime >= kPeriod) {
        mFrameRate = float(mCountedFrames) / mCountedTime;
        mCountedTime = 0;
        mCountedFrames = 0;
    }
    const BFVector3 place = GetCameraPosition();
    char text[100];
    std::snprintf(text, sizeof text, "%.0f  (%.1f, %.1f, %.1f)", double(mFrameRate), double(place.x),
                  double(place.y), double(place.z));
    GetRenderer()->Begin2DPass();
    BFFontMgr::Get()->DrawTextWithFont(text, 0.01f, 0.01f, {}, 0);
    BFFontMgr::Get()->FlushText();
}

void OzeDisplayMgr::ShowLoadingNotice(const BFGameMessage&)
{
    constexpr std::uint32_t kLoading = TextId(103, 32);
    PostToLocalSlot(kMsgShowHudText, kLoading);
    PostToLocalSlot(kMsgUpdateUi); // nothing is drawn during the load
}

void OzeDisplayMgr::HandleToggleFirstPersonModel(const BFGameMessage& message)
{
    if (bool isPressed; message.Read(isPressed) && isPressed) {
        mShowsFirstPersonModel = !mShowsFirstPersonModel;
    }
}

void OzeDisplayMgr::PauseForOthers() const
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (!state.IsMultiplayer() && state.IsGameType7() && mHasPlayBegun && !state.IsHeld()) {
        PostToLocalSlot(kMsgMenuKey, false);
    }
}

// If the player left the window while the mission was loading, reports this again after the script's start.
// The game then pauses at the mission's first moment.
void OzeDisplayMgr::HandleStartPlay(const BFGameMessage&)
{
    mHasPlayBegun = true;
    mIsAbsenceTold = !mIsInFront;
    if (mIsAbsenceTold) {
        DispatchMessageToLocal(kMsgWindowActivation, false);
    }
}

// In a cut-scene, letterbox bars replace the HUD.
void OzeDisplayMgr::HandleFreezeWorld(const BFGameMessage& message)
{
    bool isFrozen = false;
    if (!message.Read(isFrozen) || BFGameStateMgr::Get()->IsGameType9()) {
        return;
    }
    if (BFRootContainer* const root = BFRootContainer::Get()) {
        if (BFComponent* const display = root->GetChild(BFRootContainer::kHud)) {
            display->SetVisible(!isFrozen);
        }
        if (auto* const bars = dynamic_cast<BFLetterbox*>(root->GetChild(BFRootContainer::kLetterbox))) {
            bars->Show(isFrozen);
        }
    }
    if (isFrozen) {
        SendLocalNotification(kInputMovie);
        SendLocalNotification(kInputMovie, 1);
    }
}
