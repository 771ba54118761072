#pragma once

#include "platform/physics/PhysBody.h"

class SimGlass;

// Notes during a physics step what a projectile has met. It acts on that with its next update.
class ProjectileContactListener : public PhysContactListener {
public:
    struct Notes {
        bool mHasHit = false;
        std::int32_t mHitObject = -1;
        std::uint32_t mMaterial = 0;   // of the surface
        bool mIsInPane = false;        // through which it goes on
        std::int32_t mBrokenPane = -1; // the same, when it has just come to it
        BFVector3 mPanePoint, mPaneDirection;
    };

    ProjectileContactListener() = default;
    ~ProjectileContactListener() override { Attach(nullptr); }
    ProjectileContactListener(const ProjectileContactListener&) = delete;
    ProjectileContactListener& operator=(const ProjectileContactListener&) = delete;

    void Attach(PhysBody* body); // null: of none
    void Clear();                // for its next flight
    void EndFrame(bool hasMoved);

    Notes mNotes;

private:
    void OnContactAdded(PhysContact& contact) override;
    bool PassesGlass(const PhysContact& contact, const SimGlass& pane);

    BFRef<PhysBody> mBody;
    std::int32_t mPane = -1; // slowed down by it, it would not pass again: kept until it has left it
};
