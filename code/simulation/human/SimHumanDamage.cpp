// Damage to people. The authority decides whether a shot does harm, then every machine counts the wound.
#include "code/ai/agent/HumanAI.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/DamageEvent.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerStatistics.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/HumanTarget.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/sound/GameSounds.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>
#include <cmath>

namespace {

enum class CryKind : std::int32_t { Killed, Hit };

bool IsFriendlyFire(const SimHuman& victim, const OzeSimController* attacker)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!attacker || attacker->mTeam != victim.mTeam) {
        return false;
    }
    const int match = state.IsMultiplayer() ? state.GetGameInfo().mGameType : kNotForSeveral;
    return match == kRivalry ? !victim.IsHostage() : match != kFreeForAll || attacker == &victim;
}

void CountHit(SimHuman& shooter, const SimHuman& victim, const DamageInfo& damage, bool isFriendly)
{
    using S = PlayerStatistics;
    if (!isFriendly) {
        shooter.SetStatistic(S::kTimeSinceDamage, 0);
    }
    if (!(damage.mKind & kBulletDamage) || !(damage.mPart & kCountedHit)) {
        return;
    }
    const bool counts = !isFriendly && !victim.IsHostage();
    if (counts) {
        shooter.AddStatisticTime(S::kHits, 1);
    }
    if (counts && DamageModel::BoneToDamageLocation(damage.mPart & kBoneMask) == DamageLocation::Head) {
        shooter.AddStatisticTime(S::kHitStreak, 1);
    } else {
        shooter.SetStatistic(S::kHitStreak, 0);
    }
}

// Whether a script protects the victim from this attacker.
bool IsProtected(const SimHuman& victim, std::int32_t attackerID)
{
    using I = SimInvincibility;
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (!simulation) {
        return false;
    }
    const auto makeKey = [](const SimHuman& human, int unit) {
        return I::MakeKey(I::Unit(unit), std::uint32_t(human.mTeam), human.mRole.mPlatoon,
                          human.mRole.mFireTeam);
    };
    const auto* const attacker = BFGameObjectMgr::Find<SimHuman>(attackerID);
    for (int of = 0; attacker && of < I::kUnitCount; ++of) {
        for (int from = 0; from < I::kUnitCount; ++from) {
            if (simulation->IsInvincible(I::GetRow(I::Unit(of), I::Unit(from)), makeKey(victim, of),
                                         makeKey(*attacker, from))) {
                return true;
            }
        }
    }
    return simulation->IsInvincible(I::kActorRow, std::uint32_t(victim.GetObjectID()),
                                    std::uint32_t(attackerID));
}

// Shots from suppressed guns don't give the shooter away.
bool IsQuiet(const DamageInfo& damage, OzeSimController* attacker)
{
    const Inventory* const inventory = attacker ? attacker->GetInventory() : nullptr;
    const Firearm* const gun = inventory ? inventory->GetSelectedWeapon() : nullptr;
    return (damage.mKind & kBulletDamage) && gun && gun->IsSuppressed();
}

void WorsenAim(SimHuman& human, DamageLocation location)
{
    const AICharacterData& ai = human.mRole.mActor->mAIData;
    const std::array byLocation = {ai.mHeadWound, ai.mChestWound, ai.mArmWound,
                                   ai.mArmWound,  ai.mLegWound,   ai.mLegWound};
    std::int16_t& chance = human.mChances.mChances[GameSetCounters::kWounds];
    chance = std::int16_t(chance + byLocation[std::size_t(location)]);
}

float GetStunTime(const SimHuman& human, const DamageInfo& damage)
{
    constexpr float kNightVisionFactor = 1.5f; // a flash dazzles longer with night vision
    const bool isDazzled = (damage.mKind & kBlindDamage) && human.mVision.mMode == HumanVision::kNight;
    return OzeGameConstants::kStunTime * (isDazzled ? kNightVisionFactor : 1);
}

void Stun(SimHuman& human, const DamageInfo& damage)
{
    human.Tell(kMsgSetStunned, true, BFClockMgr::Get()->GetTime(), GetStunTime(human, damage));
    if (human.IsPlayerOfThisMachine()) {
        human.Request(kMsgRequestFire, false);
        human.Request(kMsgRequestItemUse, false);
        if (human.mVision.mMode == HumanVision::kCamera) {
            human.Tell(kMsgToggleSpecialVision, true); // leaves the camera's screen
        }
    }
}

