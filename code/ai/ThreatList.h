#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSimRoom;
class BehaviorStream;

struct Threat { // an enemy that a fire team knows of
    std::int32_t mHuman = -1;
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr;
    float mTime = 0;        // when last seen
    bool mIsHearsay = true; // only reported by other teams
    bool mHasAttackedUs = false;
};

struct CorpseReport {
    std::int32_t mHuman = -1;
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr;
    float mTime = 0;
    bool mIsFriendly = false;
    bool mHasReacted = false;
};

// The enemies that a fire team knows of, each listed once. Searches return the first match, or null.
class ThreatList {
public:
    // Returns true for a new enemy. An older sighting doesn't replace a newer one.
    bool Add(const Threat& threat);
    void Forget(float before); // also removes people who are dead or gone
    void Clear() { *this = {}; }
    void Exchange(BehaviorStream& stream);

    const std::vector<Threat>& GetAll() const { return mThreats; }
    bool IsEmpty() const { return mThreats.empty(); }
    const Threat* GetLatest() const;
    const Threat* GetNearest(const BFVector3& point) const;
    const Threat* Find(std::int32_t human) const;
    const Threat* FindPending() const; // an attacker whom this team has noticed itself
    const Threat* FindInCone(const BFVector3& from, const BFVector3& direction, float halfAngle,
                             float since) const;
    std::vector<BFVector3> CollectPositions(float since) const;

    float mLatestTime = 0;
    BFVector3 mLatestPosition;

private:
    std::vector<Threat> mThreats;
};
