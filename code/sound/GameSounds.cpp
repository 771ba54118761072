#include "code/sound/GameSounds.h"

#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/Listeners.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>

namespace {

constexpr std::int32_t kRumble = 0x70013; // plays on the low-frequency speaker

ResidentSndEmitter* TakeEmitter(const SimHuman& human, std::int32_t event)
{
    SndMgr* const sounds = SndMgr::Get();
    ResidentSndEmitter* const emitter =
        sounds && sounds->FindSoundEvent(event) ? sounds->GetResidentSndEmitterFromPool() : nullptr;
    if (emitter) {
        const bool isOwn = human.IsLocalPlayerControlled();
        emitter->SetSoundEvent(event);
        emitter->SetSpeaker(human.GetObjectID());
        emitter->SetFlags(SndEmitter::kAtListener, isOwn);
        emitter->SetFlags(SndEmitter::kIn3D, !isOwn);
        emitter->SetPosition(human.GetPosition());
    }
    return emitter;
}

void PlayOnce(const SimHuman& human, std::int32_t event, bool follows)
{
    if (ResidentSndEmitter* const emitter = TakeEmitter(human, event)) {
        emitter->SetFlags(SndEmitter::kAutoRelease, true);
        emitter->SetFlags(SndEmitter::kFollows, follows);
        emitter->Play();
    }
}

// Whether the point is in the listener's room, or in one next to it.
bool IsNearListenerRoom(const BFVector3& point, const BFVector3& listener)
{
    constexpr float kAboveFloor = 0.1f;
    const BFSimScene& scene = *BFSimScene::Get();
    BFSimRoom* const room = scene.FindRoomBelow(listener, false, kAboveFloor);
    BFSimRoom* const other = scene.FindRoomBelow(point, false, kAboveFloor);
    return room && other &&
           (room == other || std::ranges::count(room->mNeighbours, other) > 0 ||
            IsOnBorder(*room, listener, point));
}

// Players of a split screen share one output, so the nearest one counts.
void Deafen(const BFVector3& blast)
{
    constexpr float kSecondsPerLength = 1.4f;
    float distance = kDeafeningReach;
    for (std::uint8_t player = 0; player < 2; ++player) {
        const SimHuman* const human =
            SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetLocalPlayerObjectID(player));
        if (human && !human->IsDead() && IsNearListenerRoom(blast, human->GetViewPoint())) {
            distance = std::min(distance, BFVector3::Distance(human->GetViewPoint(), blast));
        }
    }
    if (distance < kDeafeningReach) {
        SndMgr::Get()->StartDeafening((kDeafeningReach - distance) * kSecondsPerLength);
    }
}

} // namespace

void PlaySoundAt(std::int32_t event, const BFVector3& point)
{
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->PlayEmitterAt(event, point);
    }
}

void PlayExplosionSound(ExplosionVisual kind, const BFVector3& point)
{
    using enum ExplosionVisual;
    struct Sound {
        ExplosionVisual kind;
        std::int32_t event;
        bool rumbles = false, deafens = true;
    };
    static constexpr Sound kSounds[] = {{Grenade, 0x7000D, true},
                                        {Missile, 0x70018, true},
                                        {Claymore, 0x70015, true},
                                        {Flashbang, 0x70009, false, false},
                                        {BreachingCharge, 0x70008, true, false},
                                        {SmokeGrenade, 0x70010, false, false},
                                        {WhitePhosphorous, 0x70007},
                                        {StunGrenade, 0x7000F},
                                        {VirusGrenade, 0x5F0002, false, false},
                                        {C4, 0x7001C, true},
                                        {LaserTripmine, 0x7001A, true}};
    constexpr Sound kOther = {None, 0x7000D};
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp()) {
        return;
    }
    const Sound* const known = std::ranges::find(kSounds, kind, &Sound::kind);
    const Sound& sound = known == std::end(kSounds) ? kOther : *known;
    sounds->PlayEmitterAt(sound.event, point);
    if (sound.rumbles) {
        sounds->PlayLFE(kRumble);
    }
    if (sound.deafens) {
        Deafen(point);
    }
}

void PlayLargeExplosionSound(const BFVector3& point)
{
    constexpr std::int32_t kBurst = 0x7001B;
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->PlayEmitterAt(kBurst, point);
        sounds->PlayLFE(kRumble);
    }
}

void PlayDestructionSound(std::int32_t kind, const BFVector3& point)
{
    constexpr std::int32_t kSilent = -1;
    static constexpr std::int32_t kSounds[] = {0x52000E, 0x520009, kSilent,  kSilent, kSilent,
                                               0x520012, 0x520013, 0x520018, kSilent, 0x520019,
                                               0x52000F, kSilent,  0x520010, kSilent};
    if (kind < 0 || std::size_t(kind) >= std::size(kSounds)) {
        BFErrorRecord("SndMgr::PlayObjectDestructionSound", 13182)
            << "Object Destruction Sound out of range!\n";
        return;
    }
    PlaySoundAt(kSounds[kind], point);
}

void PlayHumanSound(const SimHuman& human, std::int32_t event)
{
    PlayOnce(human, event, false);
}

void PlayReloadSound(const SimHuman& human, std::int32_t event)
{
    PlayOnce(human, event, true);
}

SndEmitterRef HoldHumanSound(const SimHuman& human, std::int32_t event, float fadeIn, float delay)
{
    ResidentSndEmitter* const emitter = TakeEmitter(human, event);
    if (emitter) {
        emitter->SetFlags(SndEmitter::kFollows, true);
        emitter->FadeIn(fadeIn);
        emitter->PlayDelayed(delay);
    }
    return SndEmitterRef(emitter);
}

SndEmitterRef HoldSoundAt(std::int32_t event, const BFVector3& point, float delay)
{
    SndMgr* const sounds = SndMgr::Get();
    SndEmitterRef sound(sounds ? sounds->PlayEmitterAt(event, point, false, delay) : nullptr);
    if (sound) {
        sound->SetFlags(SndEmitter::kAutoRelease, false); // listeners may approach later
    }
    return sound;
}

// The pellets of a shot hit at once, as do the splinters of a blast. They are heard as one sound.
void PlayOwnSound(const SimHuman& human, OwnSound sound)
{
    SndMgr* const sounds = SndMgr::Get();
    const auto event = std::int32_t(sound);
    if (sounds && human.IsPlayerOfThisMachine() && !sounds->HasJustBegun(event)) {
        sounds->PlaySound(event);
    }
}
