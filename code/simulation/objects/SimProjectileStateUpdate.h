#pragma once

#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/BFObjectStateUpdate.h"

// Network update of a projectile in flight. It always carries the whole state.
class SimProjectileStateUpdate : public BFObjectStateUpdate, public BFPooledObject<SimProjectileStateUpdate> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "SimProjectileStateUpdate", 1, 1};
    static constexpr std::uint16_t kClassID = 94;

    std::uint16_t GetClassID() const override { return kClassID; }
    std::uint16_t GetMessageID() const override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    bool Capture(const BFObjectState& state) override;
    void ApplyTo(BFObjectState& state) const override;
    void ApplyAsMessages() const; // must not be called for this class
    bool IsKeyFrame() const override { return false; }

private:
    BFVector3 mPosition, mVelocity;
    std::uint8_t mRoom = 0xFF; // low byte of the room's id
};