void Cry(SimHuman& human, CryKind kind)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsMultiplayer() && !state.GetGameInfo().HasOneTeam() && !human.IsLocalPlayerControlled()) {
        human.Tell(kMsgMultiplayerCry, std::int32_t(kind));
    }
}

void ShowHitDirection(const SimHuman& human, const BFVector3& attacker)
{
    constexpr float kSector = kBFPi / 4;
    constexpr int kSectorCount = 8;
    const BFVector3& facing = human.mState.mLife.mFacing;
    const float angle = WrapAngle(YawOf(attacker - human.GetPosition()) - YawOf(facing));
    if (ShellRoot* const root = ShellRoot::Get()) {
        root->ShowHit(GetPlayerOfSlot(human.GetControllerSlot()), facing.XY(),
                      std::size_t(angle / kSector + 0.5f) % kSectorCount);
    }
}

void ShakeView(const SimHuman& human)
{
    using C = OzeGameConstants;
    OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    SimCamera* const camera =
        simulation ? simulation->GetCamera(GetPlayerOfSlot(human.GetControllerSlot())) : nullptr;
    if (camera && !camera->IsShaking()) {
        camera->StartShake(C::kShakeAmplitude, C::kShakeLength, C::kShakePeriod);
    }
}

void ShowDeathFrom(const SimHuman& human, float delay, const BFVector3& from)
{
    const std::uint8_t slot = human.GetControllerSlot();
    PostMessageToTeamMask0(kPlayersTeam, kMsgRequestCameraView, slot, std::int32_t(SimCamera::kDeathView),
                           delay, from, slot);
}

// Lets a dead player look down on the body.
void ShowDeath(const SimHuman& human, const DamageInfo& wound)
{
    BFRandom& random = BFRandom::GetShared();
    const BFVector3 place = human.GetPosition();
    BFVector3 from = wound.mOrigin;
    float delay = 0;
    if (human.mSeat.IsTaken()) {
        constexpr float kBehind = 0.25f, kAbove = 2;
        delay = random.GetFloatInRange(0.5f, 1);
        from = place - human.mState.mLife.mFacing * kBehind + OzeGameConstants::kUp * kAbove;
    } else {
        delay = random.GetFloatInRange(1, 2);
        from.z = std::max(from.z, place.z) + random.GetFloatInRange(2, 3);
    }
    ShowDeathFrom(human, delay, from);
}

void ShowWound(const SimHuman& human, const DamageInfo& wound) // adds blood or sets the person on fire
{
    constexpr std::uint16_t kBloodless = kStunDamage | kBlindDamage | kBurnDamage | kGasDamage;
    if (wound.mKind & kBurnDamage) {
        OzeEffectsMgr::Get()->SetOnFire(human);
    }
    const std::size_t bone = wound.mPart & kBoneMask;
    if (!human.GetRoom()) {
        return;
    }
    if (wound.mKind & kBulletDamage) {
        OzeEffectsMgr::Get()->SpawnBloodHit(human, bone, wound.mPoint, -wound.mNormal);
    } else if ((wound.mKind & kBlastDamage) && !(wound.mKind & kBloodless)) {
        OzeEffectsMgr::Get()->AddShrapnelBlood(human, bone, wound.mPoint, -wound.mDirection);
    }
}

void RingInGas(SimHuman& human)
{
    constexpr float kReach = 10;
    constexpr std::int32_t kLoop = 0x5F0000;
    constexpr float kDelay = 2;
    SndEmitterRef& ringing = human.mHarm.mRinging;
    if (human.mHarm.mGasTime == 0 ||
        BFVector3::Distance(human.GetPosition(), human.mHarm.mGasSource) >= kReach) {
        ringing.Release();
    } else if (!ringing && human.IsPlayerOfThisMachine()) {
        PlayOwnSound(human, OwnSound::GasBegins);
        ringing = HoldHumanSound(human, kLoop, 0, kDelay);
    }
}

void TakeDamage(SimHuman& human, const BFGameMessage& message)
{
    if (human.IsInWorld()) {
        human.HandleDamageEvent(message);
    }
}

