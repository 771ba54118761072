// Relays shots to the other machines.
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerStatistics.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimSoftBody.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <cmath>

namespace {

bool gShowPlayerTracers = false;
const BFConsoleVariable kShowPlayerTracers("showPlayerTracers", &gShowPlayerTracers, "bool");

struct Shooter {
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    OzeSimController* object = nullptr; // null: may not shoot any more

    void Find()
    {
        const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
        object = simulation.IsWorldReady() ? simulation.GetSimObjectFromID(id) : nullptr;
        const auto* const human = dynamic_cast<const SimHuman*>(object);
        if (human && !human->IsLocallyOwned() && !human->CanUseItem()) {
            object = nullptr;
        }
    }

    bool MayShootFrom(const BFVector3& muzzle) const // the shooter's machine reports the muzzle
    {
        const auto* const human = dynamic_cast<const SimHuman*>(object);
        return object && (!human || human->CanReach(muzzle));
    }

    // The shot has hit nobody, which ends a streak.
    void EndStreak() const
    {
        if (auto* const human = dynamic_cast<SimHuman*>(object)) {
            human->SetStatistic(PlayerStatistics::kHitStreak, 0);
        }
    }

    // Informs all machines but the shooter's own, which already knows.
    void TellOthers(const BFVector3& direction, float distance) const
    {
        const auto notice = BFGameMessage::Create(kMsgShotNotice, id, slot, direction, distance);
        notice->SetDestinationTeamMask1Except(kPlayersTeam, object->GetOwnerSlot());
        OzeMessageMgr::Get()->Post(*notice);
    }
};

} // namespace

void SimShots::RegisterRelayHandlers()
{
    static constexpr BFHandlerRow<SimShots> kRows[] = {
        {kMsgStartFire, &SimShots::HandleStartFire},     {kMsgShotNotice, &SimShots::HandleShotNotice},
        {kMsgWeaponFired, &SimShots::HandleWeaponEvent}, {kMsgWeaponStopped, &SimShots::HandleWeaponEvent},
        {kMsgShotImpact, &SimShots::HandleImpact},       {kMsgShotMiss, &SimShots::HandleMiss},
        {kMsgShotHit, &SimShots::HandleShotHit},
    };
    RegisterHandlers(*this, kRows);
}

void SimShots::HandleStartFire(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint16_t magazine = 0;
    SimHuman* const human = message.Get(0, id) ? SimQueries::GetSimHumanFromID(id) : nullptr;
    if (!human || !OzeSimulationMgr::Get()->IsWorldReady() || human->IsDead() || !message.Get(1, magazine)) {
        return;
    }
    SendMessageToTeamMask3(kPlayersTeam, kMsgStartFire, id, magazine, human->HasUnlimitedAmmunition());
    if (Firearm* const gun = human->mInventory.GetSelectedWeapon(); gun && !gun->IsInUse()) {
        gun->StartUse(*human);
    }
}

void SimShots::HandleWeaponEvent(const BFGameMessage& message)
{
    Shooter shooter;
    if (!message.Get(0, shooter.id) || !IsAuthority(kPlayersTeam)) {
        return;
    }
    shooter.Find();
    if (!shooter.object || shooter.object->IsDead()) {
        return;
    }
    const auto relay = BFGameMessage::Create(message.GetID(), shooter.id);
    relay->SetDestinationTeamMask3(kPlayersTeam);
    relay->RemoveDestination(shooter.object->GetOwnerSlot());
    if (relay->HasRemoteDestination()) {
        OzeMessageMgr::Get()->Post(*relay);
    }
}

void SimShots::HandleShotHit(const BFGameMessage& message)
{
    Shooter shooter;
    std::int32_t id = -1;
    bool notifies = false;
    BFVector3 muzzle, direction, point, normal;
    std::uint32_t part = 0;
    if (!IsAuthority(kPlayersTeam) ||
        !message.Read(shooter.id, notifies, shooter.slot, muzzle, direction, id, part, point, normal)) {
        return;
    }
    shooter.Find();
    const BFRef<OzeSimController> struck = OzeSimulationMgr::Get()->GetSimObjectFromID(id);
    if (!struck || !shooter.MayShootFrom(muzzle)) {
        return;
    }
    struck->PartToWorld(part, point, normal);
    SimSoftBody::TugAlong({muzzle, point});
    if (struck->GetRoom()) {
        struck->ProcessHitMessage(message, 0, 1);
    }
    if (struck->GetClassID() != SimHuman::kClassID) {
        shooter.EndStreak();
    }
    if (notifies) { // the shooter's own machine already knows of the shot
        shooter.TellOthers(direction,
                           BFVector3::Distance(shooter.object->GetPosition(), struck->GetPosition()));
    }
}

