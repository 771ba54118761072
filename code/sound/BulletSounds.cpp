#include "code/sound/BulletSounds.h"

#include "code/simulation/SimQueries.h"
#include "code/simulation/SimShots.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/sound/GameSounds.h"
#include "code/sound/Listeners.h"
#include "code/sound/MaterialSounds.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::uint32_t kFlesh = 82; // a material

std::uint32_t GetMaterial(std::uint32_t word)
{
    return word >> 8 & 0xFF;
}

bool IsOfPlayer(std::int32_t shooter)
{
    return shooter == BFGameStateMgr::Get()->GetLocalPlayerObjectID();
}

// The smaller the angle to the surface, the more likely a ricochet.
float GetRicochetChance(float incidence)
{
    struct Row {
        float most, chance;
    };
    static constexpr Row kRows[] = {{0.15f, 0.75f}, {0.25f, 0.6f}, {0.55f, 0.45f}, {0.75f, 0.3f}};
    const Row* const row =
        std::ranges::find_if(kRows, [incidence](const Row& each) { return incidence <= each.most; });
    return row == std::end(kRows) ? 0.15f : row->chance;
}

void PlayImpact(const BulletSounds::Flight& flight)
{
    constexpr float kBefore = 0.25f; // plays in front of the wall, as another room is behind it
    SndMgr& sounds = *SndMgr::Get();
    BFRandom& random = BFRandom::GetShared();
    const MaterialSounds material = GetMaterialSounds(flight.material);
    const SoundEvent* const impact = sounds.FindSoundEvent(material.mImpact);
    if (!impact) {
        return;
    }
    const float start = random.GetFloatInRange(0.1f, 0.2f);
    const BFVector3 place = flight.end + kBefore * flight.normal;
    sounds.PlayEmitterAt(material.mImpact, place, false, start);
    const float incidence = std::abs(flight.normal.Dot(flight.direction));
    if (material.mRicochetChance >= 0 &&
        random.GetFloat() < GetRicochetChance(incidence) + material.mRicochetChance) {
        const float pause = random.GetFloatInRange(0.1f, 0.25f) * sounds.GetEventLength(*impact);
        sounds.PlayEmitterAt(material.mRicochet, place, false, start + pause);
    }
}

// The sound starts behind the nearest point and flies on past it.
void PlayWhiz(const BFVector3& nearest, const BFVector3& direction, bool isShort)
{
    constexpr std::int32_t kWhiz = 0x20015;
    constexpr float kBefore = 15, kFade = 0.2f;
    BFRandom& random = BFRandom::GetShared();
    if (MovingSndEmitter* const bullet = SndMgr::Get()->GetMovingSndEmitterFromPool()) {
        bullet->SetSoundEvent(kWhiz);
        bullet->SetMovement(direction, random.GetFloatInRange(175, 225));
        bullet->SetPosition(nearest - direction * kBefore);
        if (isShort) {
            bullet->FadeOut(kFade, random.GetFloatInRange(0.18f, 0.22f));
        }
        bullet->Play();
    }
}

// Finds what a shot reported by another machine has hit.
bool FindStruck(const SimHuman& shooter, const BFVector3& direction, float distance, BFRayCastResult& hit)
{
    constexpr float kFurther = 2; // the host measures to the centre of the target
    constexpr float kBody = 1;
    const auto find = [&](std::uint32_t mask) {
        return BFSimScene::Get()->CastRay({shooter.GetViewPoint(), direction}, hit, distance + kFurther,
                                          &shooter, mask);
    };
    if (!find(kShotRay)) {
        return false;
    }
    const bool isPast = dynamic_cast<const SimHuman*>(hit.mOwner) && distance > hit.mDistance + kBody;
    return !isPast || find(kShotPastPeopleRay); // guards miss on purpose
}

} // namespace

BulletSounds::BulletSounds()
{
    static constexpr BFHandlerRow<BulletSounds> kRows[] = {
        {kMsgShotHit, &BulletSounds::HandleBulletImpactMessage},
        {kMsgShotImpact, &BulletSounds::HandleBulletPathMessage},
        {kMsgShotNotice, &BulletSounds::HandleShotNotice}};
    RegisterHandlers(*this, kRows);
}

