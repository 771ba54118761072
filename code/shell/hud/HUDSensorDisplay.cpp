#include "code/shell/hud/HUDSensorDisplay.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFDynamicMesh.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/ui/BFScreenMetrics.h"

#include <cmath>

const BFHandlerRow<HUDSensorDisplay> HUDSensorDisplay::kRows[] = {
    {kMsgSpecialVisionChanged, &HUDSensorDisplay::HandleSensor, -2},
    {kMsgSensorBlip, &HUDSensorDisplay::AddBlip},
    {kMsgSensorCamera, &HUDSensorDisplay::AddCone},
    {kMsgResetMission, &HUDSensorDisplay::HandleReset},
    {kMsgResetSession, &HUDSensorDisplay::HandleReset},
    {kMsgPlayerHumanDied, &HUDSensorDisplay::HandleDeath},
};

HUDSensorDisplay::HUDSensorDisplay() : HUDPanel(kMostBlips + 1) {}
HUDSensorDisplay::~HUDSensorDisplay() = default;

void HUDSensorDisplay::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDSensorDisplay::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDSensorDisplay::SwitchOff()
{
    SetVisible(false);
    mBlips.clear();
    mCones.clear();
}

void HUDSensorDisplay::HandleDeath(const BFGameMessage& message)
{
    if (IsForPlayer(message)) {
        SwitchOff();
    }
}

void HUDSensorDisplay::HandleSensor(const BFGameMessage& message)
{
    bool isOn = false;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool hasSensor = state.IsGameMode1() || state.GetGameInfo().mGameType == OzeGameInfo::kCoOpMission;
    if (hasSensor && message.Get(1, isOn) && IsForPlayer(message)) {
        isOn ? SetVisible(true) : SwitchOff();
    }
}

BFVector2 HUDSensorDisplay::ToPanel(const BFVector2& way) const
{
    const BFVector2& ahead = GetStatus().facing;
    return {float(mWidth) / 2 + way.x * ahead.y - way.y * ahead.x,
            float(mHeight) / 2 - way.x * ahead.x - way.y * ahead.y};
}

void HUDSensorDisplay::AddBlip(const BFGameMessage& message)
{
    enum Piece { kOther = 2, kMate, kAlert };
    constexpr std::uint32_t kFirstAlert = 4; // lowest mAlertness that is shown as an alert
    std::int32_t id = -1;
    const auto* const human = message.Read(id) ? BFGameObjectMgr::Find<SimHuman>(id) : nullptr;
    const SimHuman* const player = GetStatus().human;
    if (!human || !player || !IsVisible() || mBlips.size() == kMostBlips) {
        return;
    }
    const BFVector2 way = (human->GetPosition() - player->GetPosition()).XY();
    if (human == player || std::max(std::abs(way.x), std::abs(way.y)) >= OzeGameConstants::kSensorRange) {
        return; // found by the other player's sensor
    }
    const bool isAlert = human->mState.mControls.mAlertness >= kFirstAlert;
    const Piece piece = isAlert ? kAlert : SimQueries::AreMates(*human, *player) ? kMate : kOther;
    mBlips.push_back({std::size_t(piece), ToPanel(way)});
}

void HUDSensorDisplay::AddCone(const BFGameMessage& message)
{
    constexpr float kSpread = 0.57735f; // half of the end's width, per unit of length
    constexpr std::uint16_t kOffColour = 0x2003;
    constexpr float kOpacity = 0.4f; // people must stay visible through a cone
    std::int32_t id = -1;
    const auto* const camera = message.Read(id) ? BFGameObjectMgr::Find<SimSecurityCamera>(id) : nullptr;
    const SimHuman* const player = GetStatus().human;
    if (!camera || !player || !IsVisible() || mCones.size() == kMostCones ||
        BFVector3::Distance(camera->GetPosition(), player->GetPosition()) > OzeGameConstants::kSensorRange) {
        return;
    }
    const BFVector2 start = (camera->GetPosition() - player->GetPosition()).XY();
    const BFVector2 ahead = camera->GetViewDirection().XY() * OzeGameConstants::kCameraRange;
    const BFVector2 aside = BFVector2{-ahead.y, ahead.x} * kSpread;
    const SimSecurityCamera::State state = camera->GetCameraState();
    const std::uint16_t colour = state == SimSecurityCamera::kSweeping     ? kFriendColour
                                 : state == SimSecurityCamera::kSuspicious ? kNeutralColour
                                 : state == SimSecurityCamera::kAlarmed    ? kAlertColour
                                                                           : kOffColour;
    mCones.push_back({{ToPanel(start), ToPanel(start + ahead + aside), ToPanel(start + ahead - aside)},
                      GetTableColour(colour)});
    mCones.back().colour.alpha *= kOpacity;
}

void HUDSensorDisplay::CreateResources()
{
    HUDPanel::CreateResources();
    BFRenderer* const renderer = BFRenderer::Get();
    if (!renderer || !renderer->IsDeviceReady()) {
        return;
    }
    mConeMesh = BFRef<BFDynamicMeshEx>::Take(new BFDynamicMeshEx);
    const std::array<BFDynamicMesh::TextureArea, 1> texture;
    mConeMesh->BuildStripGrid({0, 0}, {1, 1}, 1, 1, texture); // its first two corners become one
    BFPCMaterialDescEx material;
    material.SetDepthState(false, material.kDepthNever, false, 0);
    material.mCullMode = BFPCMaterialDesc::kCullNone;
    material.mStateFlags |= BFPCMaterialDesc::kBlends;
    mConeMesh->GetSubMesh(0)->SetMaterial(renderer->FindOrCreateMaterial(material).Get());
    mConeMesh->Refresh(0);
}

void HUDSensorDisplay::ReleaseResources()
{
    HUDPanel::ReleaseResources();
    mConeMesh = {};
}

void HUDSensorDisplay::DrawCones()
{
    static BFCamera camera; // positions are in screen space already
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    for (const Cone& cone : mConeMesh ? mCones : std::vector<Cone>()) {
        BFGeometry& geometry = *mConeMesh->GetSubMesh(0);
        const auto places = geometry.Get<kPositions>();
        const auto colours = geometry.Get<kPackedColours>();
        for (std::size_t i = 0; i < places.size(); ++i) {
            const BFVector2& corner = cone.corners[i == 0 ? 0 : i - 1];
            places[i] = {mScreenRect.left + corner.x * screen.GetPixelWidth(),
                         mScreenRect.top + corner.y * screen.GetPixelHeight(), 0.01f};
            colours[i] = cone.colour.ToARGB();
        }
        geometry.MarkChanged(kPositions);
        geometry.MarkChanged(kPackedColours);
        mConeMesh->Draw(camera, kInterfaceCategory);
    }
}

void HUDSensorDisplay::Update()
{
    HUDPanel::Update();
    if (GetStatus().health != 0 && GetStatus().useDone < 0) {
        DrawCones();
    }
    mBlips.clear();
    mCones.clear();
}

void HUDSensorDisplay::DrawPieces()
{
    constexpr std::size_t kDisc = 1;
    if (GetStatus().health == 0) {
        return;
    }
    if (GetStatus().useDone < 0) {
        PutPiece(kDisc, {0, 0, float(mWidth), float(mHeight)}, GetForegroundColor());
    }
    for (const Blip& blip : mBlips) {
        const BFVector2 size = GetPieceSize(blip.piece);
        PutPiece(blip.piece, {blip.place.x - size.x / 2, blip.place.y - size.y / 2, size.x, size.y},
                 GetForegroundColor());
    }
}
