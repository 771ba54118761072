#pragma once

#include "code/data/ActorData.h"
#include "common/code/core/BFRef.h"

// Who a person is in this mission.
struct HumanRole {
    enum ActorState : std::uint32_t { kHeldHostage = 5, kLedHostage = 6 }; // 0 to 4: as ActorSide

    BFRef<ActorData> mActor; // a copy of its own: a new life changes it
    BFString mLabel;         // by which scripts know it, besides its name
    std::uint32_t mActorState = 0;
    std::uint32_t mMotionClass = 0; // an ActorSide, as whose he moves: his own, but for moments of a fight
    std::uint32_t mPlatoon = kNone, mFireTeam = kNone, mMember = kNone; // the company is the object's team
    std::uint32_t mNationality = 0;
    std::uint32_t mPlayerClass = 0; // a bit: 1 assault, 2 sniper, 4 recon, 8 demolitions
    std::int32_t mSpawnTime = -1;   // in ms of the game's clock: tells its lives apart
    bool mIsMale = true;

    static constexpr std::uint32_t kNone = 0xFFFFFFFF;
};
