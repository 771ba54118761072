#pragma once

#include "code/ai/paths/CoverPlace.h"
#include "common/code/core/BFVector3.h"

#include <optional>
#include <vector>

class HumanAI;
struct ExplosionData;

// Places near the player from which a grenade can be thrown at a target.
class GrenadePlaces {
public:
    struct Place {
        BFVector3 point;
        int lean = 0;     // below 0: left
        CoverPlace cover; // set if the place is a cover point
    };

    void List(const HumanAI& thrower, const HumanAI& player, const BFVector3& target);
    bool IsEmpty() const { return mPlaces.empty(); }
    // Returns the next suitable place. Only a few are tested at a time, so there may be none in this frame.
    std::optional<Place> FindNext(const HumanAI& thrower, const HumanAI& player, const ExplosionData& blast);
    static bool IsUnderFire(const HumanAI& player, const BFVector3& point); // the player is firing that way

    bool mPastPeople = false; // ignores people in the way, as they may move on

private:
    struct Pose {
        BFVector3 eye, hand;
    };

    void ListOpenPlaces(const HumanAI& thrower, const HumanAI& player);
    void ListCover(const HumanAI& thrower, const HumanAI& player);
    Pose GetPose(const Place& place) const;
    bool SeesTargetFrom(const Place& place, const HumanAI& thrower, const HumanAI& player) const;
    bool CanThrowFrom(const Place& place, const HumanAI& thrower, const ExplosionData& blast) const;

    BFVector3 mTarget;
    std::vector<Place> mPlaces; // the best one last
};
