#pragma once

#include "platform/physics/PhysBody.h"

// Notes during a physics step what a body has met; its owner acts afterwards.
class ImpactListener : public PhysContactListener {
public:
    ImpactListener() = default;
    ~ImpactListener() override { Detach(); }
    ImpactListener(const ImpactListener&) = delete;
    ImpactListener& operator=(const ImpactListener&) = delete;

    void Attach(PhysBody* body); // in place of the one before; null: of none
    void Detach() { Attach(nullptr); }
    bool TakeImpact() { return std::exchange(mHasImpact, false); }
    bool TakeTouch() { return std::exchange(mIsTouched, false); } // by the dead, or by a loose thing

private:
    void OnContactAdded(PhysContact& contact) override;

    BFRef<PhysBody> mBody;
    bool mHasImpact = false, mIsTouched = false;
};
