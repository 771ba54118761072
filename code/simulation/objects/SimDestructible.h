#pragma once

#include "code/simulation/objects/ImpactListener.h"
#include "code/simulation/objects/SimDynamic.h"

// A loose object: it falls, rolls or hangs on hinges, and breaks on a hard impact.
class SimDestructible : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 190;

    bool IsLoose() const override { return true; }
    bool IsAnimating() const override { return HasFlag(kAwake); }
    float GetMotionLevel() const override;

    void CreatePhysics() override;
    void Reset() override;
    void EnterWorld() override;
    void Update() override;
    void OnTouched(const DamageInfo& damage) override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    bool InitializeModels() override;
    std::uint32_t GetCollisionCategories() const override;
    BFLayer GetCollisionLayer() const override;
    void PrepareBody(PhysBodyInfo& info, bool isAnimated) const override;

private:
    void AddBrokenModel();
    void MakeHinges();
    void WatchImpacts(); // call again whenever the current body enters the world
    void BreakOnImpact();

    ImpactListener mListener;
    bool mIsHinged = false;
    bool mWakesOnTouch = false; // stays in place until a corpse or loose object touches it
    BFVector3 mLastVelocity, mLastPlace;
};
