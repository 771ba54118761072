#include "code/effects/LensEffects.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/simulation/DamageEvent.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/effects/EffectManager.h"
#include "common/code/effects/ScreenTriggerVolume.h"
#include "common/code/effects/passes/CameraFeed.h"
#include "common/code/effects/passes/FadingOverlay.h"
#include "common/code/effects/passes/FlashAfterImage.h"
#include "common/code/effects/passes/HeatDistortion.h"
#include "common/code/effects/passes/MotionView.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/effects/passes/ScreenDistortionGrid.h"
#include "common/code/effects/passes/WaterDrops.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr const char* kRemapFile = "default.remap";
constexpr const char* kRemapTexture = "colorremap.bfb";

// The only one who looks on sees with the eyes of his own human. Nothing lies on the lens otherwise.
bool IsBehindLens()
{
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation.GetCamera(0);
    return camera && !simulation.GetCamera(1) && camera->GetMode() == SimCamera::kEyes &&
           !camera->IsMultiplayerSlotView();
}

} // namespace

struct LensEffects::Lens {
    explicit Lens(const PostProcessManager& passes)
        : steam(passes), frost(passes), redDot(passes), cameraFeed(passes), heat(passes), drops(passes)
    {
    }

    FlashAfterImage afterImage;
    ScreenDistortionGrid distortion;
    DustOverlay dust;
    SteamOverlay steam;
    FrostOverlay frost;
    RedDotBlurOverlay redDot;
    CameraFeed cameraFeed;
    MotionView motionView;
    HeatDistortion heat;
    WaterDrops drops;

    std::array<FadingOverlay*, 3> GetFadingOverlays() { return {&dust, &steam, &frost}; }
};

LensEffects::LensEffects() : mRemapFile(kRemapFile), mRemapTexture(kRemapTexture) {}

LensEffects::~LensEffects() = default;

void LensEffects::RegisterLensHandlers()
{
    static constexpr BFHandlerRow<LensEffects> kRows[] = {
        {kMsgSetColourRemap, &LensEffects::HandleColourRemap},
        {kMsgSetHeatHaze, &LensEffects::HandleHeatHaze},
        {kMsgDamage, &LensEffects::HandleDamage},
        {kMsgPlayerTakesObject, &LensEffects::HandleNewEyes},
    };
    RegisterHandlers(*this, kRows);
}

void LensEffects::HandleColourRemap(const BFGameMessage& message)
{
    BFString texture, file;
    if (message.Read(texture, file)) {
        mRemapTexture = texture.IsEmpty() ? mRemapTexture : texture;
        mRemapFile = file.IsEmpty() ? mRemapFile : file;
    }
}

void LensEffects::HandleHeatHaze(const BFGameMessage& message)
{
    bool isThere = false;
    HeatDistortion::Horizon horizon;
    if (message.Read(isThere, horizon.height, horizon.radius, horizon.opacity)) {
        mHorizon = isThere ? std::optional(horizon) : std::nullopt;
        if (mLens) {
            mLens->heat.mHorizon = mHorizon;
        }
    }
}

void LensEffects::HandleNewEyes(const BFGameMessage&)
{
    ResetScreenEffects();
    OzeEffectsMgr::Get()->LookForSun();
}

// The player sees red for a moment.
void LensEffects::HandleDamage(const BFGameMessage& message)
{
    DamageEvent event;
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(0);
    if (event.ReadFromMessage(message) && event.mInfo.mAmount > 0 && player && !player->IsDead() &&
        player->IsLocalPlayerControlled() && player->GetObjectID() == event.mTarget) {
        mRemapQueue.Push({TimedRemapQueue::kWounded, 1, BFClockMgr::Get()->GetTime()});
    }
}

void LensEffects::SetUpMissionLens()
{
    if (!BFRenderer::Get() || BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe)) {
        return;
    }
    if (!mPostProcess) {
        mPostProcess = std::make_unique<PostProcessManager>(*OzeDisplayMgr::Get()->GetRenderer());
        mPostProcess->Initialize();
        mLens = std::make_unique<Lens>(*mPostProcess);
        mRemapQueue.LoadPresets();
    }
    mRemapQueue.LoadMissionPreset(mRemapFile);
    mPostProcess->SetRemapTexture(LensMesh::GetTexture(mRemapTexture.GetText()));
    mLens->heat.mHorizon = mHorizon;
}

void LensEffects::SnapGamma()
{
    if (mPostProcess) {
        mPostProcess->SnapGamma();
    }
}

void LensEffects::ResetLens(bool keepsResources)
{
    mRemapQueue.Clear();
    ResetScreenEffects();
    if (!keepsResources) {
        mRemapFile = kRemapFile;
        mRemapTexture = kRemapTexture;
        mHorizon.reset();
    }
}

void LensEffects::ReleaseLens()
{
    mLens.reset();
    mPostProcess.reset();
}

