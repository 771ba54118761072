/*
 * Turns detonation messages and queued general explosions into damage, effects and noise. A
 * handler looks up its object, sends the effect event and calls ApplyExplosion, which finds the
 * centre, calls ExplodeFrom and then alerts people. Queued explosions wait in mPending until
 * UpdateExplosions takes them out and calls ExplodeFrom itself, so they skip that alert.
 * ExplodeFrom adds a cone for directional types, and PropagateExplosion walks from room to room,
 * collects the damageable objects, sorts them and lets each work out its own damage.
 */
#include "code/simulation/SimBlasts.h"

#include "code/data/ItemData.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

// An empty cone contains every point, which is how undirected blasts pass the same test. A point
// exactly on a plane counts as inside.
bool IsInside(std::span<const BFPlane> cone, const BFVector3& point)
{
    return std::ranges::none_of(cone,
                                [&point](const BFPlane& plane) { return plane.GetDistance(point) < 0; });
}

struct Reach { // the rooms reached by an explosion, each listed once
    const BFVector3& centre;
    float range;
    std::span<const BFPlane> cone;
    std::vector<BFSimRoom*> rooms = {};

    // Walks the rooms depth first. The room is listed before its portals are looked at, so rooms
    // connected in a circle don't recurse forever. The distance is measured straight from the
    // centre each time, not along the path, so a detour through several rooms uses up no range.
    void Enter(BFSimRoom& room)
    {
        rooms.push_back(&room);
        for (const BFSimPortal* const portal : room.mPortals) {
            BFSimRoom* const beyond = portal->GetOtherRoom(&room);
            if (!beyond || std::ranges::count(rooms, beyond) > 0) {
                continue;
            }
            // The nearest point stands for the whole opening. With a range of 2, an opening 1 away
            // is passed (1 < 4), while one exactly 2 away is not (4 < 4 fails).
            const BFVector3 nearest = portal->mPortal.NearestPoint(centre);
            if (BFVector3::DistanceSquared(nearest, centre) < range * range && IsInside(cone, nearest)) {
                Enter(*beyond);
            }
        }
    }
};

// Returns the text in the next pair of parentheses, if there is one, and moves place behind it.
std::optional<std::string_view> FindInParentheses(std::string_view text, std::size_t& place)
{
    // For "blast(1)(0.5)" and place 0, begin is 5 and end is 7, so the result is "1" and place
    // becomes 8. The next call returns "0.5" and moves place to 13. If no pair is found, place
    // stays as it was. The result points into text and must not outlive it.
    const std::size_t begin = text.find('(', place);
    const std::size_t end = begin == text.npos ? text.npos : text.find(')', begin);
    if (end == text.npos) {
        return {};
    }
    place = end + 1;
    return text.substr(begin + 1, end - begin - 1);
}

// The object that the explosive is attached to breaks first, and so do panes, which shield nobody. Then
// people are hit, while everything else still stands.
int GetOrder(const OzeSimController& object, const OzeSimController* core)
{
    // With a null core the first test fails for every object, so just glass gets 0.
    return &object == core || object.GetClassID() == SimGlass::kClassID ? 0
           : object.GetClassID() == SimHuman::kClassID                  ? 1
                                                                        : 2;
}

// The centre of a blast is slightly above a grenade on the ground, as it may lie in a puddle. Grenades that
// explode on impact are not raised, as they may have hit a ceiling.
BFVector3 GetCentre(const OzeSimController& exploding)
{
    constexpr float kAboveFoot = 0.05f;
    if (const auto* const charge = dynamic_cast<const SimExplosive*>(&exploding)) {
        // HandleTriggerPlacedObject sends the effect from the same point, so damage and effect
        // start together.
        return charge->GetOpenPoint();
    }
    const auto* const grenade = dynamic_cast<const SimProjectile*>(&exploding);
    // A projectile must have its file by now. HandleDetonateProjectile checks this before it calls
    // ApplyExplosion.
    const bool lies = grenade && !grenade->GetFile()->mDetonateOnImpact;
    return exploding.GetPosition() + OzeGameConstants::kUp * (lies ? kAboveFoot : 0);
}

void AlertHumansToExplosion(const OzeSimController& instigator, const BFVector3& point)
{
    constexpr float kLoudness = 100; // heard up to this distance
    OzeSimulationMgr::Get()->VisitRing([&](OzeSimController& object) {
        auto* const human = dynamic_cast<SimHuman*>(&object);
        // Teammates of the instigator are left out unless they are hostages. Only the straight
        // distance counts, so walls don't muffle the sound.
        if (human && !human->IsDead() && human->GetMentalImage() &&
            (human->mTeam != instigator.mTeam || human->mRole.mActor->mSide == ActorSide::Hostage) &&
            BFVector3::DistanceSquared(human->GetPosition(), point) < kLoudness * kLoudness) {
            human->GetMentalImage()->AddSoundStimulus(instigator, point);
        }
    });
}

} // namespace

