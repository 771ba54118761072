#include "code/simulation/items/Firearm.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/PlayerStatistics.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/sound/GunSounds.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndEmitter.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::uint32_t kBurst = 2, kEndless = std::numeric_limits<std::uint32_t>::max();

// Sends a message to all machines, if called on the owner's.
void TellAll(const SimHuman& human, std::uint16_t id)
{
    if (human.IsLocallyOwned()) {
        PostMessageToTeamMask2(kPlayersTeam, id, human.GetObjectID());
        if (!IsAuthority(kPlayersTeam)) {
            PostMessageToTeamMask0(kPlayersTeam, id, human.GetObjectID());
        }
    }
}

// The sound of a burst contains all its shots. If the magazine runs out sooner, returns the sound of a single
// shot, to be played for each; otherwise 0. Other machines learn too late how many rounds are left.
std::int32_t GetLastShotSound(const SimHuman& human, const Firearm& gun, std::uint32_t shotsToCome)
{
    const bool endsSooner = human.IsLocallyOwned() && gun.GetFireMode() == RateOfFireSelector::kBurst &&
                            gun.GetMagazine() <= shotsToCome;
    return endsSooner ? gun.GetConfiguration().mRateOfFire.mModes[RateOfFireSelector::kSingleShot].mStartSound
                      : 0;
}

} // namespace

void Firearm::SetGun(const BFRef<BFDataFile>& file, std::uint32_t configuration)
{
    if (!file || file->GetClassID() != GunFile::kClassID) {
        return;
    }
    Item::SetData(file);
    mConfiguration = GetFixedConfiguration(configuration);
    Reset();
    LoadGunModel();
}

bool Firearm::IsLauncher() const
{
    return GetGun().mWeaponClass == WeaponClass::GrenadeLauncher ||
           GetGun().mWeaponClass == WeaponClass::Rocket;
}

std::size_t Firearm::GetFixedConfiguration(std::uint32_t index) const
{
    constexpr auto kScope = std::size_t(AttachmentSlot::SniperScope);
    if (GetGun().mWeaponClass == WeaponClass::SniperRifle) { // old files lack the scope
        return GetGun().mAttachments[kScope].mAvailable ? kScope : 0;
    }
    return index < GetGun().mAttachments.size() ? index : 0;
}

void Firearm::SetConfiguration(std::uint32_t index, bool refills)
{
    const std::size_t configuration = GetFixedConfiguration(index);
    if (std::exchange(mConfiguration, configuration) != configuration) {
        LoadGunModel();
    }
    if (refills) {
        FillMagazine();
    }
}

void Firearm::LoadGunModel()
{
    static constexpr std::array<const char*, kPointCount> kPoints = {"MuzzleFlashPoint", "BrassEjectionPoint",
                                                                     "ScopePoint", "SuppressorPoint"};
    const ItemConstants::RenderData& render = GetConfiguration().mRender;
    mModel = LoadModel(render.mModelFileName);
    mAttachment = {};
    if (!mModel) {
        mPoints.fill(-1);
        return;
    }
    std::ranges::transform(kPoints, mPoints.begin(),
                           [this](const char* name) { return mModel->FindPartIndex(name); });
    if (render.mAttachmentModelName.IsEmpty() || GetGun().mWeaponClass == WeaponClass::SniperRifle) {
        return;
    }
    mAttachment = LoadModel(render.mAttachmentModelName);
    if (!mAttachment) {
        BFErrorRecord("Firearm::LoadGunModel")
            << "Unable to load attachment model: " << render.mAttachmentModelName << '\n';
    }
}

const BFHelperPoint* Firearm::GetPoint(Point point) const
{
    return mPoints[point] < 0 ? nullptr : &mModel->GetHelperPoints()[std::size_t(mPoints[point])];
}

const BFHelperPoint* Firearm::GetSightPoint() const
{
    switch (AttachmentSlot(mConfiguration)) {
    case AttachmentSlot::RedDot:
    case AttachmentSlot::Scope:
    case AttachmentSlot::SniperScope:
        return GetPoint(kScope);
    case AttachmentSlot::Suppressor:
        return GetPoint(kSuppressor);
    default:
        return nullptr;
    }
}

