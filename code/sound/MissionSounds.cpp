#include "code/sound/MissionSounds.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/sound/Announcer.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"

MissionSounds::MissionSounds()
{
    using S = MissionSounds;
    static constexpr BFHandlerRow<S> kRows[] = {
        {kMsgWorldPopulated, &S::HandleWorldPopulated},
        {kMsgMissionBuilt, &S::HandleMissionBuilt},
        {kMsgPlaceExplosive, &S::HandleItemUseSoundMessage},
        {kMsgDoorBattered, &S::HandlePositionSoundMessage},
        {kMsgRoundTimeWarning, &S::HandleTimeWarningMessage},
        {kMsgFlagCaptured, &S::HandleFlagCapturedMessage},
        {kMsgReturnCaptureObject, &S::HandleFlagReturned},
    };
    RegisterHandlers(*this, kRows);
}

MissionSounds::~MissionSounds()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void MissionSounds::Update()
{
    mSpeech.Update();
    mBreathing.Update();
    mPlaced.Update();
    mThunder.Update();
    if (const SndMgr* const sounds = SndMgr::Get(); sounds && sounds->IsUp()) {
        PlayRoomStream();
        UpdateZones();
    }
}

void MissionSounds::Clear()
{
    mPlaced.Clear();
    mSpeech.Reset();
    mBreathing.Clear();
    mTones.Clear();
    mEcho.Clear();
    mZones.Clear();
    mKnowsRoom = false;
}

void MissionSounds::Exchange(BFBinaryExchange& stream)
{
    mZones.Exchange(stream);
    mSpeech.Exchange(stream);
}

// Some rooms have a stream with their name, which plays if the player starts there.
void MissionSounds::PlayRoomStream()
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    const BFSimRoom* const room = camera ? camera->GetRoom() : nullptr;
    if (!room || std::exchange(mKnowsRoom, true)) {
        return;
    }
    if (SndMgr::Get()->HasStreamEvent(room->GetName())) {
        SndMgr::Get()->PlayStream(room->GetName());
    }
}

void MissionSounds::UpdateZones()
{
    const SimCamera* const camera = OzeSimulationMgr::Get()->GetCamera(0);
    if (!camera || camera->IsSinglePlayerView()) {
        mTones.Clear(); // the player is waiting to respawn
        return;
    }
    const SoundMix& mix = mZones.Mix(SndMgr::Get()->GetListenerPosition());
    mTones.Update(mix);
    mEcho.Update(mix, BFClockMgr::Get()->GetFrameTime());
}

void MissionSounds::HandleWorldPopulated(const BFGameMessage&)
{
    mPlaced.SetupMissionEmitters();
    mZones.Load();
    mThunder.Start();
}

void MissionSounds::HandleMissionBuilt(const BFGameMessage&)
{
    constexpr std::uint32_t kSoundsText = TextId(103, 352);
    SetLoadProgressTarget(100, 2);
    SetLoadStatusText(kSoundsText);
    SetLoadProgress(-1);
}

// Charges make a sound when pressed onto a door.
void MissionSounds::HandleItemUseSoundMessage(const BFGameMessage& message)
{
    constexpr std::int32_t kPressed = 0x70014;
    constexpr float kBefore = 0.25f;
    std::int32_t id = -1, user = -1, target = -1;
    if (!message.Get(0, id) || !message.Get(4, user) || !message.Get(5, target)) {
        return;
    }
    const auto* const charge = BFGameObjectMgr::Find<SimExplosive>(id);
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(user); // null: placed by a script
    const auto* const object = BFGameObjectMgr::Find<OzeSimController>(target);
    const ItemClass kind = charge ? charge->GetItemClass() : ItemClass::Sensor;
    if (human && object && (kind == ItemClass::BreachingCharge || kind == ItemClass::LockFuser)) {
        const BFVector3 way = (human->GetPosition() - object->GetPosition()).GetNormalized();
        PlaySoundAt(kPressed, object->GetPosition() + way * kBefore);
    }
}

void MissionSounds::HandlePositionSoundMessage(const BFGameMessage& message)
{
    constexpr std::int32_t kRam = 0x70006;
    BFVector3 point;
    if (message.Read(point)) {
        PlaySoundAt(kRam, point);
    }
}

void MissionSounds::HandleTimeWarningMessage(const BFGameMessage&)
{
    constexpr std::int32_t kLastSeconds = 0x4F0000;
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->PlaySound(kLastSeconds);
    }
}

void MissionSounds::HandleFlagCapturedMessage(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0;
    if (message.Read(slot, team)) {
        AnnounceCapture(team);
    }
}

void MissionSounds::HandleFlagReturned(const BFGameMessage& message)
{
    std::int32_t flag = -1;
    bool tells = false;
    if (message.Read(flag, tells) && tells) {
        AnnounceReturn();
    }
}
