#include "code/simulation/SimSounds.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

namespace {

void Play(std::int32_t event, const BFVector3& point, bool isOwn)
{
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->FindSoundEvent(event)) {
        return;
    }
    if (ResidentSndEmitter* const emitter = sounds->GetResidentSndEmitterFromPool()) {
        emitter->SetSoundEvent(event);
        emitter->SetFlags(SndEmitter::kAutoRelease, true);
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
    static constexpr Bank kBanks[] = {{"Doors", false},
                                      {"Footsteps", false},
                                      {"Footsteps_2D", true},
                                      {"Weapons_mono", false},
                                      {"Weapons_mono_2D", true}};
    if (SndMgr* const sounds = SndMgr::Get()) {
        for (const Bank& bank : kBanks) {
            sounds->LoadBank(bank.name, true, bank.isFlat);
        }
    }
}

void PlaySoundAt(std::int32_t event, const BFVector3& point)
{
    Play(event, point, false);
}

void PlayHumanSound(const SimHuman& human, std::int32_t event)
{
    Play(event, human.GetPosition(), human.IsLocalPlayerControlled());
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

void PlayDoorSound(const SimDoor& door, DoorSound sound)
{
    constexpr std::uint32_t kSheetMetalDoor = 17;
    using Sounds = std::array<std::int32_t, 3>; // by DoorSound
    static constexpr Sounds kWood = {0x60007, 0x60005, 0x60006}, kMetal = {0x60004, 0x60000, 0x60003},
                            kThickMetal = {0x60002, 0x60000, 0x60001};
    const std::uint32_t material = door.GetMaterial();
    const Sounds& sounds = material == kThickMetalDoor                                 ? kThickMetal
                           : material == kThinMetalDoor || material == kSheetMetalDoor ? kMetal
                                                                                       : kWood;
    PlaySoundAt(sounds[std::size_t(sound)], door.GetReferencePointWorld());
}
