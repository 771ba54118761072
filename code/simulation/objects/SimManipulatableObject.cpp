#include "code/simulation/objects/SimManipulatableObject.h"

#include "code/data/MissionFile.h"
#include "code/data/WorldEntries.h"
#include "code/effects/FireEffects.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/sound/GameSounds.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr std::array<std::uint16_t, 1> kHeard = {kMsgManipulateObject};

// Seconds needed to use an object, by kind.
constexpr std::array<float, 11> kUseTimes = {0, 3.7f, 3.7f, 3.7f, 5, 6, 0, 1.6f, 4, 0, 0};

const SetupFileMissionObjectEntry* FindMissionEntry(std::uint32_t index) // null if there is none
{
    const auto entries = OzeDataMgr::Get()->GetActiveMission().mLists.Objects<SetupFileMissionObjectEntry>();
    for (const SetupFileMissionObjectEntry& entry : entries) {
        if (index-- == 0) {
            return &entry;
        }
    }
    return nullptr;
}

ExplosionData GetExplosion(const SetupFileMissionObjectEntry& entry)
{
    ExplosionData explosion;
    explosion.mVisualType = entry.mVisualType;
    explosion.mKillRange = entry.mKillRange;
    explosion.mMaxRange = entry.mMaxRange;
    explosion.mBlastForce = entry.mBlastForce;
    explosion.mBaseDamageMin = std::uint8_t(entry.mBaseDamageMin);
    explosion.mBaseDamageMax = std::uint8_t(entry.mBaseDamageMax);
    return explosion;
}

} // namespace

bool SimManipulatableObject::IsMissionPlayed()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsGameMode1() || state.GetGameInfo().mGameType == OzeGameInfo::kCoOpMission;
}

void SimManipulatableObject::InitializeFromMessage(const BFGameMessage& setup)
{
    BFVector3 position, target;
    BFQuaternion orientation;
    float useTime = 0;
    if (!setup.Read(mName, mKind, mModelName, position, orientation, useTime, mMissionIndex, mFireDelay,
                    target)) {
        return;
    }
    const bool isKnown = mKind >= 0 && std::size_t(mKind) < kUseTimes.size();
    mUseTime = std::max(useTime, isKnown ? kUseTimes[std::size_t(mKind)] : 0.0f);
    Build(position, orientation, "SimManipulatableObject::InitializeFromMessage");
}

void SimManipulatableObject::Reset()
{
    SimDynamic::Reset();
    mIsUsed = false;
    mUsedTime = -1;
    mFireTimeLeft = 0;
}

bool SimManipulatableObject::IsUsable() const
{
    return !mIsUsed && mKind != kScenery && mKind != kBurning && mKind != kVirus;
}

float SimManipulatableObject::GetMotionLevel() const
{
    return mKind == kWhole ? OzeGameConstants::kRestingMotion
           : IsHelpIcon()  ? 0
                           : SimDynamic::GetMotionLevel();
}

BFVector3 SimManipulatableObject::GetUsePoint() const
{
    constexpr float kAbove = 0.2f;
    return GetPlace().TransformPoint({0, 0, mBox.max.z + kAbove});
}

void SimManipulatableObject::CollectSceneNodes(std::vector<BFGroupNode*>& nodes) const
{
    if (mKind == kWhole) {
        OzeSimController::CollectSceneNodes(nodes);
    } else {
        SimDynamic::CollectSceneNodes(nodes);
    }
}

void SimManipulatableObject::MarkUsed()
{
    mIsUsed = true;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsMultiplayer() && state.GetGameInfo().mGameType == OzeGameInfo::kRivalry) {
        mUsedTime = BFClockMgr::Get()->GetTime();
    }
}

void SimManipulatableObject::Complete()
{
    mIsUsed = true;
    if (mKind == kPickedUp) {
        if (!HasFlag(kHasAdvanced)) {
            PostMessageToTeamMask0(kPlayersTeam, kMsgDeleteGameObject, GetObjectID());
        }
    } else if (mState + 1 < mStates.size()) {
        SetDamageState(true);
    } else if (mAnimationLength > 0) {
        SetBackwards(false);
        SetAnimating(true);
    }
}

void SimManipulatableObject::Manipulate(std::int32_t, std::uint8_t phase)
{
    if (mIsUsed) {
        return;
    }
    if (phase == kUseCompleted && IsMissionPlayed()) {
        Complete();
    } else if (mKind == kPickedUp && phase == kUseStarted && mState + 1 < mStates.size()) {
        SetDamageState(true);
    } else if (mKind == kPickedUp && phase == kUseBrokenOff && mState > 0) {
        SetDamageState(false);
    }
}