void SimShots::SendDecal(const BFVector3& point, const BFVector3& normal, std::uint32_t flags)
{
    constexpr float kWorldSize = 512; // distance from the centre to the edge
    if (!normal.IsZero() && std::abs(point.x) < kWorldSize && std::abs(point.y) < kWorldSize) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgImpactDecal, point, normal,
                               flags & ~std::uint32_t(kLastTrace));
    }
}

void SimShots::HandleImpact(const BFGameMessage& message)
{
    constexpr float kShortest = 0.01f;
    Shooter shooter;
    BFVector3 muzzle, direction, point, normal;
    std::uint32_t flags = 0;
    if (!message.Read(shooter.id, shooter.slot, muzzle, direction, point, normal, flags)) {
        return;
    }
    shooter.Find();
    if (!shooter.MayShootFrom(muzzle)) {
        return;
    }
    SendDecal(point, normal, flags);
    SimSoftBody::TugAlong({muzzle, point});
    shooter.EndStreak();
    const float distance = BFVector3::Distance(muzzle, point);
    if (distance > kShortest) {
        NotifyNearMiss(*shooter.object, muzzle, direction, distance);
    }
    if (flags & kLastTrace) {
        shooter.TellOthers(direction, distance);
    }
}

void SimShots::HandleMiss(const BFGameMessage& message)
{
    constexpr float kFar = 100;
    Shooter shooter;
    BFVector3 direction;
    bool isLast = false;
    if (!message.Read(shooter.id, shooter.slot, direction, isLast)) {
        return;
    }
    shooter.Find();
    if (!shooter.object) {
        return;
    }
    const BFVector3 eyes = shooter.object->GetViewPoint();
    SimSoftBody::TugAlong({eyes, eyes + kFar * direction});
    shooter.EndStreak();
    if (isLast) {
        shooter.TellOthers(direction, kFar);
    }
}

void SimShots::HandleShotNotice(const BFGameMessage& message)
{
    Shooter shooter;
    BFVector3 direction;
    float distance = 0;
    if (message.Read(shooter.id, shooter.slot, direction, distance)) {
        shooter.Find();
        if (shooter.object) {
            shooter.object->OnPartHit(shooter.slot, direction, distance);
            auto* const human = dynamic_cast<SimHuman*>(shooter.object);
            Firearm* const gun = human ? human->mInventory.GetWeapon(shooter.slot) : nullptr;
            if (gun && !human->IsLocallyOwned()) {
                human->EndReloadOrThrow(); // this notice often arrives before kEventFire
                gun->CountShot(*human);
            }
            if (gun && !gun->IsLauncher()) { // launchers send this message, too
                ShowTracer(*human, direction, distance);
            }
        }
    }
}

// Players don't see their own tracers unless showPlayerTracers is on.
void SimShots::ShowTracer(const SimHuman& shooter, const BFVector3& direction, float length)
{
    constexpr float kStart = 0.75f, kShortest = 1.75f;
    const bool isOwn =
        SimPlayerEyes::IsPlayerFirstPerson(0) && SimPlayerEyes::GetPlayerCameraObject(0) == &shooter;
    if (length > kShortest && (gShowPlayerTracers || !isOwn)) {
        const BFVector3 muzzle = shooter.GetMuzzlePoint();
        OzeEffectsMgr::Get()->FireTracer(muzzle + kStart * direction,
                                         muzzle + (length - kShortest) * direction);
    }
}

// People take cover when a bullet passes close by.
void SimShots::NotifyNearMiss(const OzeSimController& shooter, const BFVector3& muzzle,
                              const BFVector3& direction, float length)
{
    const auto* const human = dynamic_cast<const SimHuman*>(&shooter);
    const Firearm* const gun = human ? human->mInventory.GetSelectedWeapon() : nullptr;
    const float radius = gun && gun->IsSuppressed() ? 0.5f : 4;
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        MentalImage* const memory = object.GetMentalImage();
        const BFVector3 place = object.GetPosition();
        if (memory && object.mTeam != shooter.mTeam && !object.IsDead() &&
            BFVector3::DistanceSquared(place, muzzle) < (radius + length) * (radius + length) &&
            RaySphereIntersect({muzzle, direction}, {place, radius})) {
            memory->AddNearMiss(shooter, muzzle);
        }
    });
}