// Applies wounds from the previous mission, or the health of a player's class.
void TakeDamageModel(SimHuman& human, const BFGameMessage& message)
{
    constexpr std::size_t kWounds = 15;
    DamageModel& model = human.mState.mControls.mDamage;
    if (!model.ReadFromMessage(message)) {
        return;
    }
    if (std::int16_t wounds = 0; human.IsNotPlayerControlled() && message.Get(kWounds, wounds)) {
        human.mChances.mChances[GameSetCounters::kWounds] = wounds;
    }
    if (!model.mIsDead || human.IsDead()) {
        return;
    }
    human.mState.mLife.mTimeOfDeath = BFClockMgr::Get()->GetTime();
    if (OzeStateMgr::Get()->IsMultiplayer() && human.GetControllerSlot() != BFGameObject::kNoSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgPlayerHumanOut, human.GetObjectID());
        if (human.IsLocalPlayerControlled()) {
            constexpr float kAtOnce = -1;
            ShowDeathFrom(human, kAtOnce, human.GetViewPoint());
            human.Tell(kMsgPlayerHumanLost, -1);
        }
    }
}

void TakeHostageState(SimHuman& human, const BFGameMessage& message)
{
    message.Get(1, human.mRole.mActorState);
}

void BreatheGas(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t id = -1, source = -1;
    BFVector3 cloud;
    std::uint8_t level = 0;
    float inner = 0, outer = 0, reach = 0, duration = 0;
    if (!message.Read(id, source, cloud, level, inner, outer, reach, duration) ||
        human.IgnoresDamageFrom(-1)) {
        return;
    }
    human.mHarm.mGas = level;
    human.mHarm.mGasSource = cloud;
    human.mHarm.mGasInnerRadius = inner;
    human.mHarm.mGasOuterRadius = outer;
    human.mHarm.mGasTime = duration;
    DamageInfo damage;
    damage.mOrigin = cloud;
    damage.mPoint = human.GetPosition();
    if (level == HumanHarm::kDazingGas && human.IsNotPlayerControlled()) {
        damage.mDirection = (human.GetPosition() - cloud).GetNormalized();
        damage.mNormal = OzeGameConstants::kUp;
        damage.mKind = kBlastDamage | kStunDamage | kBlindDamage;
    } else if (level == HumanHarm::kDeadlyGas) {
        damage.mSource = source;
        damage.mDirection = damage.mNormal = OzeGameConstants::kForward;
        damage.mKind = kFatalDamage | kBlastDamage | kGasDamage;
    } else {
        return;
    }
    human.ApplyDamage(damage);
}

constexpr HumanMessageRow kRows[] = {
    {kMsgDamage, TakeDamage}, // after SimHumanState has counted it
    {kMsgSetDamageModel, TakeDamageModel},
    {kMsgSetHostageState, TakeHostageState},
    {kMsgGasExposure, BreatheGas},
};

} // namespace

std::span<const HumanMessageRow> GetHumanHarmMessages()
{
    return kRows;
}

bool SimHuman::IgnoresDamageFrom(std::int32_t attacker) const
{
    constexpr float kSpawnProtection = 3;
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (IsProtected(*this, attacker) || !HasFlag(kDamageable) ||
        rules.TestSwitch(OzeRulesMgr::kNobodyIsHurt) ||
        (!IsNotPlayerControlled() && rules.TestSwitch(OzeRulesMgr::kInvinciblePlayers))) {
        return true;
    }
    if (rules.TestSwitch(OzeRulesMgr::kInvincibleAI)) {
        const HumanAI* const agent = GetAgent();
        const OzeSimController* const player =
            BFGameObjectMgr::Find<OzeSimController>(state.GetLocalPlayerObjectID());
        if ((agent && !agent->IsInAITeam()) || (rules.TestSwitch(OzeRulesMgr::kRestrictedPlayer) && player &&
                                                player->mTeam == mTeam && mInventory.GetSelectedItem())) {
            return true;
        }
    }
    const float age = BFClockMgr::Get()->GetTime() - float(mRole.mSpawnTime) / 1000;
    return state.IsMultiplayer() && age < kSpawnProtection;
}

