#pragma once

#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFObjectState.h"

// The replicated state of a projectile: where it is, and how it moves.
class SimProjectileState : public BFObjectState, public BFPooledObject<SimProjectileState> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "SimProjectileState", 1, 1};
    static constexpr std::uint16_t kClassID = 65;

    std::uint16_t GetClassID() const override { return kClassID; }
    BFRef<BFObjectStateUpdate> CreateUpdate() const override;
    void Reset() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    bool mIsAwake = false;
    std::int16_t mRoom = -1;
    BFVector3 mPosition, mVelocity;
};
