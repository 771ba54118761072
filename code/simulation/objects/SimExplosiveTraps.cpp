// Triggers of charges and mines: timers, people nearby and laser beams.
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/FrameTurn.h"
#include "code/simulation/objects/SimExplosive.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

enum Sound : std::int32_t {
    kMineJumps = 0x70012,
    kBeamIsCrossed = 0x70016,
    kTripmineArms = 0x70019,
    kMineArms = 0x7001F
};
constexpr float kOffWall = 0.02f; // from the wall to the start of the beam

FrameTurn sMineTest;

// Detects people in the beam, even dead ones. Objects don't trigger it.
struct BeamCollector : PhysHitCollector {
    bool AcceptObject(const PhysCollidable& object) override
    {
        mIsCrossed = mIsCrossed || dynamic_cast<SimHuman*>(BFSimEntity::GetOwner(object));
        return false;
    }
    void AddHit(const PhysHit&) override {}

    bool mIsCrossed = false;
};

} // namespace

bool SimExplosive::HasArmed() const
{
    return BFClockMgr::Get()->GetTime() - mPlacementTime >= mFile->mArmingTime;
}

void SimExplosive::CheckFuse()
{
    if (!IsAuthority(kPlayersTeam) || mDetonationTime <= 0 ||
        mDetonationTime > BFClockMgr::Get()->GetTime()) {
        return;
    }
    mDetonationTime = -1;
    PostMessageToTeamMask2(kPlayersTeam, kMsgTriggerPlacedObject, GetObjectID(), mPlacer);
}

void SimExplosive::UpdateTrap()
{
    if (!mFile || !mFile->IsMine() || mDetonationTime >= 0 || !HasArmed()) {
        return;
    }
    StopArmingSound();
    if (!IsAuthority(kPlayersTeam)) {
        return;
    }
    if (GetItemClass() == ItemClass::ProximityMine) {
        UpdateMine();
    } else {
        UpdateBeam();
    }
}

void SimExplosive::UpdateMine()
{
    constexpr float kPause = 0.15f;
    const float now = BFClockMgr::Get()->GetTime();
    if (now - mLastTriggerCheck < kPause || !sMineTest.Take(mLastTriggerCheck)) {
        return;
    }
    mLastTriggerCheck = now;
    if (IsVictimInRange(mFile->mTriggerRadius)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgTriggerExplosive, GetObjectID());
    }
}

bool SimExplosive::IsVictimInRange(float radius) const
{
    const bool isFreeForAll = SimPeople::IsFreeForAll();
    const BFVector3 place = GetPosition();
    const auto isVictim = [&](const SimHuman& human) {
        if (human.IsDead() || human.HasFlag(kOutOfWorld) || human.GetObjectID() == mPlacer ||
            (human.mTeam == mTeam && !isFreeForAll) ||
            BFVector3::DistanceSquared(place, human.GetPosition()) > radius * radius) {
            return false;
        }
        std::array<BFRayBatchEntry, 2> rays;
        rays[0].mEnd = human.GetBodyPoint(0);
        rays[1].mEnd = human.GetBodyPoint(1);
        BFSimScene::Get()->CastRays(place, rays, this, kCoverRay);
        return std::ranges::any_of(
            rays, [&](const BFRayBatchEntry& ray) { return !ray.mIsHit || ray.mOwner == &human; });
    };
    return std::ranges::any_of(OzeSimulationMgr::Get()->GetSimObjects(), [&](const auto& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        return human && isVictim(*human);
    });
}

void SimExplosive::UpdateBeam()
{
    constexpr float kLength = 50;
    if (!mIsBeamSet) {
        const BFVector3 direction = GetOrientation().Rotate(OzeGameConstants::kForward);
        BFRayCastResult wall;
        wall.mDistance = kLength;
        wall.mRoom = GetRoom();
        const bool isHit = BFSimScene::Get()->CastRay({GetPosition() + kOffWall * direction, direction}, wall,
                                                      kLength, this, kLookRay);
        const BFSimRoom* const room = wall.mRoom ? wall.mRoom : GetRoom();
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetLaserBeam, GetObjectID(), wall.mDistance,
                               room ? room->GetID() : std::uint16_t(0), isHit);
    }
    if (IsBeamCrossed()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgTriggerExplosive, GetObjectID());
    }
}

