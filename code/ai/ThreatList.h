#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSimRoom;
class BehaviorStream;

struct Threat { // an enemy of whom a fire team knows
    std::int32_t mHuman = -1;
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr;
    float mTime = 0;        // when he was seen
    bool mIsHearsay = true; // known from another team alone
    bool mHasAttackedUs = false;
};

struct CorpseReport {
    std::int32_t mHuman = -1;
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr;
    float mTime = 0;
    bool mIsFriendly = false;
    bool mHasReacted = false; // the team
};

// The enemies that a fire team knows, each once. Questions answer the first that fits, or null.
class ThreatList {
public:
    // True for a new one. An older sighting changes nothing.
    bool Add(const Threat& threat);
    void Forget(float before); // also the dead and who has gone
    void Clear() { *this = {}; }
    void Exchange(BehaviorStream& stream);

    const std::vector<Threat>& GetAll() const { return mThreats; }
    bool IsEmpty() const { return mThreats.empty(); }
    const Threat* GetLatest() const;
    const Threat* GetNearest(const BFVector3& point) const;
    const Threat* Find(std::int32_t human) const;
    const Threat* FindPending() const; // who has attacked us, as we know ourselves
    const Threat* FindInCone(const BFVector3& from, const BFVector3& direction, float halfAngle,
                             float since) const;
    std::vector<BFVector3> CollectPositions(float since) const;

    float mLatestTime = 0;
    BFVector3 mLatestPosition;

private:
    std::vector<Threat> mThreats;
};
