#pragma once

#include "code/effects/FluidPool.h"
#include "code/simulation/objects/SimDynamic.h"

// A barrel or bottle whose contents run out through bullet holes.
class SimFluidContainer : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 70;
    static constexpr std::size_t kMostLeaks = 10;

    void AddLeak(const BFVector3& point, const BFVector3& normal);
    std::size_t CountLeaks() const { return mLeaks.size(); }
    float GetLevel() const { return mLevel; } // height of the surface in the world
    FluidPool::Fluid GetFluid() const { return mFluid; }

    void Reset() override;
    void Update() override;
    void OnDamage(const DamageInfo& damage) override;
    void OnTouched(const DamageInfo& damage) override;
    float ApplyPenetration(int power, std::uint32_t material, float remaining) const override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    bool InitializeModels() override;

private:
    struct Leak {
        BFVector3 point, normal;   // in the world
        BFRef<BFGroupNode> stream; // node of the effect that pours out
    };
    void Pour(const Leak& leak, float speed, float volume) const;

    void Fill();
    void AddLeakBelowLevel(const BFVector3& point, const BFVector3& normal);
    void PierceByBullet(const DamageInfo& damage);
    void PierceByBlast(const BFVector3& centre);

    std::vector<Leak> mLeaks;
    float mVolume = 0, mLevel = 0;
    FluidPool::Fluid mFluid = FluidPool::kOil;
};