void Firearm::SetState(std::uint16_t magazine, std::uint16_t pool, std::uint8_t fireMode,
                       std::uint32_t configuration)
{
    SetConfiguration(configuration, false);
    mMagazine = std::min(magazine, GetConfiguration().mReload.mClipSize);
    mPool = pool;
    SetFireMode(fireMode);
}

void Firearm::FillMagazine()
{
    mMagazine = GetConfiguration().mReload.mClipSize;
    mPool = GetConfiguration().mReload.mMaxAmmo;
}

void Firearm::Reset()
{
    FillMagazine();
    mIsInUse = false;
    mFireMode = RateOfFireSelector::kBurst;
    if (!GetMode().mAvailable) {
        mFireMode = GetNextFireMode();
    }
}

void Firearm::SetFireMode(std::uint8_t mode)
{
    const auto& modes = GetConfiguration().mRateOfFire.mModes;
    if (mode < modes.size() && modes[mode].mAvailable) {
        mFireMode = mode;
    }
}

std::uint8_t Firearm::GetNextFireMode() const
{
    const auto& modes = GetConfiguration().mRateOfFire.mModes;
    for (std::uint8_t step = 1; !mIsInUse && step < modes.size(); ++step) {
        const auto next = std::uint8_t((mFireMode + step) % modes.size());
        if (modes[next].mAvailable) {
            return next;
        }
    }
    return modes[mFireMode].mAvailable ? mFireMode : std::uint8_t(RateOfFireSelector::kSingleShot);
}

void Firearm::ReplenishUses(const SimHuman& human)
{
    if (mPool == 0) {
        BFErrorRecord("Firearm::ReplenishUses")
            << "Can't reload since we don't have any more ammo in the pool\n";
        return;
    }
    const int missing = GetConfiguration().mReload.mClipSize - mMagazine;
    const auto taken = std::uint16_t(std::clamp(missing, 0, int(mPool)));
    mMagazine = std::uint16_t(mMagazine + taken);
    if (GetGun().mIsPrimary && !human.HasUnlimitedAmmunition()) {
        mPool = std::uint16_t(mPool - taken);
    }
}

float Firearm::GetShotInterval() const
{
    constexpr float kMinute = 60;
    return kMinute / float(std::max(GetMode().mRoundsPerMinute, 1));
}

bool Firearm::MayFireAgain(const SimHuman& human) const
{
    return BFClockMgr::Get()->GetTime() - human.mHands.mLastShotTime >= GetShotInterval() &&
           (!IsMagazineEmpty() || mIsInUse);
}

float Firearm::GetFallOff(float distance) const
{
    if (GetGun().mWeaponClass != WeaponClass::Shotgun) {
        return 1;
    }
    const ItemConstants::WeaponData& weapon = GetConfiguration().mWeapon;
    return GetStrengthAt(distance, weapon.mKillRange, std::max(weapon.mRange, 1.0f));
}

std::int32_t Firearm::GetDamage(float distance) const
{
    const ItemConstants::WeaponData& weapon = GetConfiguration().mWeapon;
    const int drawn = BFRandom::GetShared().GetIntInRange(weapon.mDamageMin, weapon.mDamageMax);
    return std::int32_t(float(drawn) * GetFallOff(distance));
}

float Firearm::GetBlast(float distance) const
{
    return GetConfiguration().mWeapon.mBlastForce * GetFallOff(distance);
}

void Firearm::StartUse(SimHuman& human)
{
    mIsInUse = true;
    if (human.IsLocalPlayerControlled() &&
        human.IsDoing({HumanMotionSlot::kRaise, HumanMotionSlot::kUseItem})) {
        human.mHands.mShotsInBurst = 0; // the hands are busy
        return;
    }
    constexpr std::array kShots = {0u, kBurst, kEndless}; // after the first one
    human.mHands.mShotsInBurst = kShots[mFireMode];
    TellAll(human, kMsgWeaponFired);
    const std::int32_t last = GetLastShotSound(human, *this, kBurst);
    mSound = PlayGunSound(human, *this, last > 0 ? last : GetMode().mStartSound);
    OzeEffectsMgr::Get()->StartGunFlash(human, *this);
    FireShot(human);
}

