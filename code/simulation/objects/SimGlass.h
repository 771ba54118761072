#pragma once

#include "code/effects/GlassEffects.h"
#include "code/simulation/objects/SimDynamic.h"

// A pane of glass. It doesn't block the view, and the first shot breaks it unless it is bulletproof.
class SimGlass : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 80;

    SimGlass();
    // How the pane shatters, as set in the text of its model.
    const std::vector<std::int16_t>& GetGlassData() const { return mGlassData; }

    bool YieldsAt(float speed) const; // when hit by a projectile

    void Reset() override;
    void Update() override;
    bool FillsOpenings() const override { return true; }
    void UpdatePortals() override;
    void OnDamage(const DamageInfo& damage) override;
    void OnTouched(const DamageInfo& damage) override;
    float ApplyPenetration(int power, std::uint32_t material, float remaining) const override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    bool InitializeModels() override;
    Category GetUsualCategory() const override;

private:
    void ParseGlassData();
    GlassEffects::Break GetBreak(const DamageInfo& damage) const;
    void LeaveIfGone(); // once the last shard has fallen

    std::vector<std::int16_t> mGlassData;
    bool mIsShattering = false;
};
