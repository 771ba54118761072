#pragma once

#include "code/ai/agent/AgentPools.h"

#include <array>
#include <cstdint>

class HumanAI;
class SimHuman;
struct Awareness;
struct BFVector3;

// The people that an agent keeps an eye on, the most dangerous one first.
class HumanAIAwareness : public BFPooledObject<HumanAIAwareness> {
public:
    static constexpr BFPoolSettings kPool = AgentPool("HumanAIAwareness");

    explicit HumanAIAwareness(HumanAI& owner) : mOwner(&owner) {}

    void Reset() { *this = HumanAIAwareness(*mOwner); }
    void Clear();
    void Update();
    void RefreshContacts();
    bool AddContact(Awareness& record, SimHuman& source);
    float ThreatScore(const BFVector3& position, const SimHuman& source) const; // lower: more dangerous
    const Awareness* GetContact(std::size_t index);
    std::size_t GetContactCount() const { return mContactCount; }

    SimHuman* GetPrimaryThreat() const;
    bool HasSeenHumanContact() const;
    bool HasIdentifiedHumanContact() const;
    bool IsSourceSeen(const SimHuman* human) const;
    bool IsSourceIdentified(const SimHuman* human) const;
    bool IsWithinHearing(const SimHuman& source, float distanceSquared, int range) const;
    std::uint8_t GetVisibleParts(const SimHuman& target) const; // a bit each; 0 when all of him is seen

    int CountNewCorpses();
    void ReportCorpses();
    Awareness* FindUnhandledNoise() const;
    Awareness* FindUnhandledHumanRecord() const;
    Awareness* FindUnhandledGlanceNoise() const;

private:
    struct Contact {
        std::int32_t mSource = -1; // his object
        float mScore = 0, mTime = 0;
    };

    HumanAI* mOwner;
    std::size_t mContactCount = 0;
    std::array<Contact, 6> mContacts;
    float mReactionDelay = -1;
    std::int32_t mLastAlertness = -1;
    float mLastScoreTime = 0;
};
