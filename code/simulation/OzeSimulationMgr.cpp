#include "code/simulation/OzeSimulationMgr.h"

#include "code/main/OzeAdClientMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDMarkers.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/SimMemoryLog.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/BuiltInPosters.h"
#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "code/simulation/senses/PerceptionManager.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/sound/MissionSounds.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFUsageEvents.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr float kFirstUnspentTime = 0.026666667f;

} // namespace

OzeSimulationMgr::OzeSimulationMgr()
    : mPerception(std::make_unique<PerceptionManager>()),
      mSoundPropagation(std::make_unique<SoundPropagationManager>()),
      mSounds(std::make_unique<MissionSounds>())
{
}

OzeSimulationMgr::~OzeSimulationMgr()
{
    Shutdown();
    SimObjectPoolMgr::Destroy();
    CollisionSoundRegistry::Destroy();
    BFQOBLoader::SetCollisionReader({});
    OzeMessageMgr::Get()->UnregisterObject(this);
}

int OzeSimulationMgr::Initialize()
{
    BFQOBLoader::SetCollisionReader(&BFNodeCollision::Read); // must be set before any model is loaded
    mUnspentTime = kFirstUnspentTime;
    FillDefaultLoadouts();
    ServeParticles();
    CollisionSoundRegistry::Create();
    if (OzeAdClientMgr* const advertising = OzeAdClientMgr::Get()) {
        advertising->SetBoards(&SimAdvertisement::StepBoards, &BuiltInPosters::Reset);
    }
    return BFRunnable::Initialize();
}

int OzeSimulationMgr::InitChildren()
{
    AddChild(BFGameObjectMgr::Instance());
    AddChild(SimObjectPoolMgr::Instance());
    if (const int status = BFGameObjectMgr::Instance()->Initialize(); status != 0) {
        BFErrorRecord("OzeSimulationMgr::Initialize") << "Could not initialize mGameObjectMgr: " << status;
        return status;
    }
    LogMemory("Initialize", "Game Object manager initialized");
    if (const int status = SimObjectPoolMgr::Instance()->Initialize(); status != 0) {
        BFErrorRecord("OzeSimulationMgr::Initialize") << "Could not initialize mSimObjectPoolMgr: " << status;
        return status;
    }
    LogMemory("Initialize", "SimObject Pool manager initialized");
    return 0;
}

int OzeSimulationMgr::InitHandlers()
{
    RegisterMissionHandlers();
    RegisterEnvironmentHandlers();
    RegisterMapHandlers();
    RegisterObjectHandlers();
    RegisterShotHandlers();
    RegisterThrowHandlers();
    RegisterBlastHandlers();
    RegisterGasHandlers();
    RegisterWorldEventHandlers();
    RegisterPlayerHandlers();
    mPerception->RegisterMessageHandlers();
    mSoundPropagation->RegisterMessageHandlers();
    static constexpr BFHandlerRow<OzeSimulationMgr> kRows[] = {
        {kMsgReplayPlaybackStarted, &OzeSimulationMgr::HandleReplayStarted}};
    return RegisterHandlers(*this, kRows);
}

void OzeSimulationMgr::Startup()
{
    Shutdown();
    BFSimScene::GetInstance();
    LogMemory("Startup", "Scene initialized");
    CreateCameras();
}

void OzeSimulationMgr::QuickStartup()
{
    CreateCameras();
    for (const BFRef<OzeSimController>& object : GetSimObjects()) {
        object->Reset();
    }
}

void OzeSimulationMgr::QuickShutdown()
{
    LogMemory("QuickShutdown", "preparing to shutdown");
    mCameras.clear();
    mSounds->Clear();
    mSoundPropagation->Clear();
    mPerception->Clear();
    ClearDebris();
    ClearMissionObjects();
    if (BFSimScene::Get()) {
        BFSimScene::Get()->ClearRoomObjects();
    }
    LogMemory("QuickShutdown", "done shutting down");
}

void OzeSimulationMgr::Shutdown()
{
    if (!BFSimScene::Get()) {
        return;
    }
    LogMemory("Shutdown", "preparing to shut down");
    mIsWorldReady = mHasMoved = false;
    mCameras.clear();
    mSounds->Clear();
    mSoundPropagation->Clear();
    mPerception->Clear();
    ClearDebris();
    ClearObjects();
    BFGameObjectMgr::Instance()->ResetObjects();
    BFSimScene::DestroyInstance(); // first, as its rooms point to those of the map scene
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get()) {
        display->SetCameraScene();
    }
    BFMapScene::Destroy();
    BFGameStateMgr::Get()->ClearMapFile();
    LogMemory("Shutdown", "done shutting down");
}

void OzeSimulationMgr::Release()
{
    Shutdown();
    BFRunnable::Release();
}

void OzeSimulationMgr::Notify(std::int32_t what)
{
    TellLevelStop();
    BFRunnable::Notify(what);
    if (what != 0) {
        QuickShutdown();
    } else {
        Shutdown();
    }
    mIsWorldReady = mHasMoved = false;
    ClearInvincibility();
    ClearGasClouds();
    ClearExplosions();
    ForgetThrowArcs();
    ForgetSeenPeople();
    ResetSquadStatistics();
    ForgetPlayers();
    ForgetObservedHuman();
    if (!OzeStateMgr::Get()->mIsTransition) {
        ClearCarriedHumans();
    }
    CancelSynchTimer();
    SetDesignatedTarget(kNoTarget);
    mIsFrozen = false;
    mWantsAutosave = false;
    mUnspentTime = kFirstUnspentTime;
    mRandom = BFRandom();
}

bool OzeSimulationMgr::IsPlaying() const
{
    return mIsWorldReady && BFGameStateMgr::Get()->IsGameType7();
}

