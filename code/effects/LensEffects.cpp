#include "code/effects/LensEffects.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/simulation/DamageEvent.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/core/BFBinaryExchange.h"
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
#include "common/code/framework/ServesOnly.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr const char* kRemapFile = "default.remap";
constexpr const char* kRemapTexture = "colorremap.bfb";

bool IsInView() // whether a view is being drawn
{
    return OzeStateMgr::Get()->mLocalSlot != kNoPlayerSlot;
}

const SimCamera* GetPlayerCamera()
{
    return OzeSimulationMgr::Get()->GetCamera(GetPlayerInView());
}

// Whether the view is that of the player's own eyes. Otherwise, nothing lies on the lens.
bool IsBehindLens()
{
    const SimCamera* const camera = GetPlayerCamera();
    return camera && camera->GetMode() == SimCamera::kEyes && !camera->IsMultiplayerSlotView();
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
    bool hasMotionView = false;

    std::array<FadingOverlay*, 3> GetFadingOverlays() { return {&dust, &steam, &frost}; }
};

LensEffects::LensEffects() : mRemapFile(kRemapFile), mRemapTexture(kRemapTexture) {}

LensEffects::~LensEffects() = default;

LensEffects::Lens* LensEffects::GetLens() const
{
    return mLenses[GetPlayerInView()].get();
}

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
        for (const auto& lens : mLenses) {
            if (lens) {
                lens->heat.mHorizon = mHorizon;
            }
        }
    }
}

// Ignores players of other machines.
void LensEffects::HandleNewEyes(const BFGameMessage& message)
{
    std::int32_t object = -1;
    std::uint8_t slot = kNoPlayerSlot;
    if (message.Read(object, slot) && GetMachineOfSlot(slot) == GetLocalMachine()) {
        ResetScreenEffects(GetPlayerOfSlot(slot));
        OzeEffectsMgr::Get()->LookForSun();
    }
}

// Tints the player's view red for a moment.
void LensEffects::HandleDamage(const BFGameMessage& message)
{
    DamageEvent event;
    if (!event.ReadFromMessage(message) || event.mInfo.mAmount <= 0) {
        return;
    }
    for (std::size_t i = 0; i < mRemapQueues.size(); ++i) {
        const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(i);
        if (player && !player->IsDead() && player->IsLocalPlayerControlled() &&
            player->GetObjectID() == event.mTarget) {
            mRemapQueues[i].Push({TimedRemapQueue::kWounded, 1, BFClockMgr::Get()->GetTime()});
        }
    }
}

void LensEffects::SetUpMissionLens()
{
    if (!BFRenderer::Get() || ServesOnly()) {
        return;
    }
    if (!mPostProcess) {
        mPostProcess = std::make_unique<PostProcessManager>(*OzeDisplayMgr::Get()->GetRenderer());
        mPostProcess->Initialize();
        const bool isSplit = BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen);
        for (std::size_t i = 0; i < (isSplit ? 2 : 1); ++i) {
            mLenses[i] = std::make_unique<Lens>(*mPostProcess);
            mRemapQueues[i].LoadPresets();
        }
    }
    mPostProcess->SetRemapTexture(LensMesh::GetTexture(mRemapTexture.GetText()));
    for (std::size_t i = 0; i < mLenses.size(); ++i) {
        if (mLenses[i]) {
            mRemapQueues[i].LoadMissionPreset(mRemapFile);
            mLenses[i]->heat.mHorizon = mHorizon;
        }
    }
}

void LensEffects::SnapGamma()
{
    if (mPostProcess) {
        mPostProcess->SnapGamma();
    }
}

void LensEffects::ResetLens()
{
    for (TimedRemapQueue& queue : mRemapQueues) {
        queue.Clear();
    }
    for (std::size_t player = 0; player < mLenses.size(); ++player) {
        ResetScreenEffects(player);
    }
    mRemapFile = kRemapFile;
    mRemapTexture = kRemapTexture;
    mHorizon.reset();
}

void LensEffects::ReleaseLens()
{
    mLenses = {};
    mPostProcess.reset();
}

void LensEffects::ResetScreenEffects(std::size_t player)
{
    Lens* const lens = mLenses[player].get();
    if (!lens) {
        return;
    }
    lens->afterImage.Reset();
    lens->distortion.Reset();
    for (FadingOverlay* const overlay : lens->GetFadingOverlays()) {
        overlay->Reset();
    }
    lens->redDot.mIsActive = false;
    lens->cameraFeed.mIsActive = lens->cameraFeed.mIsDisturbed = false;
    lens->motionView.Reset();
    lens->hasMotionView = false; // the motion view returns if the device is still on
    lens->drops.Reset();
}

