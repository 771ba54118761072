#include "code/simulation/objects/CollisionSoundListener.h"

#include "code/simulation/objects/CollisionSoundRegistry.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/sound/CollisionSounds.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/sound/SndEmitter.h"

#include <algorithm>
#include <cmath>

namespace {

using Registry = CollisionSoundRegistry;

void Count(std::uint8_t& counter)
{
    counter = std::uint8_t(std::min(counter + 1, 255));
}

std::uint8_t GetSoundKind(const PhysBody& body) // 0: silent
{
    return std::uint8_t(reinterpret_cast<std::uintptr_t>(body.GetProperty(kSoundKindProperty)));
}

// A compound shape without its own material has that of its first child.
std::uint32_t GetMaterial(const PhysShape& shape)
{
    if (shape.GetUserValue() == 0 && shape.GetKind() == PhysShapeKind::List) {
        const auto& children = static_cast<const PhysList&>(shape).GetChildren();
        return children.empty() ? 0 : GetMaterial(*children[0].shape);
    }
    if (shape.GetUserValue() == 0 && shape.GetKind() == PhysShapeKind::Placed) {
        return GetMaterial(*static_cast<const PhysPlaced&>(shape).GetChild());
    }
    return shape.GetUserValue();
}

float GetMass(const PhysBody& body)
{
    constexpr float kLeast = 0.0001f;
    const float inverse = body.GetInverseMass();
    return body.GetMotion() == PhysMotion::Fixed ? kImmovable : inverse > 0 ? 1 / inverse : kLeast;
}

float GetLevel(float speed, float full) // in decibels
{
    constexpr float kLeast = 0.00001f;
    return 20 * std::log10(std::clamp(full * speed, kLeast, 1.0f));
}

} // namespace

void CollisionSoundListener::Attach(PhysBody& body, std::uint8_t kind)
{
    constexpr std::uint32_t kWood = 30;
    Detach();
    mBody = &body;
    mKind = kind;
    mMaterial = kind == Registry::kLimb ? kWood : GetMaterial(*body.GetShape());
    body.SetProperty(kSoundKindProperty, reinterpret_cast<void*>(std::uintptr_t(kind)));
    body.SetContactProcessDelay(0);
    body.AddListener(static_cast<PhysContactListener*>(this));
    body.AddListener(static_cast<PhysBodyListener*>(this));
}

void CollisionSoundListener::Detach()
{
    if (PhysBody* const body = std::exchange(mBody, nullptr)) {
        body->RemoveProperty(kSoundKindProperty);
        body->RemoveListener(static_cast<PhysContactListener*>(this));
        body->RemoveListener(static_cast<PhysBodyListener*>(this));
    }
    mImpacts = mScrapes = mSlides = mRolls = 0;
    mImpact = mLoop = {};
    mImpactSound.Release();
    mLoopSound.Release();
}

void CollisionSoundListener::OnBodyRemoved(PhysBody&)
{
    Detach();
}

bool CollisionSoundListener::IsExcluded(const PhysBody& other) const
{
    return mKind & Registry::GetExclusionMask(GetSoundKind(other));
}

void CollisionSoundListener::OnContactAdded(PhysContact& contact)
{
    constexpr float kTouch = 0.001f, kKnock = 0.005f; // speeds
    constexpr float kSamePlace = 0.0254f;             // squared
    const std::size_t side = contact.body[0] == mBody ? 1 : 0;
    const PhysBody& other = *contact.body[side];
    if (IsExcluded(other) || !Registry::IsEventEnabled(mKind, Registry::kImpactEvent)) {
        return;
    }
    const auto isNear = [&contact](const BFVector3& point) {
        return BFVector3::DistanceSquared(point, contact.point) < kSamePlace;
    };
    const bool isKnown = std::ranges::count_if(contact.pairPoints, isNear) > 1; // includes the new contact
    if (contact.closingSpeed > kTouch && !isKnown) {
        Count(contact.closingSpeed > kKnock ? mImpacts : mScrapes);
    }
    mImpact = mLoop = {GetContactSurfaceMaterial(contact.side[side]), contact.point};
    mOtherMass = GetMass(other);
}