std::uint32_t SimHuman::DescribeHit(const PhysHit& hit) const
{
    if (hit.object && hit.object->HasProperty(kPartProperty)) { // a limb of a ragdoll
        return std::uint32_t(reinterpret_cast<std::uintptr_t>(hit.object->GetProperty(kPartProperty)));
    }
    return mMixer && mMixer->GetRagdoll().GetShape() ? mMixer->GetRagdoll().GetBoneOfHit(hit.child)
                                                     : std::uint32_t(HumanTarget::GetBoneOfHit(hit));
}

void SimHuman::ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale)
{
    constexpr std::size_t kDirection = 4, kLife = 9;
    constexpr float kPush = 0.5f, kLimb = 1; // metres: longer than any limb
    std::int32_t shooterID = -1, life = 0;
    BFVector3 direction;
    if (!shotHit.Get(0, shooterID) || !shotHit.Get(kDirection, direction) || !shotHit.Get(kLife, life) ||
        life != GetLife() || IgnoresDamageFrom(shooterID)) {
        return;
    }
    const auto* const shooter = BFGameObjectMgr::Find<SimHuman>(shooterID);
    const bool isByAI = shooter && shooter->IsNotPlayerControlled();
    if (isByAI && shooter->mTeam == mTeam && BFGameStateMgr::Get()->IsGameMode1() && IsOfPlayersTeam()) {
        return; // no friendly fire by squad mates
    }
    DamageInfo damage;
    const Firearm* const gun = ReadHit(shotHit, rangeOffset, damageScale, damage);
    const std::uint32_t bone = damage.mPart & kBoneMask;
    PartToWorld(bone, damage.mPoint, damage.mNormal);
    if (!gun || BFVector3::Distance(damage.mPoint, GetBonePoint(HumanBone(bone))) > kLimb) {
        return; // a false report: a point right in front of the gun would be in its kill range
    }
    if (gun->GetGun().mWeaponClass == WeaponClass::Shotgun) {
        damage.mKind |= kPelletDamage;
    }
    if ((isByAI && OzeGameConstants::Get().mAreAIHitsFatal) || mRole.mActor->mSide == ActorSide::Hostage ||
        (shooter && !isByAI && shooter->mRole.mPlayerClass == clsSniper && shooter->mView.mIsScoped)) {
        damage.mKind |= kFatalDamage;
    }
    damage.mNormal = -direction.GetNormalized(); // not the surface's: victims fall away from the shooter
    const bool wasDead = IsDead(), wasReeling = IsDoing(HumanMotionSlot::kDamage);
    ApplyDamage(damage);
    if (wasReeling ? IsDead() : !wasDead) {
        SendHitReport({damage.mSource, damage.mForce * kPush, damage.mPoint, direction, damage.mPart});
    }
}

void SimHuman::ApplyDamage(const DamageInfo& damage)
{
    DamageInfo told = damage;
    WorldToPart(told.mPart & kBoneMask, told.mPoint, told.mNormal);
    OzeSimController::ApplyDamage(told);
}

void SimHuman::HandleDamageEvent(const BFGameMessage& damage)
{
    DamageEvent event;
    if (event.ReadFromMessage(damage)) {
        PartToWorld(event.mInfo.mPart & kBoneMask, event.mInfo.mPoint, event.mInfo.mNormal);
        OnDamage(event.mInfo);
    }
}

void SimHuman::SendHitReport(const ImpulseInfo& push)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgHitReport, GetObjectID(), push.mSource, push.mForce, push.mPoint,
                           push.mDirection, push.mPart);
}