void LensEffects::ResetScreenEffects()
{
    if (mLens) {
        mLens->afterImage.Reset();
        mLens->distortion.Reset();
        for (FadingOverlay* const overlay : mLens->GetFadingOverlays()) {
            overlay->Reset();
        }
        mLens->redDot.mIsActive = false;
        mLens->cameraFeed.mIsActive = mLens->cameraFeed.mIsDisturbed = false;
        mLens->motionView.Reset();
        mHasMotionView = false; // it comes back if he still has it on
        mLens->drops.Reset();
    }
}

void LensEffects::RequestFlash(const BFVector3& point, float seconds)
{
    if (mLens) {
        mLens->afterImage.Request(OzeDisplayMgr::Get()->GetCamera(), point, seconds);
    }
}

bool LensEffects::IsDistortionActive() const
{
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(0);
    return mLens && mLens->distortion.mIsActive && player && !player->IsDead();
}

void LensEffects::SetDistortion(bool on)
{
    if (mLens) {
        mLens->distortion.mIsActive = on;
    }
}

void LensEffects::SetDistortionStrength(float strength)
{
    if (mLens) {
        mLens->distortion.mTarget = strength;
    }
}

void LensEffects::SetRedDotMask(bool on)
{
    if (mLens) {
        mLens->redDot.mIsActive = on;
    }
}

void LensEffects::SetCameraFeed(bool on)
{
    if (mLens) {
        mLens->cameraFeed.mIsActive = on;
    }
}

void LensEffects::SetCameraFeedRecording(bool isOff)
{
    if (mLens) {
        mLens->cameraFeed.mIsDisturbed = isOff;
    }
}

bool LensEffects::IsMotionViewActive() const
{
    return mLens && mLens->motionView.IsActive();
}

void LensEffects::SetMotionView(bool on)
{
    if (mLens) {
        mLens->motionView.Switch(on);
    }
}

void LensEffects::UpdateLens(const BFCamera& camera)
{
    constexpr float kMilliseconds = 1000;
    mRemapQueue.Update(kMilliseconds * BFClockMgr::Get()->GetTime());
    if (!mLens) {
        return;
    }
    mPostProcess->UpdateHistogram();
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(0);
    FollowPlayer(player);
    if (player && IsBehindLens()) {
        RequestOverlays(camera, *player);
        RequestFromParticles(camera);
        for (FadingOverlay* const overlay : mLens->GetFadingOverlays()) {
            overlay->Update(BFClockMgr::Get()->GetFrameTime());
        }
        mLens->drops.Update(BFClockMgr::Get()->GetFrameTime());
    }
}

// Devices before his eyes, and how he feels.
void LensEffects::FollowPlayer(const SimHuman* player)
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    const std::uint32_t vision = player && !player->IsDead() ? player->mVision.mMode : HumanVision::kNone;
    const bool hasMotionView = vision == HumanVision::kSpecial;
    if (hasMotionView != mHasMotionView) {
        mHasMotionView = hasMotionView;
        SetMotionView(hasMotionView);
    }
    if (IsMotionViewActive()) { // it also has to end when he is gone
        mLens->motionView.Step(player ? player->GetCurrentSpeed() : 0, player ? player->GetMotionLevel() : 0);
    }
    SetCameraFeed(vision == HumanVision::kCamera && camera && camera->GetMode() == SimCamera::kObjectView);
    if (mLens->cameraFeed.mIsActive) {
        const auto* const watched = dynamic_cast<SimSecurityCamera*>(
            OzeSimulationMgr::Get()->GetSimObjectFromID(player->mVision.mCamera));
        SetCameraFeedRecording(!watched || watched->GetCameraState() == SimSecurityCamera::kOff);
    }
    SetRedDotMask(HUDStatus::Get(0).looksThroughRedDot);

    const float daze = player ? player->mHarm.mDaze : 0;
    if (daze > 0) {
        SetDistortion(true);
    } else if (mLens->distortion.GetStrength() <= 0) {
        SetDistortion(false);
    }
    SetDistortionStrength(daze);
}

void LensEffects::RequestOverlays(const BFCamera& camera, const SimHuman& player) const
{
    const BFSimRoom* const room = player.GetRoom();
    if (room && room->mIsCold) {
        mLens->frost.Request();
    } else if (room && room->mIsHot) {
        mLens->steam.Request();
    }
    constexpr float kDustyWind = 0.57f; // near a rotor; farther off gusts raise too little to be seen
    BFVector3 wind;
    float strength = 0;
    if (room && room->mIsOutdoor && SimPlayerEyes::GetWindAtCamera(0, wind, strength) &&
        strength >= kDustyWind && wind.Dot(camera.GetView().forward) < 0) {
        mLens->dust.Request();
    }
    if (OzeEffectsMgr::Get()->IsRainedOn(player)) {
        const RainEffect* const rain = OzeEffectsMgr::Get()->GetRain();
        const HumanControls& controls = player.mState.mControls;
        const float haste = !controls.IsMoving()           ? 1
                            : (controls.mKeys & kSpeedRun) ? 1.75f
                                                           : 1.25f; // into the drops
        mLens->drops.Emit(camera, rain->GetDirection(), haste * rain->GetLensRate(),
                          BFClockMgr::Get()->GetFrameTime());
    }
}

