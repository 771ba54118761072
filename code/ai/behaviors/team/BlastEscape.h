#pragma once

#include <cstddef>

class FireTeamAI;
class HumanAI;
struct BFVector3;
struct ExplosionData;

// Sends the members of a team away from a grenade. They take turns, as the search for a safe place is costly.
class BlastEscape {
public:
    HumanAI* FindNext(const FireTeamAI& team); // the member to check now; null in most frames

    // Sends the member to the nearest safe place that no teammate has taken, or to another one if something
    // blocks the way there. Until the grenade is thrown, members keep clear of the thrower's aim.
    void Send(HumanAI& member, const ExplosionData& blast, const BFVector3& centre,
              const HumanAI* thrower = nullptr) const;

private:
    float mNextLook = 0;   // seconds until the next member is checked
    std::size_t mTurn = 0; // counts the members checked
};
