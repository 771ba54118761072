#include "code/simulation/SimShots.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/simcore/BFSimSettings.h"

#include <cmath>

namespace {

std::uint32_t GetMask(const OzeSimController& shooter)
{
    return shooter.HasFlag(OzeSimController::kMissesShot) ? kShotPastPeopleRay : kShotRay;
}

bool IsHuman(const BFRayCastResult& hit)
{
    return dynamic_cast<const SimHuman*>(hit.mOwner);
}

// Turns a direction sideways and upwards. Both values are tangents of angles.
BFVector3 Deviate(const BFVector3& direction, float side, float up)
{
    BFQuaternion turn;
    turn.SetFromTwoVectors(BFSimSettings::kForward, direction);
    return turn.Rotate(BFVector3{1, side, up}.GetNormalized());
}

// The direction of a bullet that went through something. The more power it has lost, the more it deviates.
BFVector3 DeflectDirection(const BFVector3& direction, float power, float left)
{
    constexpr float kMost = 0.2679492f; // the tangent of 15 degrees
    const float deviation = (1 - left / power) * kMost;
    BFRandom& random = BFRandom::GetShared();
    const float side = random.GetFloatInRange(-deviation, deviation);
    return Deviate(direction, side, random.GetFloatInRange(-deviation, deviation));
}

// How far back a shot can start without being inside a wall or a person behind the shooter.
float GetSpaceBehind(const OzeSimController& shooter, const BFVector3& eyes, const BFVector3& direction)
{
    constexpr float kMost = 0.5f;
    BFRayCastResult hit;
    return BFSimScene::Get()->CastRay({eyes, -direction}, hit, kMost, &shooter, kShotRay) ? 0 : kMost;
}

} // namespace

std::uint32_t SimShots::GetImpactFlags(const BFRayCastResult& hit)
{
    const BFSimRoom* const room = hit.mRoom ? hit.mRoom : BFSimScene::Get()->FindRoomBelow(hit.mPoint);
    return (room ? room->GetID() : 0) | (hit.mMaterial & 0xFF) << 8 | (hit.mHasSurface ? kHasSurface : 0);
}

const Firearm* SimShots::FindGun(OzeSimController* shooter, std::uint8_t slot)
{
    const Inventory* const inventory = shooter ? shooter->GetInventory() : nullptr;
    return inventory ? inventory->GetWeapon(slot) : nullptr;
}

void SimShots::RegisterShotHandlers()
{
    static constexpr BFHandlerRow<SimShots> kRows[] = {
        {kMsgFireRequest, &SimShots::HandleFireRequest},
        {kMsgKillObject, &SimShots::HandleKillObject},
        {kMsgHitReport, &SimShots::HandleHitReport},
    };
    RegisterHandlers(*this, kRows);
    RegisterRelayHandlers();
}

void SimShots::HandleFireRequest(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    BFVector3 muzzle, direction;
    if (!message.Read(id, slot, muzzle, direction)) {
        return;
    }
    OzeSimController* const shooter = OzeSimulationMgr::Get()->GetSimObjectFromID(id);
    const Firearm* const gun = FindGun(shooter, slot);
    if (!gun) {
        return;
    }
    if (shooter->IsNotPlayerControlled()) { // the muzzle may poke through an obstacle in front
        muzzle -= direction * GetSpaceBehind(*shooter, muzzle, direction);
    }
    const Shot shot = {*shooter, slot, muzzle, direction};
    if (gun->IsLauncher()) {
        const float range = gun->GetConfiguration().mWeapon.mRange;
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestLaunch, id, slot, muzzle, direction, 0.0f);
        PostMessageToTeamMask0(kPlayersTeam, kMsgShotNotice, id, slot, direction, range);
    } else if (gun->GetGun().mWeaponClass == WeaponClass::Shotgun) {
        FirePellets(shot, *gun);
    } else {
        FireBullet(shot, *gun);
    }
}

float SimShots::Resolve(const Shot& shot, const BFRayCastResult* hit, float range, bool isLast, bool counts)
{
    const std::int32_t id = shot.shooter.GetObjectID();
    if (!hit) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgShotMiss, id, shot.slot, shot.direction, isLast);
        return range;
    }
    if (auto* const struck = dynamic_cast<OzeSimController*>(hit->mOwner)) {
        BFRayCastResult told = *hit;
        told.mPart |= counts && IsHuman(told) ? kCountedHit : 0;
        struck->SendHitReport(id, shot.slot, shot.muzzle, shot.direction, told, isLast);
    } else {
        const std::uint32_t flags = GetImpactFlags(*hit) | (isLast ? kLastTrace : 0);
        PostMessageToTeamMask2(kPlayersTeam, kMsgShotImpact, id, shot.slot, shot.muzzle, shot.direction,
                               hit->mPoint, hit->mNormal, flags);
    }
    return hit->mDistance;
}