void LensEffects::RequestFlash(std::size_t player, const BFVector3& point, float seconds)
{
    if (mLenses.at(player)) {
        mLenses[player]->afterImage.Request({point, seconds});
    }
}

void LensEffects::ExchangeFlashes(BFBinaryExchange& stream)
{
    constexpr int kFirstPictures = 1; // skipped at the start of a mission, until its gamma is known
    for (const auto& lens : mLenses) {
        FlashAfterImage::Flash flash = lens ? lens->afterImage.GetFlash() : FlashAfterImage::Flash();
        stream(flash.point, flash.holdTime, flash.startTime);
        if (stream.IsReading() && lens) {
            lens->afterImage.Request(flash, kFirstPictures);
        }
    }
}

bool LensEffects::IsDistortionActive() const
{
    const Lens* const lens = GetLens();
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(GetPlayerInView());
    return lens && lens->distortion.mIsActive && player && !player->IsDead();
}

void LensEffects::SetDistortion(bool on)
{
    if (Lens* const lens = GetLens()) {
        lens->distortion.mIsActive = on;
    }
}

void LensEffects::SetDistortionStrength(float strength)
{
    if (Lens* const lens = GetLens()) {
        lens->distortion.mTarget = strength;
    }
}

void LensEffects::SetRedDotMask(bool on)
{
    if (Lens* const lens = GetLens()) {
        lens->redDot.mIsActive = on;
    }
}

void LensEffects::SetCameraFeed(bool on)
{
    if (Lens* const lens = GetLens()) {
        lens->cameraFeed.mIsActive = on;
    }
}

void LensEffects::SetCameraFeedRecording(bool isOff)
{
    if (Lens* const lens = GetLens()) {
        lens->cameraFeed.mIsDisturbed = isOff;
    }
}

bool LensEffects::IsMotionViewActive() const
{
    const Lens* const lens = GetLens();
    return lens && lens->motionView.IsActive();
}

void LensEffects::SetMotionView(bool on)
{
    if (Lens* const lens = GetLens()) {
        lens->motionView.Switch(on);
    }
}

void LensEffects::UpdateLens()
{
    constexpr float kMilliseconds = 1000;
    for (TimedRemapQueue& queue : mRemapQueues) {
        queue.Update(kMilliseconds * BFClockMgr::Get()->GetTime());
    }
    if (mPostProcess) {
        mPostProcess->UpdateHistogram();
    }
}

void LensEffects::BeginLensView(const BFCamera& camera)
{
    BFRenderer::Get()->SetAlternateVision(SimPlayerEyes::GetPlayerCameraViewFlag());
    Lens* const lens = GetLens();
    if (!lens) {
        return;
    }
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(GetPlayerInView());
    FollowPlayer(*lens, player);
    if (player && IsBehindLens()) {
        RequestOverlays(*lens, camera, *player);
        RequestFromParticles(*lens, camera);
        for (FadingOverlay* const overlay : lens->GetFadingOverlays()) {
            overlay->Update(BFClockMgr::Get()->GetFrameTime());
        }
        lens->drops.Update(BFClockMgr::Get()->GetFrameTime());
    }
}

// Applies the player's vision devices and dazed state.
void LensEffects::FollowPlayer(Lens& lens, const SimHuman* player)
{
    const SimCamera* const camera = GetPlayerCamera();
    const std::uint32_t vision = player && !player->IsDead() ? player->mVision.mMode : HumanVision::kNone;
    const bool hasMotionView = vision == HumanVision::kSpecial;
    if (std::exchange(lens.hasMotionView, hasMotionView) != hasMotionView) {
        SetMotionView(hasMotionView);
    }
    if (IsMotionViewActive()) { // goes on after the player is gone, so that it can end
        lens.motionView.Step(player ? player->GetCurrentSpeed() : 0, player ? player->GetMotionLevel() : 0);
    }
    SetCameraFeed(vision == HumanVision::kCamera && camera && camera->GetMode() == SimCamera::kObjectView);
    if (lens.cameraFeed.mIsActive) {
        const auto* const watched = dynamic_cast<SimSecurityCamera*>(
            OzeSimulationMgr::Get()->GetSimObjectFromID(player->mVision.mCamera));
        SetCameraFeedRecording(!watched || watched->GetCameraState() == SimSecurityCamera::kOff);
    }
    SetRedDotMask(HUDStatus::Get(GetPlayerInView()).looksThroughRedDot);

    const float daze = player ? player->mHarm.mDaze : 0;
    if (daze > 0) {
        SetDistortion(true);
    } else if (lens.distortion.GetStrength() <= 0) {
        SetDistortion(false);
    }
    SetDistortionStrength(daze);
}

