#pragma once

#include "code/data/ActorData.h"
#include "common/code/core/BFRef.h"

// Who a person is in this mission.
struct HumanRole {
    enum ActorState : std::uint32_t { kHeldHostage = 5, kLedHostage = 6 }; // 0 to 4: as ActorSide

    BFRef<ActorData> mActor; // a copy, as a new life may change it
    BFString mLabel;         // a second name for scripts
    std::uint32_t mActorState = 0;
    std::uint32_t mMotionClass = 0; // ActorSide whose motions are used; may change briefly in combat
    std::uint32_t mPlatoon = kNone, mFireTeam = kNone, mMember = kNone; // the company is the object's mTeam
    std::uint32_t mNationality = 0;
    std::uint32_t mPlayerClass = 0; // one bit: 1 assault, 2 sniper, 4 recon, 8 demolitions
    std::int32_t mSpawnTime = -1;   // game time in ms; distinguishes the lives of a reused person
    bool mIsMale = true;

    static constexpr std::uint32_t kNone = 0xFFFFFFFF;
};