void Firearm::CountShot(SimHuman& human)
{
    mMagazine = std::uint16_t(mMagazine - std::min<std::uint16_t>(mMagazine, 1));
    human.AddStatisticTime(PlayerStatistics::kShots, 1);
}

void Firearm::FireShot(SimHuman& human)
{
    if (human.IsLocallyOwned() || IsLauncher()) { // other machines count bullets on kMsgShotNotice
        CountShot(human);
    }
    mLastMode = mFireMode;
    human.mHands.mLastShotTime = BFClockMgr::Get()->GetTime();
    human.SetFlag(OzeSimController::kMissesShot, human.IsNotPlayerControlled() && !human.mChances.RollHit());
    human.mChances.AddModifier(human.GetTeamAccuracy(), mFireMode);
    human.mAccuracy.TriggerRecoil();
    PlayShotSounds(human, mSound);
    if (human.IsLocallyOwned()) {
        PostToLocalSlot(kMsgFireRequest, human.GetObjectID(), human.mInventory.mWeaponSlot,
                        human.GetViewPoint(), human.GetShotDirection());
    }
}

void Firearm::ContinueUse(SimHuman& human)
{
    std::uint32_t& shots = human.mHands.mShotsInBurst;
    if (!MayFireAgain(human)) {
        return;
    }
    if (shots > 0) {
        shots = IsMagazineEmpty() ? 0 : shots - 1;
        if (!IsMagazineEmpty()) {
            PlayGunSound(human, *this, GetLastShotSound(human, *this, shots));
            FireShot(human);
        }
    }
    if (human.IsLocallyOwned() && (shots == 0 || IsMagazineEmpty())) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgFireWeapon, human.GetObjectID(), false);
    }
}

void Firearm::StopUse(SimHuman& human)
{
    mIsInUse = false;
    TellAll(human, kMsgWeaponStopped);
    OzeEffectsMgr::Get()->StopGunFlash(human);
    if (mLastMode == RateOfFireSelector::kFullAuto && mSound) {
        PlayGunSound(human, *this, GetConfiguration().mRateOfFire.mModes[mLastMode].mEndSound);
        EndLoop(human);
    }
    ReloadByItself(human);
}

// Only the shots that were fired are heard: the last one for most of its time, and no part of another one.
void Firearm::EndLoop(const SimHuman& human)
{
    constexpr float kAtOnce = 0.001f, kShare = 0.7f;
    const float passed = BFClockMgr::Get()->GetTime() - human.mHands.mLastShotTime;
    mSound->FadeOut(kAtOnce, kShare * GetShotInterval() - passed);
    mSound->SetFlags(SndEmitter::kAutoRelease, true);
}

void Firearm::ReloadByItself(const SimHuman& human) const
{
    if (human.IsLocallyOwned() && BFGameStateMgr::Get()->GetOptions()->mGame.mAutoReloading &&
        IsMagazineEmpty() && mPool > 0 && GetGun().mWeaponClass != WeaponClass::Rocket) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgReload, human.GetObjectID(), true);
    }
}

void Firearm::HoldFireLoop(const SimHuman& human, bool on)
{
    constexpr float kUntilItStops = 1e6f;
    mSound = on ? PlayGunSound(human, *this, GetMode().mStartSound) : SndEmitterRef();
    if (mSound) {
        mSound->KeepLoop(kUntilItStops);
    }
}

void Firearm::ReadBin(std::istream& in)
{
    Item::ReadBin(in);
    const auto fireMode = ReadBytes<std::uint8_t>(in);
    const auto magazine = ReadBytes<std::uint16_t>(in), pool = ReadBytes<std::uint16_t>(in);
    const auto configuration = ReadBytes<std::uint32_t>(in);
    if (in && mFile) {
        SetState(magazine, pool, fireMode, configuration);
    }
}

void Firearm::WriteBin(std::ostream& out) const
{
    Item::WriteBin(out);
    WriteBytes(out, mFireMode);
    WriteBytes(out, mMagazine);
    WriteBytes(out, mPool);
    WriteBytes(out, std::uint32_t(mConfiguration));
}
