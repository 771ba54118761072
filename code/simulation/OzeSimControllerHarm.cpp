#include "code/data/ItemData.h"
#include "code/simulation/DamageEvent.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/SimBlasts.h"
#include "code/simulation/SimShots.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

BFRef<BFGameMessage> OzeSimController::MakeHitReport(std::int32_t shooter, std::uint8_t weapon,
                                                     const BFVector3& origin, const BFVector3& direction,
                                                     const BFRayCastResult& hit, bool notify)
{
    BFVector3 point = hit.mPoint, normal = hit.mNormal;
    WorldToPart(hit.mPart, point, normal);
    return BFGameMessage::Create(kMsgShotHit, shooter, notify, weapon, origin, direction, GetObjectID(),
                                 hit.mPart, point, normal, GetLife());
}

void OzeSimController::SendHitReport(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                     const BFVector3& direction, const BFRayCastResult& hit, bool notify)
{
    PostMessageToTeamMask2(kPlayersTeam, *MakeHitReport(shooter, weapon, origin, direction, hit, notify));
}

void OzeSimController::ProcessHitLocally(std::int32_t shooter, std::uint8_t weapon, const BFVector3& origin,
                                         const BFVector3& direction, const BFRayCastResult& hit,
                                         float rangeOffset, float damageScale)
{
    ProcessHitMessage(*MakeHitReport(shooter, weapon, origin, direction, hit, false), rangeOffset,
                      damageScale);
}

const Firearm* OzeSimController::ReadHit(const BFGameMessage& shotHit, float rangeOffset, float damageScale,
                                         DamageInfo& damage) const
{
    bool notify = false;
    std::uint8_t weapon = 0;
    BFVector3 shotDirection;
    std::int32_t target = -1;
    if (!shotHit.Read(damage.mSource, notify, weapon, damage.mOrigin, shotDirection, target, damage.mPart,
                      damage.mPoint, damage.mNormal)) {
        return nullptr;
    }
    BFVector3 point = damage.mPoint, normal = damage.mNormal;
    PartToWorld(damage.mPart, point, normal);
    const float distance = BFVector3::Distance(damage.mOrigin, point);
    auto* const shooter = BFGameObjectMgr::Find<OzeSimController>(damage.mSource);
    const Firearm* const gun = SimShots::FindGun(shooter, weapon);
    if (!gun) {
        return nullptr; // the shooter is gone, or no longer has the gun
    }
    // Something on this machine may block a hit that another machine reports.
    BFRayCastResult blocked;
    if (rangeOffset <= 0 && !shooter->IsLocallyOwned() && BFSimScene::Get() &&
        BFSimScene::Get()->CastRay({damage.mOrigin, (point - damage.mOrigin).GetNormalized()}, blocked,
                                   distance, shooter, kShotRay) &&
        blocked.mOwner != this) {
        return nullptr;
    }
    const float range = distance + rangeOffset; // plus the way to an object that the bullet went through
    const bool isFatal = range < gun->GetConfiguration().mWeapon.mKillRange;
    damage.mKind = isFatal ? kBulletDamage | kFatalDamage : kBulletDamage;
    damage.mAmount = std::int8_t(std::clamp(float(gun->GetDamage(range)) * damageScale, 0.0f, 127.0f));
    damage.mForce = gun->GetBlast(range);
    return gun;
}

void OzeSimController::ProcessHitMessage(const BFGameMessage& shotHit, float rangeOffset, float damageScale)
{
    if (DamageInfo damage; ReadHit(shotHit, rangeOffset, damageScale, damage)) {
        ApplyDamage(damage);
    }
}

void OzeSimController::ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                                        const BFVector3& centre, BFSimRoom*, std::span<const BFPlane> bounds,
                                        const ExplosionData& explosion, bool isCore)
{
    const BFVector3 target = GetTargetPoint();
    const float distance = BFVector3::Distance(centre, target);
    const auto isOutside = [&](const BFPlane& plane) { return plane.GetDistance(target) < 0; };
    if (distance > explosion.mMaxRange || std::ranges::any_of(bounds, isOutside)) {
        return;
    }
    DamageInfo damage;
    damage.mDirection = (target - centre).GetNormalized();
    BFRayCastResult hit;
    if (BFSimScene::Get() &&
        BFSimScene::Get()->CastRay({centre, damage.mDirection}, hit, distance, ignored,
                                   SimBlasts::kBlastRay) &&
        hit.mOwner != this) {
        return;
    }
    damage.mSource = attacker ? attacker->GetObjectID() : -1;
    damage.mOrigin = centre;
    damage.mForce = explosion.GetForce(distance);
    damage.mKind = kBlastDamage;
    damage.mPoint = hit.mPoint;
    damage.mNormal = hit.mNormal;
    damage.mPart = hit.mPart;
    if (isCore || distance <= explosion.mKillRange) {
        damage.mKind = kBlastDamage | kFatalDamage | kBlastCoreDamage;
    } else {
        damage.mAmount = std::int8_t(std::min(explosion.GetDamage(distance), 127));
        if (damage.mAmount < 1) {
            return;
        }
    }
    ApplyDamage(damage);
}

void OzeSimController::ApplyDamage(const DamageInfo& damage)
{
    const DamageEvent event = {GetObjectID(), damage};
    SendMessageToTeamMask1(kPlayersTeam, *event.CreateMessage());
}

void OzeSimController::HandleDamageEvent(const BFGameMessage& damage)
{
    DamageEvent event;
    if (BFGameStateMgr::Get()->IsGameType7() && event.ReadFromMessage(damage)) {
        OnDamage(event.mInfo);
    }
}

void OzeSimController::HandleImpulseMessage(const BFGameMessage& impulse)
{
    std::int32_t target = -1;
    ImpulseInfo info;
    if (impulse.Read(target, info.mSource, info.mForce, info.mPoint, info.mDirection, info.mPart)) {
        ApplyImpulse(info);
    }
}