// The planes are left, right, top, bottom and back, and enclose a widening beam that starts at a
// plate centred on point. Angles are in radians from the forward axis. The direction need not have
// unit length.
SimBlasts::Cone SimBlasts::BuildExplosionCone(const BFVector3& point, const BFVector3& direction,
                                              const ExplosionData& type)
{
    const BFVector3 forward = direction.GetNormalized();
    // This is zero when the blast points straight up or down. The forward axis of the world then
    // takes the place of up, as any sideways axis will do.
    const BFVector3 level = OzeGameConstants::kUp.Cross(forward);
    const BFVector3 left =
        (level.IsZero() ? OzeGameConstants::kForward.Cross(forward) : level).GetNormalized();
    const BFVector3 up = forward.Cross(left);
    // The sides start at the edges of the blast plate and open by the spread angles. Normals point inwards.
    const auto makeSide = [&](const BFVector3& outwards, float width, float angle) {
        // At angle 0 the normal is -outwards and the side runs parallel to forward; at a right
        // angle it is forward itself and the side lies flat. With angle 0 and width 0.4, a point
        // 0.1 to the side has distance 0.2 - 0.1 = 0.1 and is inside, while one 0.3 to the side
        // has -0.1 and is outside.
        const BFVector3 normal = forward * std::sin(angle) - outwards * std::cos(angle);
        return BFPlane(normal, -normal.Dot(point + outwards * (width / 2)));
    };
    // The last plane is needed because the four sides alone would still admit points just behind
    // the plate.
    return {makeSide(left, type.mBlastPlateWidth, type.mHorizSpreadAngle),
            makeSide(-left, type.mBlastPlateWidth, type.mHorizSpreadAngle),
            makeSide(up, type.mBlastPlateHeight, type.mVertSpreadAngle),
            makeSide(-up, type.mBlastPlateHeight, type.mVertSpreadAngle),
            BFPlane(forward, -forward.Dot(point))};
}

void SimBlasts::RegisterBlastHandlers()
{
    static constexpr BFHandlerRow<SimBlasts> kRows[] = {
        {kMsgDetonateProjectile, &SimBlasts::HandleDetonateProjectile},
        {kMsgTriggerPlacedObject, &SimBlasts::HandleTriggerPlacedObject},
        {kMsgDetonateSmoke, &SimBlasts::HandleDetonateSmoke},
    };
    RegisterHandlers(*this, kRows);
}

void SimBlasts::HandleDetonateProjectile(const BFGameMessage& message)
{
    std::int32_t id = -1, instigator = -1, core = -1;
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!simulation.IsWorldReady() || !message.Read(id, instigator, core)) {
        return;
    }
    // The reference is held to the end, as the blast and TakeOut both work on the projectile.
    const BFRef<SimProjectile> projectile = dynamic_cast<SimProjectile*>(simulation.GetSimObjectFromID(id));
    if (!projectile || !projectile->GetFile() || !projectile->GetRoom()) {
        return;
    }
    const ProjectileFile& file = *projectile->GetFile();
    const BFSimRoom& room = *projectile->GetRoom();
    SendExplosionEvent(projectile->GetPosition(), OzeGameConstants::kForward,
                       std::uint8_t(file.mExplosion.mVisualType), room.GetID());
    // Virus and smoke projectiles do no blast damage. Phosphorous does, but then stays in the
    // world to burn, so just the default case takes its projectile out.
    switch (file.mProjectileClass) {
    case ProjectileClass::Virus:
        SimGasClouds::ReleaseGas(projectile->GetPosition(), room, file.mVirusBomb, instigator, id);
        break;
    case ProjectileClass::Smoke:
        break;
    case ProjectileClass::Phosphorous:
        ApplyExplosion(*projectile, file.mExplosion, instigator, core);
        SendMessageToTeamMask1(kPlayersTeam, kMsgIgniteProjectile, id);
        break;
    default:
        ApplyExplosion(*projectile, file.mExplosion, instigator, core);
        // This has to follow the blast, which still needs the projectile's room and position.
        SimObjectPoolMgr::TakeOut(*projectile);
    }
}

