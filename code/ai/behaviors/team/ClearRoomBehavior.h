#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "common/code/core/BFString.h"

#include <array>

class BFSimPortal;
class BFSimRoom;
class SimDoor;
class SimExplosive;
enum VoiceCue : std::int32_t;

// Clears a room through one doorway: the team stacks up beside the door, opens it, throws a grenade if
// ordered, goes in one after another and sweeps the corners. Up to four members go in, roles 0 and 1 first.
class ClearRoomBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 35, .classID = 179, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    enum Phase : std::int32_t { kPlanning, kStacking, kOpening, kAfterGrenade, kEntering, kCleared };
    // With kSearch, the team throws no grenade, and holds its position once the door is open.
    enum Grenade : std::int32_t { kNoGrenade, kFrag, kFlash, kSearch };

    ClearRoomBehavior() = default;
    // `method` is an OpenDoorBehavior::Method.
    ClearRoomBehavior(const BFString& portal, std::int32_t door, std::int32_t method, std::int32_t grenade)
        : mPortalName(portal), mDoorId(door), mGrenadeKind(grenade), mBreachMethod(method)
    {
    }
    std::int32_t GetPhase() const { return mPhase; }
    std::int32_t GetGrenadeKind() const { return mGrenadeKind; }
    void FreeDoor() const; // it no longer awaits the squad
    bool PassGrenade(const HumanAI& thrower) const;

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

private:
    static constexpr std::size_t kRoles = 4;
    using Members = std::vector<BFRef<HumanAI>>;

    HumanAI* GetMember(std::size_t role) const { return mMembers[role].Get(); }
    bool HasGrenade(const HumanAI& member) const;
    bool CanBreach(const HumanAI& member) const;
    void Say(const FireTeamAI& team, VoiceCue cue) const; // spoken by the squad

    // Planning, in ClearRoomPlan.cpp.
    bool Plan(FireTeamAI& team);
    bool ComputeStackPoints(const HumanAI& leader);
    void PlaceBesideDoor(const SimDoor& door, const BFVector3& left, const BFVector3& right, float height);
    void AssignRoles(const Members& candidates);
    void StackMembers(FireTeamAI& team) const;
    bool IsSeenFromRoom(const BFVector3& place) const; // once the door is open
    void HideMates(std::size_t firstRole) const;
    void HideMate(std::size_t role) const;
    void ComputeRoomCorners();

    // In ClearRoomBehavior.cpp.
    BehaviorOutcome Breach(FireTeamAI& team);
    HumanAI* FindOpener();
    bool UsesGrenade() const { return mGrenadeKind == kFrag || mGrenadeKind == kFlash; }
    bool IsSecondKeptOut(const FireTeamAI& team) const;
    bool IsThrowerToOpen(const FireTeamAI& team) const;
    bool IsReadyToBreach(HumanAI& member, std::size_t role) const;
    bool IsHeldUp(const HumanAI& member, std::size_t role);
    void GiveGoSignal(FireTeamAI& team);
    void GiveGrenadeTask(std::size_t role) const;
    void WaitForGoSignal(const FireTeamAI& team);
    BehaviorOutcome WaitForOpening(FireTeamAI& team);
    void HoldBackCharge(HumanAI& opener);
    bool KeepsClear(HumanAI& member, const SimExplosive& charge) const;
    void WaitForGrenade(FireTeamAI& team);
    bool IsCutOff(const HumanAI& opener, const HumanAI& thrower) const;
    void ClearDoorway(HumanAI& opener) const;
    void LineUp(HumanAI& opener) const;
    void SendIn(FireTeamAI& team, bool afterGrenade);
    BFRef<Behavior> BuildEntryRoute(std::size_t role, const BFVector3& entry, float wait) const;
    void SweepSide(Behavior& route, bool isLeft, const BFVector3& entry) const;
    void GoStraight(Behavior& route, std::size_t role, const BFVector3& entry) const;
    bool Finish(FireTeamAI& team);
    bool HasStalled(const FireTeamAI& team);

    std::array<AgentLink, kRoles> mMembers;
    std::int32_t mMemberCount = 3;
    std::array<BFVector3, kRoles> mStackPoints;
    std::array<bool, kRoles> mReachable{}; // in a straight line from in front of the door
    BFVector3 mPortalCentre, mNormal;      // mNormal points towards the team
    BFVector2 mJambA, mJambB, mWallDir;    // mWallDir: from the middle to jamb A
    BFString mPortalName;
    std::int32_t mDoorId = -1;
    std::int32_t mPhase = kPlanning;
    bool mOneSided = false; // space on one side of the door only: members stand in a row
    bool mCornersReady = false;
    std::array<BFVector3, 4> mCorners; // near A, near B, far A, far B
    std::array<BFVector3, 3> mLookPoints;
    std::int32_t mGrenadeKind = kNoGrenade, mBreachMethod = 0;
    float mTimer = 0, mPatience = 3;
    float mJostling = 0; // seconds that all have been near their places, but not at them
    bool mPlayerSquad = false;
    std::vector<DangerArea> mAvoidAreas; // the other doorways of the room
};
