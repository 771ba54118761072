#pragma once

#include "common/code/sound/SndEmitterRef.h"
#include "platform/physics/PhysBody.h"

// Counts a body's contacts during the physics steps of a frame, and then plays the matching sounds.
class CollisionSoundListener : public PhysContactListener, public PhysBodyListener {
public:
    ~CollisionSoundListener() override { Detach(); }

    void Attach(PhysBody& body, std::uint8_t kind);
    void Detach();
    PhysBody* GetBody() const { return mBody; } // null: unused
    void Update();

private:
    struct Touch { // what the last contact touched, and where
        std::uint32_t material = 0;
        BFVector3 position;
    };

    void OnContactAdded(PhysContact& contact) override;
    void OnContactProcessed(PhysContact& contact) override;
    void OnBodyRemoved(PhysBody& body) override;
    bool IsExcluded(const PhysBody& other) const;
    void PlayImpact(float speed);
    void PlayLoop(float speed);
    void StopLoopAtRest();
    std::int32_t FindSound(const Touch& touch, std::uint8_t event) const;

    PhysBody* mBody = nullptr; // reset when the body is removed
    std::uint8_t mKind = 0;
    std::uint32_t mMaterial = 0; // the body's own material
    std::uint8_t mImpacts = 0, mScrapes = 0, mSlides = 0, mRolls = 0;
    Touch mImpact, mLoop;
    float mOtherMass = 0;
    float mLastContact = 0; // time of the last slide or roll
    bool mIsRolling = false;
    SndEmitterRef mImpactSound, mLoopSound;
};
