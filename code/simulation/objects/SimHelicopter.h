#pragma once

#include "code/simulation/objects/HelicopterGun.h"
#include "code/simulation/objects/RotorWashForce.h"
#include "code/simulation/objects/SimDynamic.h"

class SimHuman;

// A helicopter. Scripts make it fly the animation clips of its model one after the other, and it hovers in
// between. People can sit in it, and a rope may hang from it.
class SimHelicopter : public SimDynamic {
public:
    static constexpr std::uint16_t kClassID = 90;

    std::size_t CountSeats() const { return mSeats.size(); }
    BFVector3 GetSeatPosition(std::size_t seat) const;
    float GetSeatHeading(std::size_t seat) const;
    const HelicopterGun& GetGun() const { return mGun; }

    void CreatePhysics() override;
    void Reset() override;
    void EnterWorld() override;
    void LeaveWorld() override;
    void Update() override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    struct Seat {
        BFVector3 position, facing; // in the frame of the model
        std::int32_t occupant = -1; // object id; -1: free
    };
    struct Sway {
        float mStart = -1; // game time when hovering began; -1: not yet
        BFVector3 mRollAxis{0, 1, 0};
    };

    void InitializeComponents();
    void FindSeats();
    void FindPaths();
    void StartPath(std::uint16_t path);
    void Board(SimHuman& human);
    void Leave(const BFGameMessage& message);
    void Hover();
    void MoveSeats();
    void PlaceRotorWash();
    void DragRope();

    BFSimRoom* mAirspace = nullptr; // its room; a search from above a building would find an indoor one
    std::vector<Seat> mSeats;
    std::vector<float> mPathLengths; // seconds; FLT_MAX: it loops
    std::uint16_t mPathIndex = 0;
    std::uint16_t mContinueCount = 0; // paths still to be flown
    bool mHovering = true;            // off while a player of this machine is aboard
    BFGroupNode* mBodyNode = nullptr;
    BFVector3 mBodyRestPosition;
    Sway mSway;
    HelicopterGun mGun;
    RotorWashForce mRotorWash;
    bool mHasRopePoint = false;
    BFVector3 mRopeOffset;   // in world axes: doesn't turn with the helicopter
    std::int32_t mRope = -1; // object id; -1: not found yet
};