// Sprays of water, steam and dust into which he has walked.
void LensEffects::RequestFromParticles(const BFCamera& camera) const
{
    for (const ParticleEffect* const effect :
         OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>()) {
        if (effect->mLightKind < ParticleEffect::kWetsLens ||
            effect->mLightKind > ParticleEffect::kDustsLens || !effect->IsStarted()) {
            continue;
        }
        const std::unique_ptr<ScreenTriggerVolume> volume = BuildTriggerVolume(*effect);
        const std::optional<BFVector3> way = volume->Contains(camera.mEye);
        const bool isFaced = way && way->Dot(camera.GetView().forward) < 0;
        if (way && effect->mLightKind == ParticleEffect::kSteamsLens) {
            mLens->steam.Request();
        } else if (isFaced && effect->mLightKind == ParticleEffect::kDustsLens) {
            mLens->dust.Request();
        } else if (isFaced) {
            mLens->drops.Emit(camera, *way, volume->mDensity, BFClockMgr::Get()->GetFrameTime());
        }
    }
}

void LensEffects::BeginLensView()
{
    BFRenderer::Get()->SetAlternateVision(SimPlayerEyes::GetPlayerCameraViewFlag());
}

void LensEffects::EndLensView()
{
    BFRenderer::Get()->SetAlternateVision(false);
}

void LensEffects::DrawSceneOverlays(BFSceneCamera& camera)
{
    if (!mLens) {
        return;
    }
    if (BFGameStateMgr::Get()->GetOptions()->mVideo.mPostProcessingEffects) {
        mPostProcess->RenderGlow(camera, OzeDisplayMgr::Get()->GetGlowingParts());
        mLens->heat.Draw(camera, OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>(),
                         BFClockMgr::Get()->GetFrameTime(), *mPostProcess);
    }
    if (mLens->redDot.mIsActive && IsBehindLens()) {
        mLens->redDot.Draw(*mPostProcess);
        camera.Apply();
    }
}

void LensEffects::DrawScreenOverlays(BFSceneCamera& camera)
{
    if (!mLens) {
        return;
    }
    const bool isBehindLens = IsBehindLens();
    if (isBehindLens) {
        mLens->dust.Draw(*mPostProcess);
        mLens->drops.Draw(camera, *mPostProcess);
        const FadingOverlay& wet = mLens->steam.IsActive() ? static_cast<FadingOverlay&>(mLens->steam)
                                                           : static_cast<FadingOverlay&>(mLens->frost);
        wet.Draw(*mPostProcess);
    }
    mPostProcess->Render(mRemapQueue.GetFrameSettings(SimPlayerEyes::GetPlayerCameraViewFlag()));
    if (IsMotionViewActive()) {
        DrawMotionView(camera);
    }
    if (mLens->cameraFeed.mIsActive) {
        mLens->cameraFeed.Draw(*mPostProcess);
    }
    mLens->afterImage.Draw(!isBehindLens);
    if (IsDistortionActive() && isBehindLens) {
        mLens->distortion.Step(BFClockMgr::Get()->GetFrameTime(), *mPostProcess);
    }
}

void LensEffects::DrawMotionView(const BFCamera& camera)
{
    std::vector<MotionView::Contact> contacts;
    const auto add = [&](Actor* actor, const BFVector3& position, float strength) {
        contacts.push_back({actor, BFVector3::Distance(position, camera.mEye), strength});
    };
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(0);
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        auto* const human = dynamic_cast<SimHuman*>(&object);
        if (!object.mActor || &object == player || (!human && object.GetMotionLevel() <= 0)) {
            return;
        }
        add(object.mActor, object.GetPosition(), object.GetMotionLevel());
        contacts.back().isRed = dynamic_cast<const SimProjectile*>(&object);
        if (const Item* const item = human ? human->GetInventory()->GetSelectedItem() : nullptr) {
            contacts.back().weapon = item->GetModel().Get();
        }
    });
    for (const SimRigidBody& piece : OzeSimulationMgr::Get()->GetDebris()) {
        if (piece.IsActive()) {
            const float speed = piece.GetBody()->GetLinearVelocity().Length();
            add(piece.GetActor(), piece.GetPosition(), speed / OzeGameConstants::kMaxSpeed);
        }
    }
    for (const BrassCase& brass : OzeEffectsMgr::Get()->GetCases()) {
        if (brass.IsActive()) {
            add(brass.GetActor(), brass.GetActor()->mNode->GetWorld().position, 1);
        }
    }
    mLens->motionView.Draw(camera, contacts, *mPostProcess);
}
