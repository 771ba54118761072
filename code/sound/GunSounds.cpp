#include "code/sound/GunSounds.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/sound/GameSounds.h"
#include "code/sound/Listeners.h"
#include "code/sound/MaterialSounds.h"
#include "common/code/core/BFRandom.h"
#include "common/code/sound/SndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>

namespace {

const SoundEvent* FindLoaded(SndMgr& sounds, const std::string& name) // also null if its bank isn't loaded
{
    const SoundEvent* const event = sounds.FindSoundEventByName(name);
    return event && event->mBank && event->mBank->mSong ? event : nullptr;
}

// With a silencer, "w_m_rifle" becomes "w_m_rifle_s". The player who fires it hears "w_s_rifle".
const SoundEvent* FindSuppressed(SndMgr& sounds, const SoundEvent& event)
{
    constexpr std::string_view kStopAndGo = "_stopgo";
    const std::string name(event.mName.View());
    return name.ends_with(kStopAndGo)
               ? FindLoaded(sounds, name.substr(0, name.size() - kStopAndGo.size()) + "_s_stopgo")
               : FindLoaded(sounds, name + "_s");
}

const SoundEvent* FindStereo(SndMgr& sounds, const SoundEvent& event)
{
    constexpr std::size_t kChannels = 2; // index of the letter for mono or stereo
    std::string name(event.mName.View());
    if (name.size() > kChannels) {
        name[kChannels] = 's';
    }
    return FindLoaded(sounds, name);
}

// The case lands beside the person a little later.
void PlayFallingCase(const SimHuman& human)
{
    constexpr float kReach = 10, kAhead = 0.5f, kAside = 0.75f;
    SndMgr& sounds = *SndMgr::Get();
    const BFVector3 position = human.GetPosition(), facing = human.mState.mLife.mFacing;
    const std::int32_t event = GetMaterialSounds(human.mStride.mFloorMaterial).mCase;
    const auto isNear = [&](const BFVector3& listener) {
        return BFVector3::Distance(position, listener) <= kReach;
    };
    if (!sounds.HasHighQuality() || event < 0 || std::ranges::none_of(GetListeners(), isNear)) {
        return;
    }
    const BFVector3 ground = position + facing * kAhead + BFVector3{facing.y * kAside, -facing.x * kAside, 0};
    sounds.PlayEmitterAt(event, ground, true, BFRandom::GetShared().GetFloatInRange(0.25f, 0.75f));
}

} // namespace

SndEmitterRef PlayGunSound(const SimHuman& human, const Firearm& gun, std::int32_t id)
{
    SndMgr* const sounds = SndMgr::Get();
    const SoundEvent* event =
        sounds && id > 0 ? sounds->FindSoundEvent(id) : nullptr; // 0: the gun's file names none
    if (!event) {
        return {};
    }
    if (const SoundEvent* const quiet = gun.IsSuppressed() ? FindSuppressed(*sounds, *event) : nullptr) {
        event = quiet;
    }
    if (const SoundEvent* const own = human.IsPlayerOfThisMachine() ? FindStereo(*sounds, *event) : nullptr) {
        event = own;
    }
    if (event->IsLooping()) {
        return HoldHumanSound(human, event->mID);
    }
    PlayHumanSound(human, event->mID);
    return {};
}

void PlayShotSounds(const SimHuman& human, const SndEmitterRef& loop)
{
    constexpr float kLongestPause = 1;
    if (loop) {
        loop->KeepLoop(kLongestPause);
    }
    if (SndMgr::Get()) {
        PlayFallingCase(human);
    }
}

void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun)
{
    constexpr std::int32_t kRifle = 0x5A011D, kSniperRifle = 0x5A011E, kPistol = 0x5A011F;
    const bool isSniperRifle = gun.GetGun().mWeaponClass == WeaponClass::SniperRifle;
    PlayHumanSound(human, gun.GetGun().IsPistol() ? kPistol : isSniperRifle ? kSniperRifle : kRifle);
}
