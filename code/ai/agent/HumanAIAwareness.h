#pragma once

#include "code/ai/agent/AgentPools.h"

#include <array>
#include <cstdint>

class BehaviorStream;
class HumanAI;
class SimHuman;
struct Awareness;
struct BFVector3;

// Evaluates what an agent's human has sensed, and keeps a list of contacts, the most dangerous one first.
class HumanAIAwareness : public BFPooledObject<HumanAIAwareness> {
public:
    static constexpr BFPoolSettings kPool = AgentPool("HumanAIAwareness");

    explicit HumanAIAwareness(HumanAI& owner) : mOwner(&owner) {}

    void Reset() { *this = HumanAIAwareness(*mOwner); }
    void Exchange(BehaviorStream& stream);
    void Clear(); // removes the contacts
    void Update();
    void RefreshContacts();
    bool AddContact(const Awareness& record, const SimHuman& source);
    float ThreatScore(const BFVector3& position, const SimHuman* source) const; // lower: more dangerous
    Awareness* GetContact(std::size_t index) const; // null if there are fewer, or the record is gone
    SimHuman* GetContactSource(std::size_t index) const;
    std::size_t GetContactCount() const { return mContactCount; }

    SimHuman* GetPrimaryThreat() const;
    bool HasSeenHumanContact() const;
    bool HasIdentifiedHumanContact() const;
    bool IsSourceSeen(const SimHuman* human) const;
    bool IsSourceIdentified(const SimHuman* human) const;
    bool IsWithinHearing(const SimHuman& source, float distanceSquared, int range) const;
    std::uint8_t GetVisibleParts(const SimHuman& target) const; // one bit per part; 0: all of them

    int CountNewCorpses();
    void ReportCorpses();
    Awareness* FindUnhandledNoise() const;
    Awareness* FindUnhandledHumanRecord() const;
    Awareness* FindUnhandledGlanceNoise() const; // the noise of a door that has moved

private:
    struct Contact {
        std::int32_t mSource = -1; // object id
        float mScore = 0, mTime = 0;
    };
    struct Impression; // collected in one pass over all records

    template <class Test> Awareness* FindUnhandled(const Test& test) const;
    bool IsDue(const Awareness& record) const;
    Awareness* FindRecord(std::int32_t source) const;
    void ConsiderPeople(int range);
    void ConsiderWarily(Awareness& record, SimHuman& subject, int range, Impression& impression);
    void ConsiderFighting(Awareness& record, SimHuman& subject, int range, Impression& impression);
    void ConsiderCorpses(int range);
    void ConsiderNoise(Awareness& noise);
    void ConsiderLeftovers();
    void Sort();

    HumanAI* mOwner;
    std::size_t mContactCount = 0;
    std::array<Contact, 6> mContacts;
    float mReactionDelay = -1;
    std::int32_t mLastAlertness = -1;
    float mLastScoreTime = 0;
};
