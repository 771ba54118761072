#pragma once

#include "code/ai/PlatoonAI.h"

#include <array>

// How long people look at a body until they react, and until all their company knows of it, by ActorSide.
struct CorpseDelays {
    static constexpr std::size_t kSides = 5;
    static inline std::array<float, kSides> sReaction = {1, 1, 1, 1, 1};
    static inline std::array<float, kSides> sReport = {1, 3, 5, 10, 20};
};

// A side's people who know of each other's dead.
class CompanyAI : public AIUnit {
public:
    using AIUnit::AIUnit;

    // Null unless the index is the next free one.
    PlatoonAI* AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name);
    PlatoonAI* GetPlatoon(std::uint32_t platoon) const;
    void AddCorpse(std::int32_t company, const CorpseReport& corpse); // that a team of that company reports
    bool IsCorpseKnown(std::int32_t human) const;
    std::size_t CountAlive() const; // with the last update

    void Update() override;
    void Exchange(BehaviorStream& stream) override;

    std::vector<BFRef<PlatoonAI>> mPlatoons;
    std::vector<CorpseReport> mCorpses;
};
