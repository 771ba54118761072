// Effects of explosions on people.
#include "code/ai/agent/HumanAI.h"
#include "code/data/ItemData.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/SimBlasts.h"
#include "code/simulation/human/BlastReach.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

constexpr HumanBone kBlastBones[] = {HumanBone::Head,         HumanBone::Stomach,  HumanBone::LeftForearm,
                                     HumanBone::RightForearm, HumanBone::LeftCalf, HumanBone::RightCalf};

struct Blast {
    const OzeSimController* ignored;
    std::int32_t attacker;
    BFVector3 centre;
    const BFSimRoom* room;
    std::span<const BFPlane> bounds;
    const ExplosionData& explosion;

    bool Reaches(const BFVector3& point) const
    {
        return std::ranges::none_of(bounds,
                                    [&point](const BFPlane& plane) { return plane.GetDistance(point) < 0; });
    }
    bool IsOpenTo(const SimHuman& human, const BFVector3& point) const
    {
        const BFSimScene& scene = *BFSimScene::Get();
        const BFVector3 way = point - centre, direction = way.GetNormalized();
        BFRayCastResult hit;
        if (!scene.CastRay({centre, direction}, hit, way.Length(), ignored, SimBlasts::kBodyBlastRay)) {
            return true;
        }
        // Fingers may reach through the wall in front of the person, or just up to it.
        constexpr float kBefore = 0.05f;
        const BFVector3 from = hit.mPoint - direction * std::min(kBefore, hit.mDistance);
        return hit.mOwner == &human &&
               !scene.CastRay({from, direction}, hit, BFVector3::Distance(from, point), ignored,
                              SimBlasts::kBlastRay);
    }
    DamageInfo MakeWound(HumanBone bone, const BFVector3& point) const
    {
        DamageInfo damage;
        damage.mSource = attacker;
        damage.mOrigin = centre;
        damage.mDirection = (centre - point).GetNormalized();
        damage.mPoint = point;
        damage.mPart = std::uint32_t(bone);
        return damage;
    }
};

struct BlastPoint {
    HumanBone bone;
    BFVector3 place;
    float distance;
};

// Whether the person looks towards the point, without dense smoke in between.
bool IsFacing(const SimHuman& human, const BFVector3& point)
{
    constexpr float kWidestAngle = kBFPi / 4, kDenseSmoke = 0.7f;
    const BFVector3 head = human.GetBonePoint(HumanBone::Head);
    return AngleBetween(human.GetViewDirection(), (point - head).GetNormalized()) <= kWidestAngle &&
           !OzeEffectsMgr::Get()->IsPointObscured(head, point, kDenseSmoke);
}

// Skips points on arms that reach into or through a wall close to the person.
std::vector<BlastPoint> FindExposedPoints(const SimHuman& human, const Blast& blast)
{
    std::vector<BlastPoint> points;
    for (const HumanBone bone : kBlastBones) {
        const BFVector3 place = human.GetBonePoint(bone);
        if (blast.Reaches(place) && blast.IsOpenTo(human, place) &&
            !BFSimScene::Get()->IsSegmentBlocked(human.GetTargetPoint(), place)) {
            points.push_back({bone, place, BFVector3::Distance(blast.centre, place)});
        }
    }
    return points;
}

// White phosphorus kills or does no harm, but dazzles people who look at it with night vision.
void Dazzle(SimHuman& human, const Blast& blast)
{
    const BFVector3 head = human.GetBonePoint(HumanBone::Head);
    if (human.mVision.mMode == HumanVision::kNight && blast.IsOpenTo(human, head) &&
        IsFacing(human, blast.centre)) {
        DamageInfo damage = blast.MakeWound(HumanBone::Head, head);
        damage.mKind = kBlastDamage | kBlindDamage;
        human.ApplyDamage(damage);
    }
}

