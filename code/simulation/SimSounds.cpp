#include "code/simulation/SimSounds.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>

namespace {

void Play(std::int32_t event, const BFVector3& point, const SimHuman* human)
{
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->FindSoundEvent(event)) {
        return;
    }
    if (ResidentSndEmitter* const emitter = sounds->GetResidentSndEmitterFromPool()) {
        emitter->SetSoundEvent(event);
        emitter->SetFlags(SndEmitter::kAutoRelease, true);
        const bool isOwn = human && human->IsLocalPlayerControlled();
        emitter->SetSpeaker(human ? human->GetObjectID() : -1);
        emitter->SetFlags(SndEmitter::kAtListener, isOwn);
        emitter->SetFlags(SndEmitter::kIn3D, !isOwn);
        emitter->SetPosition(point);
        emitter->Play();
    }
}

} // namespace

void LoadMissionSounds()
{
    struct Bank {
        const char* name;
        bool isFlat;
    };
    static constexpr Bank kBanks[] = {
        {"Avatar_mono", true},   {"Avatar_st", true},       {"Virus_fx", false},       {"Doors", false},
        {"Footsteps", false},    {"Footsteps_2D", true},    {"Havok", false},          {"Objects", false},
        {"Weapons_mono", false}, {"Weapons_mono_2D", true}, {"Explosions_mono", false}};
    if (SndMgr* const sounds = SndMgr::Get()) {
        for (const Bank& bank : kBanks) {
            sounds->LoadBank(bank.name, true, bank.isFlat);
        }
    }
}

void PlaySoundAt(std::int32_t event, const BFVector3& point)
{
    Play(event, point, nullptr);
}

void PlayExplosionSound(ExplosionVisual kind, const BFVector3& point)
{
    using enum ExplosionVisual;
    struct Sound {
        ExplosionVisual kind;
        std::int32_t event;
        bool rumbles = false;
    };
    static constexpr Sound kSounds[] = {
        {Grenade, 0x7000D, true},    {Missile, 0x70018, true},         {Claymore, 0x70015, true},
        {Flashbang, 0x70009},        {BreachingCharge, 0x70008, true}, {SmokeGrenade, 0x70010},
        {WhitePhosphorous, 0x70007}, {StunGrenade, 0x7000F},           {VirusGrenade, 0x5F0002},
        {C4, 0x7001C, true},         {LaserTripmine, 0x7001A, true}};
    constexpr Sound kOther = {None, 0x7000D};
    constexpr std::int32_t kRumble = 0x70013;
    const Sound* const known = std::ranges::find(kSounds, kind, &Sound::kind);
    const Sound& sound = known == std::end(kSounds) ? kOther : *known;
    PlaySoundAt(sound.event, point);
    if (sound.rumbles && SndMgr::Get()) {
        SndMgr::Get()->PlayLFE(kRumble);
    }
}

void PlayHumanSound(const SimHuman& human, std::int32_t event)
{
    Play(event, human.GetPosition(), &human);
}

void PlayOwnSound(const SimHuman& human, OwnSound sound)
{
    if (SndMgr* const sounds = SndMgr::Get(); sounds && human.IsPlayerOfThisMachine()) {
        sounds->PlaySound(std::int32_t(sound));
    }
}

void PlayShotSound(const SimHuman& human, const Firearm& gun, std::int32_t event)
{
    if (event == 0) { // the file names none
        return;
    }
    SndMgr* const sounds = SndMgr::Get();
    const SoundEvent* const loud = sounds && gun.IsSuppressed() ? sounds->FindSoundEvent(event) : nullptr;
    const SoundEvent* const quiet = loud ? sounds->FindSoundEventByName(loud->mName + "_s") : nullptr;
    PlayHumanSound(human, quiet ? quiet->mID : event);
}

void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun)
{
    constexpr std::int32_t kRifle = 0x5A011D, kSniperRifle = 0x5A011E, kPistol = 0x5A011F;
    const bool isSniperRifle = gun.GetGun().mWeaponClass == WeaponClass::SniperRifle;
    PlayHumanSound(human, gun.GetGun().IsPistol() ? kPistol : isSniperRifle ? kSniperRifle : kRifle);
}