void SimManipulatableObject::OnTouched(const DamageInfo& damage)
{
    if (HasFlag(kDestroyed)) {
        return;
    }
    if (mKind == kBurning) {
        if (mFireTimeLeft <= 0) {
            mPendingDamage = damage;
            mFireTimeLeft = mFireDelay;
            Burn();
        }
        return;
    }
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const bool isOfHunt = state.GetGameInfo().mGameType == OzeGameInfo::kTerroristHunt;
    if (mKind == kVirus && GetRoom() && (IsMissionPlayed() || isOfHunt)) {
        SimGasClouds::ReleaseGas(GetPosition(), *GetRoom(), OzeDataMgr::Get()->GetActiveMission().mVirusBomb,
                                 -1);
    }
    SimDynamic::OnTouched(damage);
}

void SimManipulatableObject::Burn() const
{
    FireEffects::BurnThing(*mNode, GetRoom() ? GetRoom()->mRoom : nullptr, mFireTimeLeft);
}

void SimManipulatableObject::Explode(bool destroys, const DamageInfo& hit)
{
    const BFVector3 centre = GetBoundsCentre();
    BFSimRoom* const room = GetRoom(); // fetched first, as breaking it may remove it from its room
    if (destroys) {
        SimDynamic::OnTouched(mPendingDamage);
    } else {
        mPendingDamage = hit;
    }
    const SetupFileMissionObjectEntry* const entry = FindMissionEntry(mMissionIndex);
    if (!entry || !room) {
        return;
    }
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    SimBlasts::SendExplosionEvent(centre, GetOrientation().Rotate(OzeGameConstants::kForward),
                                  std::uint8_t(entry->mVisualType), room->GetID());
    const BFRef<OzeSimController> attacker = simulation.GetSimObjectFromID(mPendingDamage.mSource);
    simulation.ExplodeFrom(centre, *room, GetOrientation(),
                           {.type = GetExplosion(*entry), .source = this, .cause = attacker.Get()});
    PlayLargeExplosionSound(centre);
}

void SimManipulatableObject::Update()
{
    constexpr float kRemoveDelay = 3;
    SimDynamic::Update();
    if (mUsedTime > 0 && BFClockMgr::Get()->GetTime() >= mUsedTime + kRemoveDelay) {
        mUsedTime = -1;
        SendMessageToTeamMask1(kPlayersTeam, kMsgRemoveCreatedObject, GetObjectID());
    }
    if (mFireTimeLeft > 0) {
        mFireTimeLeft -= BFClockMgr::Get()->GetFrameTime();
        if (mFireTimeLeft <= 0) {
            mFireTimeLeft = 0;
            Explode(true, {});
        }
    }
}

void SimManipulatableObject::RegisterMessageHandlers()
{
    SimDynamic::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimManipulatableObject::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    SimDynamic::UnregisterMessageHandlers();
}

void SimManipulatableObject::HandleMessage(const BFGameMessage& message)
{
    std::int32_t id = -1, user = -1;
    std::uint8_t phase = 0;
    if (message.GetID() != kMsgManipulateObject) {
        SimDynamic::HandleMessage(message);
    } else if (message.Read(id, user, phase)) {
        Manipulate(user, phase);
    }
}

void SimManipulatableObject::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mKind);
    mModelName.WriteBin(out);
    WriteBytes(out, std::uint8_t(mIsUsed));
    WriteBytes(out, mUsedTime);
    WritePlace(out);
    WriteBytes(out, mUseTime);
    if (Explodes()) {
        WriteBytes(out, mMissionIndex);
        WriteBytes(out, mFireTimeLeft);
        WriteBytes(out, mFireDelay);
        const DamageInfo& d = mPendingDamage;
        WriteBytes(out, d.mSource);
        WriteBytes(out, d.mAmount);
        WriteBytes(out, d.mOrigin);
        WriteBytes(out, d.mDirection);
        WriteBytes(out, d.mForce);
        WriteBytes(out, d.mKind);
        WriteBytes(out, d.mPoint);
        WriteBytes(out, d.mNormal);
        WriteBytes(out, d.mPart);
    }
    SimDynamic::WriteBin(out);
}

void SimManipulatableObject::ReadBin(std::istream& in)
{
    ReadBytes(in, mKind);
    mModelName.ReadBin(in);
    mIsUsed = ReadBytes<std::uint8_t>(in);
    ReadFinite(in, mUsedTime);
    ReadPlace(in);
    ReadFinite(in, mUseTime);
    if (Explodes()) {
        ReadBytes(in, mMissionIndex);
        ReadFinite(in, mFireTimeLeft);
        ReadFinite(in, mFireDelay);
        DamageInfo& d = mPendingDamage;
        ReadBytes(in, d.mSource);
        ReadBytes(in, d.mAmount);
        ReadFinite(in, d.mOrigin);
        ReadFinite(in, d.mDirection);
        ReadFinite(in, d.mForce);
        ReadBytes(in, d.mKind);
        ReadFinite(in, d.mPoint);
        ReadFinite(in, d.mNormal);
        ReadBytes(in, d.mPart);
    }
    SimDynamic::ReadBin(in);
    if (in && IsBurning()) {
        Burn();
    }
}