void Hurt(SimHuman& human, const Blast& blast)
{
    constexpr float kPush = 0.65f;
    constexpr int kMostDamage = 127;
    const ExplosionData& explosion = blast.explosion;
    const bool burns = explosion.mVisualType == ExplosionVisual::WhitePhosphorous;
    const bool isFragile = human.mRole.mActor->mSide == ActorSide::Hostage ||
                           (human.IsNotPlayerControlled() && OzeGameConstants::Get().mAreAIBlastsFatal);
    const bool wasAtRest = human.IsDead() && !human.IsDoing(HumanMotionSlot::kDamage);
    bool isBurnt = false;
    const std::vector<BlastPoint> points = FindExposedPoints(human, blast);
    for (const BlastPoint& point : points) {
        const bool isFatal = isFragile || point.distance <= explosion.mKillRange;
        if (human.IsDead() || (burns && !isFatal)) {
            continue;
        }
        DamageInfo damage = blast.MakeWound(point.bone, point.place);
        damage.mKind = std::uint16_t(kBlastDamage | (isFatal ? kFatalDamage : 0) | (burns ? kBurnDamage : 0));
        isBurnt |= burns;
        if (HumanAI* const agent = burns ? human.GetAgent() : nullptr) {
            agent->PostStatusCue();
        }
        const int amount = std::min(explosion.GetDamage(point.distance), kMostDamage);
        damage.mAmount = std::int8_t(human.mRole.mPlayerClass == clsDemo ? amount / 2 : amount);
        human.ApplyDamage(damage);
    }
    if (burns && !isBurnt) {
        Dazzle(human, blast);
    }
    if (wasAtRest || (isBurnt && !human.mState.mControls.IsClimbing())) {
        return;
    }
    for (const BlastPoint& point : points) {
        human.SendHitReport({blast.attacker, explosion.GetForce(point.distance) * kPush, point.place,
                             (point.place - blast.centre).GetNormalized(), std::uint32_t(point.bone)});
    }
}

void Daze(SimHuman& human, const Blast& blast)
{
    const BFVector3 head = human.GetBonePoint(HumanBone::Head);
    if (human.IsDead() || !blast.Reaches(head)) {
        return;
    }
    const bool isVisible = blast.IsOpenTo(human, head);
    const bool isBlinded = isVisible && blast.explosion.mVisualType != ExplosionVisual::StunGrenade &&
                           IsFacing(human, blast.centre);
    const bool isNear = BFVector3::Distance(blast.centre, head) <= blast.explosion.mKillRange;
    if (isBlinded || (isNear && (isVisible || human.GetRoom() == blast.room))) {
        DamageInfo damage = blast.MakeWound(HumanBone::Head, head);
        damage.mKind = std::uint16_t(kBlastDamage | kStunDamage | (isBlinded ? kBlindDamage : 0));
        human.ApplyDamage(damage);
    }
}

// A directed blast spares people above or behind it, even if their hands or a knee are in front.
bool IsBehind(const SimHuman& human, std::span<const BFPlane> bounds)
{
    constexpr float kHalfBody = 0.1f;
    return !bounds.empty() &&
           std::ranges::all_of(std::array{HumanBone::Head, HumanBone::Stomach}, [&](HumanBone bone) {
               return bounds.back().GetDistance(human.GetBonePoint(bone)) < kHalfBody;
           });
}

} // namespace

void SimHuman::ApplyBlastDamage(const OzeSimController* ignored, OzeSimController* attacker,
                                const BFVector3& centre, BFSimRoom* room, std::span<const BFPlane> bounds,
                                const ExplosionData& explosion, bool)
{
    const std::int32_t attackerID = attacker ? attacker->GetObjectID() : -1;
    if ((IsDead() && (mState.mLife.mHitKind & kBulletDamage)) || IgnoresDamageFrom(attackerID) ||
        BFVector3::Distance(centre, GetTargetPoint()) > explosion.mMaxRange || IsBehind(*this, bounds)) {
        return;
    }
    const Blast blast = {ignored, attackerID, centre, room, bounds, explosion};
    if (explosion.mIsStunOnly) {
        Daze(*this, blast);
    } else {
        Hurt(*this, blast);
    }
}

bool IsOpenToBlast(const BFVector3& feet, const ExplosionData& explosion, const BFVector3& centre)
{
    constexpr float kArms = 0.35f;
    const BFVector3 way = BFVector3{feet.x - centre.x, feet.y - centre.y, 0}.GetNormalized(),
                    aside = {-way.y * kArms, way.x * kArms, 0};
    const auto isFree = [](const BFVector3& from, const BFVector3& to) {
        BFRayCastResult hit;
        return !BFSimScene::Get()->CastRay({from, (to - from).GetNormalized()}, hit,
                                           BFVector3::Distance(from, to), nullptr, SimBlasts::kBlastRay);
    };
    if (BFVector3::Distance(feet + OzeGameConstants::kUp, centre) > explosion.mMaxRange) {
        return false;
    }
    for (const float height : {1.8f, 1.1f, 0.5f}) { // head, hands, legs: the head is hidden least often
        const BFVector3 body = feet + OzeGameConstants::kUp * height;
        if (isFree(centre, body) || (isFree(centre, body + aside) && isFree(body, body + aside)) ||
            (isFree(centre, body - aside) && isFree(body, body - aside))) {
            return true;
        }
    }
    return false;
}