void OzeSimulationMgr::RunBatch()
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.TestFlags(BFGameStateMgr::kMissionNamed) && state.TestFlags(BFGameStateMgr::kUnattended)) {
        state.SetFlags(BFGameStateMgr::kMissionNamed, false);
        SendMessageToTeamMask0(kPlayersTeam, kMsgLockMission, state.mMissionName, false);
        SendMessageToTeamMask0(kPlayersTeam, kMsgLoadMission, state.mMissionName);
        PostToLocalSlot(kMsgQuit);
    }
}

void OzeSimulationMgr::StepPhysics(float frameTime)
{
    constexpr int kMostSteps = 20;
    mUnspentTime += frameTime;
    for (int i = 0; i < kMostSteps && mUnspentTime > BFSimScene::kStep; ++i) {
        BFSimScene::Get()->StepWorld(BFSimScene::kStep);
        mUnspentTime -= BFSimScene::kStep;
    }
}

void OzeSimulationMgr::UpdateSynchTimer(float frameTime)
{
    if (mSynchTimer <= 0) {
        return;
    }
    mSynchTimer -= frameTime;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (mSynchTimer <= 0 && (state.IsGameMode1() || state.GetGameInfo().mGameType == kCoOpMission)) {
        OzeMessageMgr::Get()->SendIfAuthority(kPlayersTeam, *BFGameMessage::Create(kMsgMissionTransition));
    }
}

void OzeSimulationMgr::ShowScriptMarks() const
{
    if (GetDesignatedTarget() != kNoTarget) {
        PostToLocalSlot(kMsgSetDesignatedTarget, GetDesignatedTarget());
    }
    if (mSynchTimer > 0) {
        PostToLocalSlot(kMsgStartHudTimer, mSynchTimer);
    }
}

// Saves before the script begins, so that a loaded game shows the first scene and hints again.
void OzeSimulationMgr::Autosave()
{
    constexpr std::uint32_t kTitle = TextId(103, 323);
    if (std::exchange(mWantsAutosave, false)) {
        const BFString title = BFStrMgr::Get() ? BFStrMgr::Get()->GetString(kTitle) : BFString();
        PostToLocalSlot(kMsgSaveGame, std::uint16_t(0), title, BFString(OzeGameConstants::kAutoSave));
    }
}

void OzeSimulationMgr::HandleReplayStarted(const BFGameMessage&)
{
    SetWorldReady();
    // There are no machines to wait for: the replay replaces the menus or the last mission at once.
    PostToLocalSlot(kMsgWorldPopulated);
    PostToLocalSlot(kMsgSetGameState,
                    BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone, 0x1F));
    PostToLocalSlot(kMsgBlockGameInput, false);
    PostToLocalSlot(kMsgStartPlay);
}

void OzeSimulationMgr::Update()
{
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    if (IsNearlyZero(frameTime)) {
        return;
    }
    RunBatch();
    if (IsPlaying()) {
        UpdateWorld(frameTime);
    }
    UpdateSynchTimer(frameTime);
}

void OzeSimulationMgr::UpdateWorld(float frameTime)
{
    BFRunnable::Update();
    NotifyHumansNearPlayer();
    UpdateExplosions();
    UpdateGasClouds();
    StepPhysics(frameTime);
    VisitRing([](OzeSimController& object) { object.Update(); });
    UpdateDebris();
    CollisionSoundRegistry::Get()->Update();
    UpdateThrowArcs();
    FinishRemovals();
    if (mCameras.empty()) { // otherwise DrawWorld does this
        FinishHiddenRemovals();
    }
    if (!mIsFrozen) {
        mSoundPropagation->Update();
    }
    mPerception->Update();
    mSounds->Update();
    mHasMoved = true;
    Autosave();
}

void OzeSimulationMgr::CreateCameras()
{
    BFGameStateMgr& state = *BFGameStateMgr::Get();
    state.mIsWaiting = true; // until play starts
    const int players = ServesOnly() ? 0 : state.TestFlags(BFGameStateMgr::kSplitScreen) ? 2 : 1;
    mCameras.clear();
    for (std::uint8_t player = 0; player < players; ++player) {
        mCameras.push_back(std::make_unique<SimCamera>(GetOwnSlot(player)));
    }
}

void OzeSimulationMgr::DrawWorld()
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!IsPlaying() || !mHasMoved || state.mIsWaiting) { // the HUD hides the world until play starts
        return;
    }
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    const int views = mIsFrozen ? std::min(1, int(mCameras.size())) : int(mCameras.size());
    for (int view = 0; view < views; ++view) {
        SimCamera& camera = *mCameras[std::size_t(view)];
        state.mLocalSlot = camera.GetSlot();
        camera.Update();
        FinishHiddenRemovals();
        camera.BeginFrame();
        if (views > 1) {
            display.SetSplitViewport(view, views); // before any markers are placed
        }
        if (const SimHuman* const player = camera.GetHuman(); player && !player->IsDead()) {
            GetHumanUnderCrosshair(*player);
            UpdateVisibleHumans(*player, std::size_t(view));
            UpdateObjectHighlights(*player, std::size_t(view));
            UpdateTeamMarkers(*player, std::size_t(view));
            UpdateDoorIndicator(*player);
        } else {
            gHUDMarkers.at(std::size_t(view)) = {}; // markers must not stay on screen after a death
        }
        VisitRing([](OzeSimController& object) { object.UpdateVisuals(); });
        UpdateHumanDetail();
        UpdateDebrisLighting();
        ShowThrowArc(std::size_t(view));
        display.RenderScene(false, view, views);
        camera.EndFrame();
    }
    state.mLocalSlot = BFGameObject::kNoSlot;
    display.DrawScreenEffects(); // below the interface, which must stay readable
}
