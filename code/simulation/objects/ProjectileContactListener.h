#pragma once

#include "platform/physics/PhysBody.h"

class SimGlass;

// Records what a projectile hits during a physics step, for its next update.
class ProjectileContactListener : public PhysContactListener {
public:
    struct Notes {
        bool mHasHit = false;
        std::int32_t mHitObject = -1;
        std::uint32_t mMaterial = 0;   // material of the surface hit
        bool mIsInPane = false;        // passing through a pane
        std::int32_t mBrokenPane = -1; // id of a pane that the projectile is breaking
        BFVector3 mPanePoint, mPaneDirection;
    };

    ProjectileContactListener() = default;
    ~ProjectileContactListener() override { Attach(nullptr); }
    ProjectileContactListener(const ProjectileContactListener&) = delete;
    ProjectileContactListener& operator=(const ProjectileContactListener&) = delete;

    void Attach(PhysBody* body); // null: none
    void Clear();                // call before the next flight
    void EndFrame(bool hasMoved);

    Notes mNotes;

private:
    void OnContactAdded(PhysContact& contact) override;
    bool PassesGlass(const PhysContact& contact, const SimGlass& pane);

    BFRef<PhysBody> mBody;
    std::int32_t mPane = -1; // id of the pane being passed through, even at a speed too low to break it
};
