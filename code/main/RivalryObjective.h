#pragma once

#include "common/code/core/BFVector3.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

class BFGameMessage;
enum class ObjectiveCue;
class SimManipulatableObject;

// The icon of an objective in the world, in the colour of its holder's team, with the holder's progress.
struct ObjectiveMarker {
    enum Piece : std::uint8_t { kBomb, kTerminal, kMainframe, kHostage };
    BFVector3 place;
    Piece piece;
    std::uint8_t holder; // a player slot
    float progress = -1; // from 0 to 1; below 0: not shown
};

// Measures how long a player has worked on an objective.
struct WorkClock {
    void Start() { *this = {needed, 0, true, true}; }
    void Stop() { *this = {needed, 0, false}; }
    bool Advance(float seconds) // true when the work is done
    {
        const bool hasJustStarted = std::exchange(isNew, false); // the frame began before the work
        elapsed += isRunning && !hasJustStarted ? seconds : 0;
        return isRunning && elapsed >= needed;
    }
    float GetProgress() const { return needed > 0 ? std::min(elapsed / needed, 1.0f) : 1; }

    float needed = 0, elapsed = 0; // seconds
    bool isRunning = false;
    bool isNew = false; // started since the last Advance
};

// Awards points for an objective of a match. Only the host counts them, and sends the result at once: the
// other machines' clocks run early or late.
void CountPoints(std::uint8_t slot, std::size_t counter, std::int32_t points);

// An objective that both sides of a Rivalry compete for. Every machine has a copy and runs its clocks, but
// only the host sends messages. Objects are kept as ids and players as slots, because both may disappear.
class RivalryObjective {
public:
    enum Kind : std::uint8_t { kBomb, kUplink, kHostage, kKindCount };

    static std::unique_ptr<RivalryObjective> Create(std::uint8_t kind); // null for an unknown kind
    virtual ~RivalryObjective() = default;

    virtual Kind GetKind() const = 0;
    virtual bool AllowsSeveral() const { return false; } // whether several can be active at the same time
    virtual bool Initialize(const BFGameMessage& setup) = 0;
    virtual void Activate() = 0;
    virtual void Reset() = 0;
    virtual bool Update(float seconds) = 0; // true when a side has achieved it; always false on clients
    virtual void OnDone() = 0;              // called on every machine once a side has achieved it

    virtual bool Owns(std::int32_t object) const = 0;
    virtual bool MayManipulate(std::uint8_t slot, std::int32_t object) const = 0;
    virtual void Manipulate(std::int32_t object, std::uint8_t slot) = 0;
    virtual ObjectiveCue GetStartCue(std::uint8_t slot) const = 0; // played when the player starts work
    virtual void PlayerLeft(std::uint8_t slot) = 0;
    virtual void OnKilled(std::int32_t /*victim*/, std::int32_t /*killer*/) {}
    virtual void BindHostage(std::int32_t /*human*/) {}
    virtual void SendState() const {}
    virtual void ReceiveState(const BFGameMessage& /*message*/) {}
    virtual void AddMarkers(std::vector<ObjectiveMarker>& markers) const = 0;

    bool IsInSameRoom(const RivalryObjective& other) const; // whether any of their objects share a room
    std::uint32_t mIndex = 0xFFFFFFFF;                      // index in OzeRulesMgr's list

protected:
    // Removes the object from the world until the objective is activated. Returns false and writes an error
    // record if there is no such object.
    bool GetObjectFromID(std::int32_t id);
    static SimManipulatableObject* Find(std::int32_t id);
    static void SendIn(std::int32_t id); // puts the object into the world, as if new
    static void SendOut(std::int32_t id);

    static int GetTeam(std::uint8_t slot); // -1: none
    static void Tell(std::uint32_t text);  // the host sends the text to all players
    void Reward(std::uint8_t slot, std::size_t counter, std::uint32_t points, const char* event) const;
    void AnnounceCapture(std::uint8_t slot) const;

private:
    std::vector<std::uint16_t> mRooms; // rooms that hold its objects
};