void LensEffects::RequestOverlays(Lens& lens, const BFCamera& camera, const SimHuman& player)
{
    const BFSimRoom* const room = player.GetRoom();
    if (room && room->mIsCold) {
        lens.frost.Request();
    } else if (room && room->mIsHot) {
        lens.steam.Request();
    }
    constexpr float kDustyWind = 0.57f; // near a rotor; gusts further away raise too little dust
    BFVector3 wind;
    float strength = 0;
    if (room && room->mIsOutdoor && SimPlayerEyes::GetWindAtCamera(GetPlayerInView(), wind, strength) &&
        strength >= kDustyWind && wind.Dot(camera.GetView().forward) < 0) {
        lens.dust.Request();
    }
    if (OzeEffectsMgr::Get()->IsRainedOn(player)) {
        const RainEffect* const rain = OzeEffectsMgr::Get()->GetRain();
        const HumanControls& controls = player.mState.mControls;
        const float haste = !controls.IsMoving()           ? 1
                            : (controls.mKeys & kSpeedRun) ? 1.75f
                                                           : 1.25f; // moving into the drops
        lens.drops.Emit(camera, rain->GetDirection(), haste * rain->GetLensRate(),
                        BFClockMgr::Get()->GetFrameTime());
    }
}

// Applies sprays of water, steam and dust around the camera.
void LensEffects::RequestFromParticles(Lens& lens, const BFCamera& camera)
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
            lens.steam.Request();
        } else if (isFaced && effect->mLightKind == ParticleEffect::kDustsLens) {
            lens.dust.Request();
        } else if (isFaced) {
            lens.drops.Emit(camera, *way, volume->mDensity, BFClockMgr::Get()->GetFrameTime());
        }
    }
}

void LensEffects::EndLensView()
{
    BFRenderer::Get()->SetAlternateVision(false);
}

void LensEffects::DrawSceneOverlays(BFSceneCamera& camera)
{
    Lens* const lens = GetLens();
    if (!lens) {
        return;
    }
    if (BFGameStateMgr::Get()->GetOptions()->mVideo.mPostProcessingEffects) {
        mPostProcess->RenderGlow(camera, OzeDisplayMgr::Get()->GetGlowingParts());
        lens->heat.Draw(camera, OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>(),
                        BFClockMgr::Get()->GetFrameTime(), *mPostProcess);
    }
    if (lens->redDot.mIsActive && IsBehindLens()) {
        lens->redDot.Draw(*mPostProcess);
        camera.Apply();
    }
}

void LensEffects::DrawScreenOverlays(BFSceneCamera& camera)
{
    Lens* const lens = GetLens();
    if (!lens) {
        return;
    }
    const bool isSplit = mLenses[1] && !OzeSimulationMgr::Get()->IsFrozen(); // a cut-scene fills the screen
    if (isSplit && !IsInView()) {
        mPostProcess->Render({});
        return;
    }
    const bool isBehindLens = IsBehindLens();
    if (isBehindLens) {
        lens->dust.Draw(*mPostProcess);
        lens->drops.Draw(camera, *mPostProcess);
        const FadingOverlay& wet = lens->steam.IsActive() ? static_cast<FadingOverlay&>(lens->steam)
                                                          : static_cast<FadingOverlay&>(lens->frost);
        wet.Draw(*mPostProcess);
    }
    const TimedRemapQueue& remaps = mRemapQueues[GetPlayerInView()];
    mPostProcess->Render(remaps.GetFrameSettings(SimPlayerEyes::GetPlayerCameraViewFlag()), !isSplit);
    if (IsMotionViewActive()) {
        DrawMotionView(*lens, camera);
    }
    if (lens->cameraFeed.mIsActive) {
        lens->cameraFeed.Draw(*mPostProcess);
    }
    lens->afterImage.Draw(camera, *mPostProcess, !isBehindLens);
    if (IsDistortionActive() && isBehindLens) {
        lens->distortion.Step(BFClockMgr::Get()->GetFrameTime(), *mPostProcess);
    }
}

void LensEffects::DrawMotionView(Lens& lens, const BFCamera& camera)
{
    std::vector<MotionView::Contact> contacts;
    const auto add = [&](Actor* actor, const BFVector3& position, float strength) {
        contacts.push_back({actor, BFVector3::Distance(position, camera.mEye), strength});
    };
    const SimHuman* const player = SimPlayerEyes::GetPlayerCameraObject(GetPlayerInView());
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
    lens.motionView.Draw(camera, contacts, *mPostProcess);
}
