#pragma once

#include "code/ai/PlatoonAI.h"

// A side's people who know of each other's dead.
class CompanyAI : public AIUnit {
public:
    using AIUnit::AIUnit;

    // Null unless the index is the next free one.
    PlatoonAI* AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name);
    PlatoonAI* GetPlatoon(std::uint32_t platoon) const;
    void AddCorpse(std::int32_t company, const CorpseReport& corpse); // that a team of that company reports
    bool IsCorpseKnown(std::int32_t human) const;

    void Update() override;

    std::vector<BFRef<PlatoonAI>> mPlatoons;
    std::vector<CorpseReport> mCorpses;
};