void SimShots::FireBullet(const Shot& shot, const Firearm& gun)
{
    const float range = gun.GetConfiguration().mWeapon.mRange;
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({shot.muzzle, shot.direction}, hit, range, &shot.shooter,
                                                  GetMask(shot.shooter));
    const float distance = Resolve(shot, isHit ? &hit : nullptr, range, true, true);
    PostMessageToTeamMask0(kPlayersTeam, kMsgShotNotice, shot.shooter.GetObjectID(), shot.slot,
                           shot.direction, distance);
}

void SimShots::FirePellets(const Shot& shot, const Firearm& gun)
{
    const ItemConstants::WeaponData& weapon = gun.GetConfiguration().mWeapon;
    const float spread = std::tan(weapon.mSpreadAngle);
    BFRandom& random = BFRandom::GetShared();
    std::vector<BFRayBatchEntry> pellets(weapon.mPelletCount);
    std::vector<BFVector3> directions;
    for (BFRayBatchEntry& pellet : pellets) {
        const float radius = (1 - random.GetFloat() * random.GetFloat()) * spread * 0.25f;
        const float angle = 2 * kBFPi * random.GetFloat();
        directions.push_back(Deviate(shot.direction, radius * std::cos(angle), radius * std::sin(angle)));
        pellet.mEnd = shot.muzzle + directions.back() * weapon.mRange;
    }
    BFSimScene::Get()->CastRays(shot.muzzle, pellets, &shot.shooter, GetMask(shot.shooter));
    bool counts = true; // only for the first person hit
    for (std::size_t i = 0; i < pellets.size(); ++i) {
        const Shot pellet = {shot.shooter, shot.slot, shot.muzzle, directions[i]};
        const BFRayCastResult* const hit = pellets[i].mIsHit ? &pellets[i] : nullptr;
        Resolve(pellet, hit, weapon.mRange, i + 1 == pellets.size(), counts);
        counts &= !hit || !IsHuman(*hit);
    }
    PostMessageToTeamMask0(kPlayersTeam, kMsgShotNotice, shot.shooter.GetObjectID(), shot.slot,
                           shot.direction, weapon.mRange);
}

void SimShots::ContinueBullet(const Shot& shot, float travelled, const OzeSimController* ignored, float power,
                              float left)
{
    const Firearm* const gun = FindGun(&shot.shooter, shot.slot);
    const float range = gun ? gun->GetConfiguration().mWeapon.mRange - travelled : 0;
    if (range <= 0) {
        return;
    }
    const BFVector3 direction = DeflectDirection(shot.direction, power, left);
    BFRayCastResult hit;
    const BFRay way = {shot.muzzle, direction};
    const bool isHit = BFSimScene::Get()->CastRay(way, hit, range, ignored, kShotRay);
    SimSoftBody::TugAlong({shot.muzzle, way.At(isHit ? hit.mDistance : range)});
    if (!isHit || hit.mOwner == &shot.shooter) {
        return;
    }
    if (const BFRef<OzeSimController> struck = dynamic_cast<OzeSimController*>(hit.mOwner)) {
        hit.mPart |= IsHuman(hit) && !dynamic_cast<const SimHuman*>(ignored) ? kCountedHit : 0;
        // A hit report would start a new shot, with full power and blocked by the object it went through.
        struck->ProcessHitLocally(shot.shooter.GetObjectID(), shot.slot, shot.muzzle, direction, hit,
                                  travelled, left);
    } else {
        SendDecal(hit.mPoint, hit.mNormal, GetImpactFlags(hit));
    }
}

void SimShots::HandleKillObject(const BFGameMessage& message)
{
    std::int32_t id = -1;
    OzeSimController* const object =
        message.Read(id) ? OzeSimulationMgr::Get()->GetSimObjectFromID(id) : nullptr;
    if (object && IsAuthority(kPlayersTeam)) {
        DamageInfo damage;
        damage.mOrigin = object->GetPosition() - BFSimSettings::kUp;
        damage.mAmount = 1;
        damage.mKind = kFatalDamage | kPassedThroughDamage;
        object->ApplyDamage(damage);
    }
}

// Pushes the object that was hit.
void SimShots::HandleHitReport(const BFGameMessage& message)
{
    std::int32_t id = -1;
    OzeSimController* const object =
        message.Get(0, id) ? OzeSimulationMgr::Get()->GetSimObjectFromID(id) : nullptr;
    if (object && !object->HasFlag(OzeSimController::kOutOfWorld)) {
        object->HandleImpulseMessage(message);
    }
}
