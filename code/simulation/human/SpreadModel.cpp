#include "code/simulation/human/SpreadModel.h"

#include "code/data/CombatModelFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Phase = AccuracyEnvelope::Phase;

bool IsActive(const AccuracyEnvelope& envelope)
{
    return envelope.mPhase == Phase::Attack || envelope.mPhase == Phase::Hold;
}

void Start(AccuracyEnvelope& envelope)
{
    if (!IsActive(envelope)) {
        envelope.Trigger();
    }
}

void Release(AccuracyEnvelope& envelope)
{
    if (IsActive(envelope)) {
        envelope.mPhase = Phase::Decay;
        envelope.mTimer = envelope.mDecay;
    }
}

// Snipers and recon soldiers handle some guns better than others.
float GetClassFactor(std::uint32_t playerClass, const GunFile& gun)
{
    if (playerClass == clsSniper) {
        return gun.mWeaponClass == WeaponClass::SniperRifle ? 1 : 0.7f;
    }
    if (playerClass == clsRecon) {
        return gun.mWeaponClass == WeaponClass::GrenadeLauncher ? 0.9f : 1.1f;
    }
    return 1;
}

} // namespace

SpreadModel::SpreadModel()
{
    if (const OzeDataMgr* const data = OzeDataMgr::Get()) {
        mWounds = data->GetCombatModel().mWounds;
    }
}

void SpreadModel::SwitchStance(bool isCrouched)
{
    if (isCrouched == mIsCrouched) {
        return;
    }
    MovementEnvelopes& old = GetMovement();
    mIsCrouched = isCrouched;
    MovementEnvelopes& now = GetMovement();
    Start(IsActive(old.mRun) ? now.mRun : IsActive(old.mWalk) ? now.mWalk : now.mStill);
    for (AttackEnvelope* const envelope : {&old.mStill, &old.mWalk, &old.mRun}) {
        Release(*envelope);
    }
}

void SpreadModel::FollowMovement(std::uint16_t keys)
{
    MovementEnvelopes& movement = GetMovement();
    const bool isMoving = (keys & kMoveKeys) != 0, isRunning = (keys & kSpeedRun) != 0;
    if (!isMoving) {
        Release(movement.mRun);
        Release(movement.mWalk);
        Start(movement.mStill);
        return;
    }
    Release(movement.mStill);
    Start(isRunning ? movement.mRun : movement.mWalk);
    if ((keys & kPeekKeys) == 0) {
        if (isRunning || (keys & kSpeedSlow) != 0) {
            Release(movement.mWalk);
        }
        if (!isRunning) {
            Release(movement.mRun);
        }
    }
}

void SpreadModel::FollowTurning(const SimHuman& human, float dt)
{
    constexpr float kFastestTurn = 10; // radians per second; faster turns count the same
    const bool isLeaning = (human.mState.mControls.mKeys & kPeekKeys) != 0;
    (isLeaning ? Start : Release)(mGun.mTurning.mLeaning);

    const BFVector3 view = human.GetViewDirection();
    const float rate = dt > 0 && !mLastView.IsZero() ? std::sqrt((view - mLastView).LengthSquared()) / dt : 0;
    mLastView = view;
    mTurns[mNextTurn] = std::min(rate / kFastestTurn, 1.0f);
    mNextTurn = (mNextTurn + 1) % mTurns.size();
    const float mean = std::accumulate(mTurns.begin(), mTurns.end(), 0.0f) / float(mTurns.size());
    ScaledDecayEnvelope& turning = mGun.mTurning.mTurning;
    turning.mScale = std::max(turning.mScale, mean);
    turning.Trigger();
    Release(turning);
}

// Recoil, reloads and weapon switches disturb the aim until they are over.
void SpreadModel::FollowHands(const SimHuman& human)
{
    using enum HumanMotionSlot;
    const auto settle = [](AccuracyEnvelope& envelope, bool isDone) {
        if (isDone && envelope.mPhase == Phase::Hold) { // not before its peak
            Release(envelope);
        }
    };
    settle(mGun.mRecoil, true);
    settle(mGun.mReload, !human.IsDoing(kReload));
    settle(mGun.mReady, !human.IsDoing({kHolster, kDraw}));
}

float SpreadModel::Sum(float dt)
{
    constexpr float kCrouchedRecoil = 0.7f;
    const float recoil = mGun.mRecoil.Update(dt) * (mIsCrouched ? kCrouchedRecoil : 1);
    mActionSum = recoil + mGun.mReload.Update(dt) + mGun.mReady.Update(dt) + mWounds.mDamage.Update(dt);
    float sum =
        mActionSum + mGun.mMinimum + mGun.mTurning.mTurning.Update(dt) + mGun.mTurning.mLeaning.Update(dt);
    for (MovementEnvelopes* const movement : {&mGun.mCrouching, &mGun.mStanding}) {
        sum += movement->mStill.Update(dt) + movement->mWalk.Update(dt) + movement->mRun.Update(dt);
    }
    for (AttackEnvelope& wound : mWounds.mLocations) {
        sum += wound.Update(dt);
    }
    return std::min(sum, mGun.mMaximum);
}

void SpreadModel::Update(SimHuman& human, float dt)
{
    const HumanControls& controls = human.mState.mControls;
    SwitchStance(controls.mStance == kCrouched);
    for (std::size_t i = 0; i < mWounds.mLocations.size(); ++i) {
        if (controls.mDamage.mCurrent[i] < controls.mDamage.mMaximum[i]) {
            Start(mWounds.mLocations[i]);
        }
    }
    FollowMovement(controls.mKeys);
    FollowTurning(human, dt);
    FollowHands(human);
    mSpread = Sum(dt) * (1 + (human.IsLocalPlayerControlled() ? human.mHarm.mDaze / 2 : 0));
    if (const Firearm* const gun = human.mInventory.GetSelectedWeapon()) {
        const ItemConstants::ZoomLevels& zoom = gun->GetConfiguration().mRender.mZoom;
        mSpread *=
            zoom.mModifiers[human.mView.mIsZoomed] * GetClassFactor(human.mRole.mPlayerClass, gun->GetGun());
    }
}

BFVector3 SpreadModel::SpreadDirection(const BFVector3& direction, float divisor) const
{
    BFRandom& random = BFRandom::GetShared();
    const float angle = random.GetFloat() * 2 * kBFPi;
    const float part = random.GetFloat(); // squared below, so that most shots stray little
    const float radius = part * part * GetSpreadFraction() / divisor;
    const BFVector3 side = direction.Cross(OzeGameConstants::kUp).GetNormalized();
    const BFVector3 up = direction.Cross(side).GetNormalized();
    return (direction + (up * std::cos(angle) + side * std::sin(angle)) * radius).GetNormalized();
}
