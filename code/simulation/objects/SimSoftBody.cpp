// The movement of cloth, and the forces that act on it.
#include "code/simulation/objects/SimSoftBody.h"
#include "code/data/ItemData.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <ranges>

namespace {

constexpr std::array<std::uint16_t, 3> kHeard = {kMsgFurlRope, kMsgReconnectObject, kMsgDamage};

// Collects the capsules of people and of objects nearby.
struct CapsuleCollector : PhysHitCollector {
    bool AcceptObject(const PhysCollidable& object) override
    {
        const std::uint32_t layer = GetLayer(object.GetFilterWord());
        return layer <= kPeopleOnlyLayer || layer == kProxyLayer;
    }
    void AddHit(const PhysHit& hit) override
    {
        if (hit.leaf->GetKind() == PhysShapeKind::Capsule) {
            const auto& capsule = static_cast<const PhysCapsule&>(*hit.leaf);
            const auto place = [&hit](const BFVector3& point) {
                return hit.leafAt.position + hit.leafAt.rotation.Rotate(point);
            };
            found.push_back({place(capsule.GetPointA()), place(capsule.GetPointB()), capsule.GetRadius()});
        }
    }

    std::vector<SoftBodyCloth::Capsule> found;
};

// Collects the cloth whose bounding box a ray crosses. Rays hit no cloth, as its proxies have no shape.
struct ClothCollector : PhysHitCollector {
    bool AcceptObject(const PhysCollidable& object) override
    {
        if (GetLayer(object.GetFilterWord()) == kClothLayer) {
            found.push_back(static_cast<SimSoftBody*>(BFSimEntity::GetOwner(object)));
        }
        return false;
    }
    void AddHit(const PhysHit&) override {}

    std::vector<SimSoftBody*> found;
};

} // namespace

SimSoftBody* SimSoftBody::FindRope(const BFVector3& point)
{
    constexpr float kReach = 3;
    SimSoftBody* nearest = nullptr;
    float least = kReach;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        auto* const rope = dynamic_cast<SimSoftBody*>(object.Get());
        if (!rope || !rope->mCloth.IsStrand()) {
            continue;
        }
        const SoftBodyCloth& cloth = rope->mCloth; // while furled, only the pin follows its anchor
        const BFVector3& top = cloth.GetPoints()[cloth.GetPinCount() > 0 ? cloth.GetFreeCount() : 0];
        if (const float distance = BFVector3::Distance(top, point); distance <= least) {
            nearest = rope;
            least = distance;
        }
    }
    return nearest;
}

BFVector3 SimSoftBody::Sway::Advance()
{
    const auto swing = [this](float period) { // from 0 to 1 and back
        const float part = period > 0 ? std::fmod(mTime, 2 * period) / period : 0;
        return part > 1 ? 2 - part : part;
    };
    mTime += SoftBodyCloth::kStep;
    if (!mIsOn) {
        return {};
    }
    const BFQuaternion turn = BFQuaternion::NormalizedLerp(mFirst, mSecond, swing(mTurnPeriod));
    return (mBase + swing(mForcePeriod) * mSpan) * BFVector3{turn.x, turn.y, turn.z};
}

void SimSoftBody::Update()
{
    constexpr float kFallenScale = 4;
    if (mIsFurled || mCloth.IsEmpty() || HasFlag(kOutOfWorld)) {
        return;
    }
    mUnspentTime += BFClockMgr::Get()->GetFrameTime();
    std::vector<SoftBodyCloth::Capsule> capsules; // only needed if there is a step
    if (mUnspentTime > SoftBodyCloth::kStep) {
        capsules = FindCapsules();
    }
    for (; mUnspentTime > SoftBodyCloth::kStep; mUnspentTime -= SoftBodyCloth::kStep) {
        if (mCloth.IsStrand() && mUnfurlDelay > 0) {
            mUnfurlDelay -= SoftBodyCloth::kStep;
            mCloth.mGravityScale = mUnfurlDelay <= 0 ? kFallenScale : mCloth.mGravityScale;
        }
        mCloth.Step(mSway.Advance(), capsules);
        StepSlides();
    }
    PlaceProxy();
    FitBones();
}

std::vector<SoftBodyCloth::Capsule> SimSoftBody::FindCapsules() const
{
    CapsuleCollector collector;
    if (mCollides && !mWasRoped && mProxy && mProxy->GetWorld()) {
        mProxy->GetOverlaps(collector, false);
    }
    return collector.found;
}

void SimSoftBody::AttachSlider(const SimHuman& human)
{
    if (!mCloth.IsEmpty() && !mIsFurled) {
        mSlides[human.GetObjectID()] = {.mPoint = mCloth.GetPoints()[0]};
        mWasRoped = true;
    }
}

const RopeSlide* SimSoftBody::FindSlide(const SimHuman& human) const
{
    const auto slide = mSlides.find(human.GetObjectID());
    return slide == mSlides.end() ? nullptr : &slide->second;
}

void SimSoftBody::StepSlides()
{
    constexpr float kAboveFloor = 0.333f;
    mCloth.mLoad = {};
    std::erase_if(mSlides, [](const auto& slide) {
        const SimHuman* const human = SimQueries::GetSimHumanFromID(slide.first);
        return !human || !human->mState.mControls.IsClimbing() || !human->mState.mControls.mIsOnRope;
    });
    for (RopeSlide& slide : std::views::values(mSlides)) {
        if (slide.mHasArrived) {
            continue;
        }
        slide.Advance(mCloth);
        BFFloorQueryResult floor;
        if (!slide.mHasArrived) {
            mCloth.mLoad = {slide.mLink, slide.mPoint};
        } else if (BFSimScene::Get()->FindFloor(slide.mPoint, floor)) {
            slide.mPoint.z = floor.mHeight + kAboveFloor;
        }
    }
}

