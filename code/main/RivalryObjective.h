#pragma once

#include "common/code/core/BFVector3.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class BFGameMessage;
enum class ObjectiveCue;
class SimManipulatableObject;

// A sign that the display draws at a place of the world: a piece of the picture with the goals' signs, in the
// colour of whoever holds it there, and how far he is.
struct ObjectiveMarker {
    enum Piece : std::uint8_t { kBomb, kTerminal, kMainframe, kHostage };
    BFVector3 place;
    Piece piece;
    std::uint8_t holder; // a player slot
    float progress = -1; // from 0 to 1; below: none is shown
};

// Time that runs while somebody is at work.
struct WorkClock {
    void Start() { *this = {needed, 0, true}; }
    void Stop() { *this = {needed, 0, false}; }
    bool Advance(float seconds) // true when it is done
    {
        elapsed += isRunning ? seconds : 0;
        return isRunning && elapsed >= needed;
    }
    float GetProgress() const { return needed > 0 ? std::min(elapsed / needed, 1.0f) : 1; }

    float needed = 0, elapsed = 0; // seconds
    bool isRunning = false;
};

// For a goal of a match. The host counts, and tells the others at once: they would be too early or too late.
void CountPoints(std::uint8_t slot, std::size_t counter, std::int32_t points);

// What both sides of a Rivalry want. Every machine has the same ones and runs their clocks; what they send
// goes out from the host alone. Objects are ids and players are slots, as both may leave.
class RivalryObjective {
public:
    enum Kind : std::uint8_t { kBomb, kUplink, kHostage, kKindCount };

    static std::unique_ptr<RivalryObjective> Create(std::uint8_t kind); // null: there is no such kind
    virtual ~RivalryObjective() = default;

    virtual Kind GetKind() const = 0;
    virtual bool AllowsSeveral() const { return false; } // of its kind at the same time
    virtual bool Initialize(const BFGameMessage& setup) = 0;
    virtual void Activate() = 0;
    virtual void Reset() = 0;
    virtual bool Update(float seconds) = 0; // true: a side has it
    virtual void OnDone() {}                // so says the host

    virtual bool Owns(std::int32_t object) const = 0;
    virtual bool MayManipulate(std::uint8_t slot, std::int32_t object) const = 0;
    virtual void Manipulate(std::int32_t object, std::uint8_t slot) = 0;
    virtual ObjectiveCue GetStartCue(std::uint8_t slot) const = 0; // told when he sets to work
    virtual void PlayerLeft(std::uint8_t slot) = 0;
    virtual void OnKilled(std::int32_t /*victim*/, std::int32_t /*killer*/) {}
    virtual void BindHostage(std::int32_t /*human*/) {}
    virtual void SendState() const {}
    virtual void ReceiveState(const BFGameMessage& /*message*/) {}
    virtual void AddMarkers(std::vector<ObjectiveMarker>& markers) const = 0;

    bool IsInSameRoom(const RivalryObjective& other) const; // as one of the other's objects
    std::uint32_t mIndex = 0xFFFFFFFF;                      // in the list of the rules

protected:
    // Takes the object out of the world until its turn comes. False, with an error record: there is none.
    bool GetObjectFromID(std::int32_t id);
    static SimManipulatableObject* Find(std::int32_t id);
    static void SendIn(std::int32_t id); // into the world, as if new
    static void SendOut(std::int32_t id);

    static int GetTeam(std::uint8_t slot); // -1: none
    static void Tell(std::uint32_t text);  // the host's word to all
    void Reward(std::uint8_t slot, std::size_t counter, std::uint32_t points, const char* event) const;
    void AnnounceCapture(std::uint8_t slot) const;

private:
    std::vector<std::uint16_t> mRooms; // of its objects
};
