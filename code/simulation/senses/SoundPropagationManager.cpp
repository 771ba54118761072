#include "code/simulation/senses/SoundPropagationManager.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>

SoundPropagationManager::SoundPropagationManager() = default;

SoundPropagationManager::~SoundPropagationManager()
{
    Clear();
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void SoundPropagationManager::RegisterMessageHandlers()
{
    using M = SoundPropagationManager;
    static constexpr BFHandlerRow<M> kRows[] = {{kMsgShotNotice, &M::HandleShotNotice},
                                                {kMsgOperateDoor, &M::HandleOperateDoor}};
    RegisterHandlers(*this, kRows);
}

void SoundPropagationManager::Build()
{
    Clear();
    mRooms = std::make_unique<RoomPairTable>(*BFSimScene::Get());
    mObstructions.Load();
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->SetPropagation([this](SndEmitter& emitter) { PropagateEmitter(emitter); });
    }
}

void SoundPropagationManager::Clear()
{
    if (SndMgr* const sounds = mRooms ? SndMgr::Get() : nullptr) {
        sounds->SetPropagation({});
    }
    mRooms.reset();
    mOpenings.Clear();
    mObstructions.Clear();
    mListeners = {};
    mObservers.clear();
    mTarget = mPhase = 0;
    mSinceLook = 0;
    mSightPoint = kChest;
}

void SoundPropagationManager::RecordOpenings(std::span<BFSimPortal* const> openings, float delay)
{
    if (OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
        simulation->GetSoundPropagation().mOpenings.Record(openings, BFClockMgr::Get()->GetTime() + delay);
    }
}

void SoundPropagationManager::Update()
{
    if (!mRooms) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    if (mOpenings.ApplyDue(now,
                           [this](const BFSimPortal& opening) { mRooms->OnPortalStateChanged(opening); }) &&
        SndMgr::Get()) {
        SndMgr::Get()->InvalidateEmitterPropagation();
    }
    FollowSecondListener();

    // Whether a person notices another is partly chance, and every check is a new one. Without this limit,
    // guards would therefore notice players much sooner at high frame rates.
    constexpr float kInterval = 0.016f; // seconds; a frame at 60 frames per second
    mSinceLook = std::min(mSinceLook + BFClockMgr::Get()->GetFrameTime(), 2 * kInterval);
    if (mSinceLook >= kInterval) {
        mSinceLook -= kInterval;
        UpdatePerception();
    }
}

// The sound manager itself follows the first listener.
void SoundPropagationManager::FollowSecondListener()
{
    constexpr float kStep = 0.25f;
    SndMgr* const sounds = SndMgr::Get();
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(1);
    if (sounds && camera && BFVector3::Distance(camera->GetPosition(), mSecondListener) >= kStep) {
        mSecondListener = camera->GetPosition();
        sounds->InvalidateEmitterPropagation();
    }
}