BulletSounds::~BulletSounds()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void BulletSounds::Play(const Flight& flight)
{
    constexpr std::int32_t kCrack = 0x20014;
    constexpr float kHearing = 20;                         // how far the impact is heard
    constexpr float kMuzzle = 12;                          // if fired nearer, only the shot is heard
    constexpr float kWhizReach = 3, kCrackReach = 0.5125f; // distance from the line of flight
    constexpr float kShortest = 15;                        // shortest flight heard besides the impact
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp()) {
        return;
    }
    const auto getNearest = [&flight](const BFVector3& listener) {
        return ClosestPointOnSegment({flight.origin, flight.end}, listener);
    };
    const auto getMiss = [&](const BFVector3& listener) {
        return BFVector3::Distance(getNearest(listener), listener);
    };
    const BFVector3 listener = std::ranges::min(GetListeners(), {}, getMiss);
    const BFVector3 nearest = getNearest(listener);
    const float miss = getMiss(listener);
    const bool passes = !flight.isOwn && miss <= kWhizReach && !(nearest == flight.end) &&
                        BFVector3::Distance(flight.origin, nearest) > kMuzzle;
    const bool cracks = passes && flight.isOfMap && miss <= kCrackReach;
    const bool isNear = BFVector3::Distance(flight.end, listener) <= kHearing;
    if (isNear) {
        PlayImpact(flight);
    }
    if (cracks) {
        sounds->PlayEmitterAt(kCrack, nearest);
    }
    if (passes && (isNear ? BFVector3::Distance(flight.origin, flight.end) > kShortest : !cracks)) {
        PlayWhiz(nearest, flight.direction, isNear);
    }
}

void BulletSounds::HandleBulletImpactMessage(const BFGameMessage& message)
{
    std::int32_t shooter = -1, struck = -1;
    bool notify = false;
    std::uint8_t slot = 0;
    std::uint32_t part = 0;
    Flight flight = {};
    if (!message.Read(shooter, notify, slot, flight.origin, flight.direction, struck, part, flight.end,
                      flight.normal)) {
        return;
    }
    const auto* const object = BFGameObjectMgr::Find<OzeSimController>(struck);
    const auto* const human = dynamic_cast<const SimHuman*>(object);
    if (!object) {
        return;
    }
    if (human && human->IsPlayerOfThisMachine()) {
        PlayOwnSound(*human, OwnSound::BulletHit);
        return;
    }
    object->PartToWorld(part, flight.end, flight.normal);
    flight.material = human ? kFlesh : GetMaterial(part);
    flight.isOwn = IsOfPlayer(shooter);
    Play(flight);
}

void BulletSounds::HandleBulletPathMessage(const BFGameMessage& message)
{
    std::int32_t shooter = -1;
    std::uint8_t slot = 0;
    std::uint32_t flags = 0;
    Flight flight = {};
    if (message.Read(shooter, slot, flight.origin, flight.direction, flight.end, flight.normal, flags)) {
        flight.material = GetMaterial(flags);
        flight.isOwn = IsOfPlayer(shooter);
        flight.isOfMap = true;
        Play(flight);
    }
}

void BulletSounds::HandleShotNotice(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint8_t slot = 0;
    float distance = 0;
    Flight flight = {};
    if (IsAuthority(kPlayersTeam) || !message.Read(id, slot, flight.direction, distance)) {
        return;
    }
    SimHuman* const shooter = SimQueries::GetSimHumanFromID(id);
    const Firearm* const gun = SimShots::FindGun(shooter, slot);
    BFRayCastResult hit;
    if (!gun || gun->IsLauncher() || !BFSimScene::Get()) { // launchers send this notice, too
        return;
    }
    if (!FindStruck(*shooter, flight.direction, distance, hit)) {
        return;
    }
    const auto* const human = dynamic_cast<const SimHuman*>(hit.mOwner);
    if (human && human->IsPlayerOfThisMachine()) { // players hear their own hits when the damage arrives
        return;
    }
    flight.origin = shooter->GetViewPoint();
    flight.end = hit.mPoint;
    flight.normal = hit.mNormal;
    flight.material = human ? kFlesh : hit.mOwner ? GetMaterial(hit.mPart) : hit.mMaterial & 0xFF;
    flight.isOwn = IsOfPlayer(id);
    flight.isOfMap = !hit.mOwner;
    Play(flight);
}
