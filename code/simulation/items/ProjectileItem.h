#pragma once

#include "code/data/ProjectileFile.h"
#include "code/simulation/items/Item.h"
#include "common/code/core/BFVector3.h"

// Something to throw, such as a grenade. The longer it is held ready, the further it flies.
class ProjectileItem : public Item {
public:
    static constexpr std::uint16_t kClassID = 69;

    std::uint16_t GetClassID() const override { return kClassID; }
    void SetData(const BFRef<BFDataFile>& file) override;
    const ProjectileFile& GetProjectile() const { return static_cast<const ProjectileFile&>(*mFile); }
    const char* GetDisplayName() const override { return GetProjectile().mName.GetText(); }
    int GetUsesLeft() const override { return mUses; }
    void SetUses(std::int32_t uses) { mUses = uses; }
    float GetThrowStrength() const; // in metres per second
    float GetHoldTime() const { return mHoldTime; }
    void SetHoldTime(float seconds) { mHoldTime = seconds; }

    bool CanUse(const SimHuman&) const override { return mUses > 0; }
    void StartUse(SimHuman& human) override;
    void ContinueUse(SimHuman& human) override;
    void StopUse(SimHuman& human) override; // throws it, unless the way is blocked
    void AbortUse(SimHuman& human) override;
    void Throw(SimHuman& human, const BFVector3& start, const BFVector3& direction);
    void Refill(const SimHuman&) override { Reset(); }
    void Reset() override { mUses = GetProjectile().mCount; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    std::int32_t mUses = 1;
    float mHoldTime = 0;
    bool mShowsWay = false; // displays the predicted trajectory
};