void CollisionSoundListener::OnContactProcessed(PhysContact& contact)
{
    constexpr float kLeaving = 0.01f, kSliding = 0.005f, kStanding = 0.1f, kTurning = 0.5f;
    const PhysBody& other = *contact.body[contact.body[0] == mBody ? 1 : 0];
    if (IsExcluded(other)) {
        return;
    }
    const BFVector3 speed = mBody->GetPointVelocity(contact.point) - other.GetPointVelocity(contact.point);
    const BFVector3 turning = mBody->GetAngularVelocity() - other.GetAngularVelocity();
    const auto alongSurface = [&contact](const BFVector3& way) {
        return (way - way.Dot(contact.normal) * contact.normal).Length();
    };
    if (Registry::IsEventEnabled(mKind, Registry::kSlideEvent) &&
        std::abs(speed.Dot(contact.normal)) < kLeaving && alongSurface(speed) > kSliding) {
        Count(mSlides);
    } else if (Registry::IsEventEnabled(mKind, Registry::kRollEvent) && speed.Length() < kStanding &&
               alongSurface(turning) > kTurning) {
        Count(mRolls);
    } else {
        return;
    }
    mLastContact = BFClockMgr::Get()->GetTime();
    mLoop.position = contact.point;
    mOtherMass = GetMass(other);
}

std::int32_t CollisionSoundListener::FindSound(const Touch& touch, std::uint8_t event) const
{
    return FindCollisionSound(GetMass(*mBody), mMaterial, mOtherMass, touch.material, CollisionKind(event));
}

void CollisionSoundListener::PlayImpact(float speed)
{
    constexpr float kFull = 0.8f;
    if (mImpactSound.IsPlaying()) {
        return;
    }
    const std::int32_t sound = FindSound(mImpact, mImpacts >= mScrapes ? kImpact : kScrape);
    if (sound >= 0) {
        mImpactSound.Play(sound, mImpact.position, GetLevel(speed, kFull));
    }
}

void CollisionSoundListener::PlayLoop(float speed)
{
    constexpr float kFull = 0.1f;
    const bool rolls = mRolls > mSlides;
    if (mLoopSound.IsPlaying() && rolls == mIsRolling) {
        mLoopSound.SetPosition(mLoop.position);
        mLoopSound->SetLevel(GetLevel(speed, kFull));
        return;
    }
    mIsRolling = rolls;
    mLoopSound.Release();
    if (const std::int32_t sound = FindSound(mLoop, rolls ? kRoll : kSlide); sound >= 0) {
        mLoopSound.Play(sound, mLoop.position, GetLevel(speed, kFull));
    }
}

void CollisionSoundListener::StopLoopAtRest()
{
    constexpr float kLongest = 5, kRest = 0.001f;
    if (mLoopSound &&
        (BFClockMgr::Get()->GetTime() - mLastContact > kLongest ||
         mBody->GetLinearVelocity().Length() <= kRest || mBody->GetAngularVelocity().Length() <= kRest)) {
        mLoopSound.Release();
    }
}

void CollisionSoundListener::Update()
{
    if (!mBody) {
        return;
    }
    const float speed = mBody->GetLinearVelocity().Length();
    if (mImpacts > 0 || mScrapes > 0) {
        PlayImpact(speed);
    } else if (mImpactSound && !mImpactSound.IsPlaying() && !mImpactSound->HasFlags(SndEmitter::kDelayed)) {
        mImpactSound.Release(); // frees the emitter for others
    }
    if (mSlides > 0 || mRolls > 0) {
        PlayLoop(speed);
    }
    StopLoopAtRest();
    mImpacts = mScrapes = mSlides = mRolls = 0;
}