bool SimExplosive::IsBeamCrossed() const
{
    BeamCollector collector;
    if (mBeam) {
        mBeam->GetOverlaps(collector, true);
    }
    return collector.mIsCrossed;
}

void SimExplosive::HandleBeam(const BFGameMessage& message)
{
    std::int32_t id = -1;
    float length = 0;
    std::uint16_t room = 0;
    bool isHit = false;
    if (!message.Read(id, length, room, isHit) || GetItemClass() != ItemClass::LaserTripmine) {
        return;
    }
    mIsBeamSet = true;
    if (IsAuthority(kPlayersTeam)) {
        const BFVector3 direction = GetOrientation().Rotate(OzeGameConstants::kForward);
        CreateBeamPhantom(GetPosition() + (kOffWall + length) * direction);
    }
    if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get(); effects && mNode) {
        effects->RemoveLaserBeam(mBeamLight);
        LaserBeam* const light = effects->AddLaserBeam(*mNode);
        effects->SetLaserBeamLength(*light, kOffWall + length);
        if (isHit) {
            effects->AddLaserContactHalo(*light);
        }
        mBeamLight = light;
    }
}

void SimExplosive::CreateBeamPhantom(const BFVector3& end)
{
    constexpr float kRadius = 0.05f;
    constexpr std::uint32_t kCategories = 7;
    const BFVector3 start = GetPosition(), offset = kRadius * (end - start).GetNormalized();
    RemoveBeam();
    if (BFVector3::Distance(start, end) > 2 * kRadius) {
        const auto shape = BFRef<PhysCapsule>::Take(new PhysCapsule(start + offset, end - offset, kRadius));
        mBeam = BFRef<PhysPhantom>::Take(
            new PhysPhantom(shape.Get(), MakeFilterWord(kBeamLayer, kCategories), {}));
        BFSimScene::Get()->GetWorld()->Add(mBeam.Get());
    }
}

void SimExplosive::RemoveBeam()
{
    if (mBeam && mBeam->GetWorld()) {
        mBeam->GetWorld()->Remove(mBeam.Get());
    }
    mBeam = {};
    if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
        effects->RemoveLaserBeam(std::exchange(mBeamLight, nullptr));
    }
}

void SimExplosive::HandleTrigger()
{
    if (!mFile) {
        return;
    }
    StopArmingSound();
    switch (GetItemClass()) {
    case ItemClass::LockFuser: // the fuser has welded the door
        ShowFuser(true);
        OzeEffectsMgr::Get()->SpawnLockFuserEffect(*mNode, GetRoom() ? GetRoom()->mRoom : nullptr);
        UnlinkFromPlacer();
        return;
    case ItemClass::ProximityMine:
        Jump();
        mSound.Play(kMineJumps, GetPosition());
        break;
    case ItemClass::LaserTripmine:
        RemoveBeam();
        mSound.Play(kBeamIsCrossed, GetOpenPoint());
        break;
    default:
        break;
    }
    mDetonationTime = BFClockMgr::Get()->GetTime() + mFile->mDetonationDelay;
}

void SimExplosive::Jump()
{
    if (mState + 1 < mStates.size()) {
        AdvanceState();
    }
    const BFVector3 velocity = mFile->mTriggerForce * GetOrientation().Rotate(OzeGameConstants::kUp);
    ActivateStateBodies();
    VisitBodies([&velocity](PhysBody& body) {
        body.SetMotion(PhysMotion::BoxInertia);
        body.SetLinearVelocity(velocity);
        body.Activate();
    });
}

void SimExplosive::FollowJump()
{
    const PhysBody* const body = GetBody();
    SetFlag(kWasAwake, HasFlag(kAwake));
    SetFlag(kAwake, body && body->GetMotion() == PhysMotion::BoxInertia && body->IsActive());
    SyncNodesToBodies();
}

void SimExplosive::StartArmingSound()
{
    if (mFile->IsMine()) {
        mSound.Play(GetItemClass() == ItemClass::ProximityMine ? kMineArms : kTripmineArms, GetOpenPoint());
        mIsArmingHeard = true;
    }
}

void SimExplosive::StopArmingSound()
{
    if (std::exchange(mIsArmingHeard, false)) {
        mSound.Release();
    }
}