void SimSoftBody::SetAnchor(const BFVector3& point, std::size_t pin)
{
    constexpr float kTaut = 3, kFar = 20; // farther moves take the whole cloth along; beyond kFar it is reset
    if (pin >= mCloth.GetPinCount()) {
        return;
    }
    const std::size_t index = mCloth.GetFreeCount() + pin;
    const BFVector3 way = point - mCloth.GetPoints()[index];
    mPosition = point;
    if (way.Length() > kTaut) {
        mCloth.MoveAll(way);
    } else {
        mCloth.SetPoint(index, point);
    }
    if (way.Length() > kFar) {
        Reseat(point);
    }
}

void SimSoftBody::Furl(bool on)
{
    constexpr float kFallTime = 2;
    if (mCloth.GetPinCount() == 0) {
        return; // nowhere to gather the cloth
    }
    mIsFurled = on;
    const BFVector3 pin = mCloth.GetPoints()[mCloth.GetFreeCount()];
    for (std::size_t i = 0; i < mCloth.GetFreeCount(); ++i) {
        mCloth.SetPoint(i, pin);
    }
    if (on) {
        mCloth.mGravityScale = 1;
        mSlides.clear();
    } else {
        mUnfurlDelay = kFallTime;
    }
    mNode->SetHidden(on);
    PlaceProxy();
    FitBones();
}

BFVector3 SimSoftBody::GetBoundsCentre() const
{
    return mProxy ? mProxy->GetBox().GetCenter() : mPosition;
}

float SimSoftBody::GetMotionLevel() const
{
    return std::min(2 * mCloth.GetMotion() / OzeGameConstants::kMaxSpeed, 1.0f);
}

void SimSoftBody::TugAlong(const LineSegment& way)
{
    ClothCollector collector;
    BFSimScene::Get()->GetWorld()->CastRay(way.start, way.end, 0, collector);
    for (SimSoftBody* const cloth : collector.found) {
        if (const std::optional<BFVector3> point = cloth->mCloth.FindHit(way)) {
            DamageInfo tug;
            tug.mOrigin = way.start;
            tug.mKind = kBulletDamage;
            tug.mPoint = *point - cloth->mPosition; // ropes may hang elsewhere on other machines
            cloth->ApplyDamage(tug);
        }
    }
}

void SimSoftBody::ApplyBlastDamage(const OzeSimController* ignored, OzeSimController*,
                                   const BFVector3& centre, BFSimRoom*, std::span<const BFPlane>,
                                   const ExplosionData& explosion, bool)
{
    const float distance = BFVector3::Distance(GetBoundsCentre(), centre); // ropes hang below their position
    if (distance <= explosion.mMaxRange) {
        DamageInfo pull;
        pull.mSource = ignored ? ignored->GetObjectID() : -1;
        pull.mOrigin = centre;
        pull.mForce = explosion.GetForce(distance);
        pull.mKind = kBlastDamage;
        ApplyDamage(pull);
    }
}

// Cloth takes no damage. Bullets tug it along, blasts pull it towards them.
void SimSoftBody::OnDamage(const DamageInfo& damage)
{
    constexpr float kTug = 2;
    const bool isLoaded = mCloth.mLoad.point < mCloth.GetFreeCount(); // a tug would stop the person's slide
    if (mCloth.IsEmpty() || mIsFurled || isLoaded) {
        return;
    }
    if (damage.mKind & kBulletDamage) {
        const BFVector3 point = mPosition + damage.mPoint;
        mCloth.ShiftPoint(mCloth.FindNearest(point), kTug * (point - damage.mOrigin).GetNormalized());
    } else {
        PullTowardsBlast(damage);
    }
    mCloth.HoldTogether(); // fast monitors may show the cloth before its next step
}

void SimSoftBody::PullTowardsBlast(const DamageInfo& blast)
{
    constexpr std::size_t kMostRays = 25;
    std::vector<BFRayBatchEntry> rays(std::min(mCloth.GetFreeCount(), kMostRays));
    for (std::size_t i = 0; i < rays.size(); ++i) {
        rays[i].mEnd = mCloth.GetPoints()[i];
    }
    const auto* const exploding = BFGameObjectMgr::Find<OzeSimController>(blast.mSource);
    BFSimScene::Get()->CastRays(blast.mOrigin, rays, exploding, SimBlasts::kBodyBlastRay);
    const BFVector3 pull = (blast.mOrigin - GetBoundsCentre()).GetNormalized();
    for (std::size_t i = 0; i < rays.size(); ++i) {
        if (!rays[i].mIsHit) { // nothing shields this point
            mCloth.ShiftPoint(i, pull);
            mCloth.AddForce(i, blast.mForce * pull);
        }
    }
}

void SimSoftBody::RegisterMessageHandlers()
{
    OzeSimController::RegisterMessageHandlers();
    ListenTo(kHeard);
}

void SimSoftBody::UnregisterMessageHandlers()
{
    StopListeningTo(kHeard);
    OzeSimController::UnregisterMessageHandlers();
}

void SimSoftBody::HandleMessage(const BFGameMessage& message)
{
    if (bool furls = false; message.GetID() == kMsgFurlRope) {
        if (message.Get(1, furls)) {
            Furl(furls);
        }
    } else if (message.GetID() == kMsgReconnectObject) {
        ReconnectModel();
    } else if (message.GetID() == kMsgDamage) {
        HandleDamageEvent(message);
    } else {
        OzeSimController::HandleMessage(message);
    }
}
