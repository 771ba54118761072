#pragma once

#include "code/ai/PlatoonAI.h"

#include <array>

// Seconds from finding a corpse until the team reacts, and until its whole company knows, by ActorSide.
struct CorpseDelays {
    static constexpr std::size_t kSides = 5;
    static inline std::array<float, kSides> sReaction = {1, 1, 1, 1, 1};
    static inline std::array<float, kSides> sReport = {1, 3, 5, 10, 20};
};

// The platoons of one side, which share reports of corpses.
class CompanyAI : public AIUnit {
public:
    using AIUnit::AIUnit;

    // Returns null unless `platoon` is the next free index.
    PlatoonAI* AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name);
    PlatoonAI* GetPlatoon(std::uint32_t platoon) const;
    void AddCorpse(std::int32_t company, const CorpseReport& corpse); // company: that of the reporting team
    bool IsCorpseKnown(std::int32_t human) const;
    std::size_t CountAlive() const; // as of the last update

    void Update() override;
    void Exchange(BehaviorStream& stream) override;

    std::vector<BFRef<PlatoonAI>> mPlatoons;
    std::vector<CorpseReport> mCorpses;
};
