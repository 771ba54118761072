#pragma once

#include "platform/physics/PhysBody.h"

// Records what a body hits during a physics step, so that its owner can react afterwards.
class ImpactListener : public PhysContactListener {
public:
    ImpactListener() = default;
    ~ImpactListener() override { Detach(); }
    ImpactListener(const ImpactListener&) = delete;
    ImpactListener& operator=(const ImpactListener&) = delete;

    void Attach(PhysBody* body); // replaces the previous body; null: none
    void Detach() { Attach(nullptr); }
    bool TakeImpact() { return std::exchange(mHasImpact, false); }
    bool TakeTouch() { return std::exchange(mIsTouched, false); } // a corpse or loose object touched it

private:
    void OnContactAdded(PhysContact& contact) override;

    BFRef<PhysBody> mBody;
    bool mHasImpact = false, mIsTouched = false;
};
