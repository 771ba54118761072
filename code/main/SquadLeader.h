#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

// The player's human as the source of spoken orders. Provides the facts that decide which orders make sense,
// and carries out the orders that need no message.
class SquadLeader {
public:
    enum TargetKind {
        kUnknown = -1,
        kNothing,
        kDoor,
        kLadder,
        kDevice,
        kExplosive,
        kComputer,
        kSwitch,
        kHostage
    };

    // What the fire team can do at the door that the leader looks at, as in HumanDoorOrder.
    static constexpr std::uint32_t kShotgun = 0x2;
    static constexpr std::uint32_t kBreachingCharge = 0x4;
    static constexpr std::uint32_t kRam = 0x8;
    static constexpr std::uint32_t kFlash = 0x40;
    static constexpr std::uint32_t kFrag = 0x80;
    // Any of these rules out entering: the door is locked, out of use, hangs free, or is seen from its front.
    static constexpr std::uint32_t kNoEntry = 0x1C8000;

    struct Situation {
        TargetKind targetKind = kUnknown; // what the leader could use
        void* target = nullptr;
        std::int32_t targetID = -1;
        std::uint32_t doorOptions = 0;
        BFVector3 position = {};
        bool seesFriend = false;   // a friend is in the crosshair
        bool awaitsGoCode = false; // the fire team is ready at a door
        bool obeys = true;         // false while a script or a ladder keeps the fire team busy
    };

    virtual ~SquadLeader() = default;
    virtual Situation GetSituation() const = 0;
    virtual bool CanThrow(std::uint8_t grenadeKind) const = 0; // checks the place that the leader looks at
    // Searches where the leader looks.
    virtual bool FindEntryPoint(std::uint32_t& zoneID, std::uint32_t& pointIndex) const = 0;
    virtual void SetPrimaryOrderMode(int mode) = 0;   // 0 hold, 1 follow
    virtual void SetSecondaryOrderMode(int mode) = 0; // 0 recon, 1 assault
};
