#include "code/effects/OzeEffectsMgr.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

OzeEffectsMgr::~OzeEffectsMgr()
{
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get()) {
        display->SetSceneHooks({});
    }
}

int OzeEffectsMgr::InitHandlers()
{
    static constexpr BFHandlerRow<OzeEffectsMgr> kRows[] = {
        {kMsgGameStateChanging, &OzeEffectsMgr::HandleGameStateChanging},
        {kMsgMissionBuilt, &OzeEffectsMgr::HandleMissionBuilt},
    };
    RegisterSpawnHandlers();
    RegisterLightHandlers();
    RegisterFogHandlers();
    RegisterWeaponHandlers();
    RegisterLensHandlers();
    RegisterWeatherHandlers();
    return RegisterHandlers(*this, kRows);
}

int OzeEffectsMgr::InitFinish()
{
    LoadDefinitions();
    AddToPictures();
    return 0;
}

void OzeEffectsMgr::Update()
{
    constexpr float kMilliseconds = 1000;
    BFRunnable::Update();
    if (ServesOnly()) { // on a server, smoke still hides people and broken panes can be shot out
        GetEffects().Update(kMilliseconds * BFClockMgr::Get()->GetTime(), nullptr);
        UpdateGlass(BFClockMgr::Get()->GetFrameTime());
    }
}

void OzeEffectsMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    CleanUp(what != 0);
}

void OzeEffectsMgr::Release()
{
    if (!IsReleased()) {
        BFRunnable::Release();
        CleanUp(false);
        ReleaseLens();
    }
}

void OzeEffectsMgr::HandleGameStateChanging(const BFGameMessage& message)
{
    using State = BFGameStateMgr;
    std::uint32_t newState = 0, oldState = 0;
    if (!message.Read(newState, oldState)) {
        return;
    }
    const std::uint8_t newType = State::GetGameType(newState), oldType = State::GetGameType(oldState);
    if (newType == State::kTypeFrontEnd && (oldType == State::kTypePlaying || oldType == State::kTypeEnded)) {
        CleanUp(false);
    } else if (newType == State::kTypePlaying) {
        SnapGamma();
    }
}

void OzeEffectsMgr::HandleMissionBuilt(const BFGameMessage&)
{
    SetUpSmoke();
    SetUpMarks();
    SetUpFires();
    SetUpRoomLights();
    SetUpMissionLens();
    SetUpShadows();
}

void OzeEffectsMgr::ReloadDefinitions()
{
    CleanUp(false);
    ReleaseLens(); // the next mission creates it again
    LoadDefinitions();
}

void OzeEffectsMgr::CleanUp(bool keepsResources)
{
    ResetLens();
    ClearGround();
    if (!keepsResources) {
        ClearWeather();
    }
    ClearFires();
    ClearGlass();
    ClearPuddles();
    ClearGuides();
    GetEffects().ReleaseLevel(keepsResources);
    ClearMarks();
    ClearWeaponEffects();
    ClearRoomLights();
}
