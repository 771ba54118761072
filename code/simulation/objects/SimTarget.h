#pragma once

#include "code/simulation/objects/SimDynamic.h"

// A target of a shooting range: its animation raises it, and a hit knocks it down again.
class SimTarget : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 83;

    bool IsRaised() const { return mIsRaised; }

    void Reset() override;
    void OnDamage(const DamageInfo& damage) override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    void ApplyDestroyCategory() override;
    void TakeBullet(DamageInfo& damage, const Firearm& gun, float force) override;

private:
    void Move(bool up);

    bool mIsRaised = false;
};