void SimBlasts::HandleTriggerPlacedObject(const BFGameMessage& message)
{
    std::int32_t id = -1, instigator = -1;
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    if (!simulation.IsWorldReady() || !message.Read(id, instigator)) {
        return;
    }
    const BFRef<SimExplosive> charge = dynamic_cast<SimExplosive*>(simulation.GetSimObjectFromID(id));
    // TakeDetonation is asked last, so only a charge with a file and a room gets that far. If it
    // returns false, nothing explodes.
    if (!charge || !charge->GetFile() || !charge->GetRoom() || !charge->TakeDetonation()) {
        return;
    }
    if (charge->GetItemClass() == ItemClass::LockFuser) { // it burns and welds the door shut
        SendMessageToTeamMask1(kPlayersTeam, kMsgTriggerExplosive, id);
        SendMessageToTeamMask1(kPlayersTeam, kMsgDoorFused, charge->GetTarget());
        return;
    }
    const ExplosionData& type = charge->GetFile()->mExplosion;
    SendExplosionEvent(charge->GetOpenPoint(), charge->GetOrientation().Rotate(OzeGameConstants::kForward),
                       std::uint8_t(type.mVisualType), charge->GetRoom()->GetID());
    // The target is passed as the core, so it is struck in the first group and told that nothing
    // shields it.
    ApplyExplosion(*charge, type, instigator, charge->GetTarget());
    SimObjectPoolMgr::TakeOut(*charge);
}

// The effects show the smoke. The grenade stays where it is until the smoke is gone.
void SimBlasts::HandleDetonateSmoke(const BFGameMessage& message)
{
    std::int32_t id = -1;
    auto* const projectile =
        message.Read(id) ? dynamic_cast<SimProjectile*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id))
                         : nullptr;
    if (projectile && projectile->IsInWorld() && projectile->GetRoom()) {
        projectile->SetDetonated();
    }
}

// Works in passes: find the rooms, collect their objects, sort them, then strike. Only openings
// are tested against range and cone here. An object in a reached room is struck even if it is far
// away, and has to check its own distance.
void SimBlasts::PropagateExplosion(const BFVector3& point, BFSimRoom& room, std::span<const BFPlane> cone,
                                   const Blast& blast)
{
    Reach reach = {point, blast.type.mMaxRange, cone};
    reach.Enter(room);
    std::vector<BFRef<OzeSimController>> struck; // collected first, as breaking objects may leave their room
    for (const BFSimRoom* const reached : reach.rooms) {
        for (BFSimEntity* const entity : reached->GetObjects()) {
            auto* const object = dynamic_cast<OzeSimController*>(entity);
            if (object && object != blast.source && object->HasFlag(OzeSimController::kDamageable)) {
                struck.emplace_back(object);
            }
        }
    }
    // For a charge on a door, with a pane, a person and a crate nearby, the order is door and pane
    // (0), person (1), crate (2). The pane can thus no longer protect the person, but the crate
    // still can. Being stable, the sort keeps the room order within a group.
    std::ranges::stable_sort(
        struck, {}, [&](const BFRef<OzeSimController>& object) { return GetOrder(*object, blast.core); });
    for (const BFRef<OzeSimController>& object : struck) {
        object->ApplyBlastDamage(blast.source, blast.cause, point, &room, cone, blast.type,
                                 object.Get() == blast.core);
    }
}

void SimBlasts::ExplodeFrom(const BFVector3& point, BFSimRoom& room, const BFQuaternion& orientation,
                            const Blast& blast)
{
    // The orientation matters only for directional types. The cone is a temporary that lives until
    // the call returns, so the span to it must not be stored.
    if (blast.type.mIsDirectional) {
        const BFVector3 direction = orientation.Rotate(OzeGameConstants::kForward);
        PropagateExplosion(point, room, BuildExplosionCone(point, direction, blast.type), blast);
    } else {
        PropagateExplosion(point, room, {}, blast);
    }
}

void SimBlasts::ApplyExplosion(OzeSimController& exploding, const ExplosionData& type,
                               std::int32_t instigator, std::int32_t core)
{
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    // This may be null. The blast then still does its damage, but nobody is held responsible or
    // alerted.
    const BFRef<OzeSimController> cause = simulation.GetSimObjectFromID(instigator);
    const BFVector3 point = GetCentre(exploding);
    if (exploding.GetRoom()) {
        ExplodeFrom(point, *exploding.GetRoom(), exploding.GetOrientation(),
                    {type, &exploding, cause.Get(), simulation.GetSimObjectFromID(core)});
    }
    // Done after the damage, so that people who have just died are skipped.
    if (cause) {
        AlertHumansToExplosion(*cause, point);
    }
}

