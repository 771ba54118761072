#include "code/simulation/OzeSimulationMgr.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/SimMemoryLog.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kPhysicsStep = 1 / 60.0f;
constexpr float kFirstUnspentTime = 0.026666667f;

} // namespace

OzeSimulationMgr::OzeSimulationMgr() = default;

OzeSimulationMgr::~OzeSimulationMgr()
{
    Shutdown();
    OzeMessageMgr::Get()->UnregisterObject(this);
}

int OzeSimulationMgr::Initialize()
{
    BFQOBLoader::SetCollisionReader(&BFNodeCollision::Read); // before any model is loaded
    mUnspentTime = kFirstUnspentTime;
    return BFRunnable::Initialize();
}

int OzeSimulationMgr::InitChildren()
{
    AddChild(BFGameObjectMgr::Instance());
    return BFGameObjectMgr::Instance()->Initialize();
}

int OzeSimulationMgr::InitHandlers()
{
    RegisterMissionHandlers();
    RegisterEnvironmentHandlers();
    RegisterMapHandlers();
    RegisterObjectHandlers();
    RegisterShotHandlers();
    RegisterGasHandlers();
    RegisterWorldEventHandlers();
    return 0;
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
    mIsWorldReady = false;
    mCameras.clear();
    ClearDebris();
    ClearObjects();
    BFGameObjectMgr::Instance()->ResetObjects();
    BFSimScene::DestroyInstance(); // its rooms point to those that are drawn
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
    BFRunnable::Notify(what);
    if (what != 0) {
        QuickShutdown();
    } else {
        Shutdown();
    }
    mIsWorldReady = false;
    ClearInvincibility();
    ClearGasClouds();
    ResetSquadStatistics();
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
    for (int i = 0; i < kMostSteps && mUnspentTime > kPhysicsStep; ++i) {
        BFSimScene::Get()->StepWorld(kPhysicsStep);
        mUnspentTime -= kPhysicsStep;
    }
}

void OzeSimulationMgr::Update()
{
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    if (IsNearlyZero(frameTime)) {
        return;
    }
    RunBatch();
    if (!IsPlaying()) {
        return;
    }
    BFRunnable::Update();
    UpdateGasClouds();
    StepPhysics(frameTime);
    VisitRing([](OzeSimController& object) { object.Update(); });
    UpdateDebris();
    FinishRemovals();
}

void OzeSimulationMgr::CreateCameras()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const std::size_t players = state.TestFlags(BFGameStateMgr::kAutoServe)     ? 0
                                : state.TestFlags(BFGameStateMgr::kSplitScreen) ? 2
                                                                                : 1;
    mCameras.clear();
    for (std::size_t i = 0; i < players; ++i) {
        mCameras.push_back(std::make_unique<SimCamera>(std::uint8_t(2 * GetLocalMachine() + i)));
    }
}

void OzeSimulationMgr::DrawWorld()
{
    if (!IsPlaying()) {
        return;
    }
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    OzeStateMgr& state = *OzeStateMgr::Get();
    const int views = int(mCameras.size());
    for (int view = 0; view < views; ++view) {
        SimCamera& camera = *mCameras[std::size_t(view)];
        state.mLocalSlot = camera.GetSlot();
        camera.Update();
        FinishHiddenRemovals();
        camera.BeginFrame();
        VisitRing([](OzeSimController& object) { object.UpdateVisuals(); });
        UpdateDebrisLighting();
        display.RenderScene(false, view, views);
        camera.EndFrame();
    }
    state.mLocalSlot = BFGameObject::kNoSlot;
}