void SimHuman::OnDamage(const DamageInfo& damage)
{
    if (IsDead()) {
        return;
    }
    DamageInfo wound = damage;
    const std::uint32_t bone = wound.mPart & kBoneMask;
    if (!(wound.mKind & kStunDamage)) {
        WorsenAim(*this, DamageModel::BoneToDamageLocation(bone));
    }
    OzeSimController* const attacker = BFGameObjectMgr::Find<OzeSimController>(wound.mSource);
    const bool isFriendly = IsFriendlyFire(*this, attacker);
    if (auto* const shooter = dynamic_cast<SimHuman*>(attacker)) {
        CountHit(*shooter, *this, wound, isFriendly);
    }
    if (attacker && !isFriendly && IsPlayerOfThisMachine()) {
        ShowHitDirection(*this, attacker->GetPosition());
    }
    const bool isFatal = IsDamageFlagSet() || (wound.mKind & kFatalDamage);
    if (isFatal) {
        wound.mKind |= kFatalDamage;
        LetDoorGo();
        StopUse();
        if (IsLocalPlayerControlled()) {
            PostToLocalSlot(kMsgCloseOrderMenu, false, std::int32_t(GetPlayerOfSlot(GetControllerSlot())));
        }
    }
    Cry(*this, isFatal ? CryKind::Killed : CryKind::Hit);
    ShowWound(*this, wound);
    if (isFatal) {
        Die(wound, isFriendly, IsQuiet(wound, attacker));
    } else if (HumanAI* const agent = GetAgent()) {
        agent->OnHit(isFriendly, IsQuiet(wound, attacker));
    }
    mState.mLife.mHitKind = wound.mKind;
    mState.mLife.mHitBone = std::int32_t(bone);
    mState.mLife.mHitNormal = wound.mNormal;
    if ((wound.mKind & kBlastDamage) && (wound.mKind & kStunDamage)) {
        Stun(*this, wound);
    }
    if ((wound.mKind & kBlindDamage) && mView.mIsFollowedByCamera) {
        if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
            const std::uint8_t player = IsPlayerOfThisMachine() ? GetPlayerOfSlot(GetControllerSlot()) : 0;
            effects->RequestFlash(player, wound.mOrigin, GetStunTime(*this, wound));
        }
        if (mVision.mMode == HumanVision::kNight) {
            Tell(kMsgToggleNightVision, true); // switches it off after the flash
        }
    }
    if (wound.mKind & kBulletDamage) {
        PlayOwnSound(*this, OwnSound::BulletHit); // not repeated if the bullet's impact has just played it
    }
    if (isFatal && IsPlayerOfThisMachine()) {
        ShowDeath(*this, wound);
    } else if (IsPlayerOfThisMachine()) {
        PlayOwnSound(*this, mRole.mIsMale ? OwnSound::ManHit : OwnSound::WomanHit);
        ShakeView(*this);
    }
}

void SimHuman::UpdateHarm(float dt)
{
    mHarm.mGasTime = std::max(mHarm.mGasTime - dt, 0.0f);
    mHarm.mDaze = 0;
    if (mHarm.mGasTime == 0) {
        mHarm.mGas = HumanHarm::kNoGas;
    } else if (mHarm.mGas == HumanHarm::kDazingGas) {
        const float distance = BFVector3::Distance(GetPosition(), mHarm.mGasSource);
        const float thickness = std::max(mHarm.mGasOuterRadius - mHarm.mGasInnerRadius, kBFTolerance);
        const float part = 1 - (distance - mHarm.mGasInnerRadius) / thickness;
        mHarm.mDaze = std::clamp(part * std::min(mHarm.mGasTime, 1.0f), 0.0f, 1.0f);
    }
    RingInGas(*this);
    if (!mState.mControls.mIsStunned) {
        return;
    }
    const float stun = GetStunFactor();
    if (stun == 0) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEndStunRequest, GetObjectID());
    }
    if (IsLocallyOwned() && !IsFacingLocked() && !mState.mControls.IsClimbing()) {
        constexpr float kMostSway = 0.4f, kYawRate = 2.6f, kPitchRate = 3.6f;
        const float now = BFClockMgr::Get()->GetTime();
        SetAimYaw(mView.mYaw + std::cos(kYawRate * now) * kMostSway * stun);
        SetAimPitch(mView.mPitch + std::sin(kPitchRate * now) * kMostSway * stun);
    }
}

float SimHuman::GetStunFactor() const
{
    const HumanLife& life = mState.mLife;
    const float age = BFClockMgr::Get()->GetTime() - life.mStunStart;
    return mState.mControls.mIsStunned && age < life.mStunLength ? 1 - age / life.mStunLength : 0;
}

void SimHuman::SetHostageState(std::uint32_t state)
{
    mRole.mActorState = state;
    SendMessageToTeamMask3(kPlayersTeam, kMsgSetHostageState, GetObjectID(), state);
}