void SimBlasts::SendExplosionEvent(const BFVector3& position, const BFVector3& direction, std::uint8_t kind,
                                   std::uint16_t room)
{
    constexpr float kGroundReach = 1;
    BFRayCastResult ground;
    // The ray looks 1 straight down. A grenade 0.3 above the floor counts as on the ground, one at
    // 1.5 as in the air.
    const bool isInAir = !BFSimScene::Get()->CastRay({position, -OzeGameConstants::kUp}, ground, kGroundReach,
                                                     nullptr, kShotWallRay);
    SendMessageToTeamMask1(kPlayersTeam, kMsgExplosionEffect, position, direction, kind, std::uint8_t(room),
                           isInAir, false, 0.0f);
}

// The index isn't checked here. CreateGeneralExplosion and ReadExplosions do so first, and other
// callers must pass a valid one.
void SimBlasts::QueueExplosion(BFSimRoom& room, const BFVector3& position, const BFVector3& direction,
                               std::uint32_t index, float delay)
{
    // The room is kept as a bare pointer, so the queue has to be emptied before the rooms are
    // destroyed.
    mPending.push_back({BFClockMgr::Get()->GetTime() + delay, index, position, direction, &room});
}

void SimBlasts::CreateGeneralExplosion(const BFString& text, BFSimRoom& room, const BFVector3& position)
{
    std::size_t place = 0;
    // The second search starts where the first ended, so the order of the two matters. "blast(2)"
    // gives index 2 without delay, and plain "blast" gives index 0 without delay.
    const std::optional index = FindInParentheses(text, place), delay = FindInParentheses(text, place);
    const std::int64_t number = index ? ParseInt(*index) : 0;
    // Compared as signed numbers, so that a negative index is refused before the cast could turn
    // it into a large one.
    if (number < 0 || number >= std::int64_t(OzeDataMgr::kExplosions.size())) {
        BFErrorRecord("OzeSimulationMgr::CreateGeneralExplosion", 13978)
            << "Not creating general explosion, invalid index " << number << '\n';
        return;
    }
    QueueExplosion(room, position, {}, std::uint32_t(number), delay ? ParseFloat(*delay) : 0);
}

void SimBlasts::UpdateExplosions()
{
    const float now = BFClockMgr::Get()->GetTime();
    // Uses an index because the vector may grow or move during the loop. After an erase, i stays,
    // as the next entry has slid into its place: with A due, B waiting and C due, A goes at 0, B
    // is passed at 0 and C goes at 1.
    for (std::size_t i = 0; i < mPending.size();) { // an explosion may queue others that are due at once
        if (mPending[i].time > now) {
            ++i;
            continue;
        }
        // Copied and erased before it explodes. A reference could dangle once the explosion queues
        // another.
        const Pending due = mPending[i];
        mPending.erase(mPending.begin() + std::ptrdiff_t(i));
        SendExplosionEvent(due.position, OzeGameConstants::kUp, 0, due.room->GetID());
        BFQuaternion turn;
        // A zero direction can't be normalized, so the turn keeps its default.
        if (!due.direction.IsZero()) {
            turn.SetFromTwoVectors(OzeGameConstants::kForward, due.direction.GetNormalized());
        }
        // There is no source, cause or core here, so no object is spared and nobody is blamed.
        ExplodeFrom(due.position, *due.room, turn, {.type = OzeDataMgr::kExplosions.at(due.index)});
    }
}

// The fields and their order must match ReadExplosions. The time left is not written.
void SimBlasts::WriteExplosions(std::ostream& out) const
{
    WriteBytes(out, std::uint16_t(mPending.size()));
    for (const Pending& pending : mPending) {
        WriteBytes(out, pending.index);
        WriteBytes(out, pending.position);
        WriteBytes(out, pending.direction);
        WriteBytes(out, pending.room->GetID());
    }
}

void SimBlasts::ReadExplosions(std::istream& in)
{
    mPending.clear();
    for (auto count = ReadBytes<std::uint16_t>(in); count > 0 && in; --count) {
        const auto index = ReadBytes<std::uint32_t>(in);
        const auto position = ReadBytes<BFVector3>(in), direction = ReadBytes<BFVector3>(in);
        BFSimRoom* const room = BFSimScene::Get()->GetRoomByID(ReadBytes<std::uint16_t>(in));
        // A bad entry is dropped only after all its fields are read, so the next one starts at the
        // right byte. The loop ends early if the stream fails.
        if (in && room && index < OzeDataMgr::kExplosions.size()) {
            QueueExplosion(*room, position, direction, index);
        }
    }
}
