#include "code/ai/behaviors/BehaviorTable.h"

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/BreachChargeBehavior.h"
#include "code/ai/behaviors/agent/CaptiveBehavior.h"
#include "code/ai/behaviors/agent/ChaseTargetBehavior.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/FireAtLocationBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/SniperBehavior.h"
#include "code/ai/behaviors/agent/StackPointBehavior.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/agent/UseDoorBehavior.h"
#include "code/ai/behaviors/agent/UseObjectBehavior.h"
#include "code/ai/behaviors/agent/WatchPointBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/EngageThreatsBehavior.h"
#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"
#include "code/ai/behaviors/team/HandOverBehavior.h"
#include "code/ai/behaviors/team/RestartPlanBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"
#include "code/ai/behaviors/team/TeamEngageBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/behaviors/team/TeamHoldBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/behaviors/team/TeamPatrolZoneBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/ai/behaviors/team/TeamSequenceBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/ai/behaviors/team/TeamSuppressBehavior.h"
#include "code/ai/behaviors/team/TeamTakeCoverFromBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/ai/behaviors/team/VoiceBehavior.h"
#include "common/code/framework/BFClassUtils.h"

namespace {

template <class... Behaviors> void Register()
{
    (BFClassUtils::Get()->RegisterClass<Behaviors>(), ...);
}

} // namespace

void RegisterBehaviors()
{
    BFClassUtils::Get()->RegisterClass<Behavior>(108);
    Register<LocationBehavior, FollowBehavior, SuppressFireBehavior, TakeCoverBehavior, WaitBehavior,
             GuardPositionBehavior, AdvanceBehavior, BreachChargeBehavior, DoorGrenadeBehavior,
             ThrowGrenadeBehavior, HandsUpBehavior, CaptiveBehavior, SurrenderBehavior, OpenDoorBehavior,
             TeamLocationBehavior, TeamRushToBehavior, TeamPatrolZoneBehavior, TeamHoldBehavior,
             TeamWatchDirectionBehavior, TeamFollowLeaderBehavior, SecureAreaBehavior, ClearRoomBehavior,
             TeamEngageBehavior, TeamPathBehavior, VoiceBehavior, TeamSettingBehavior, RestartPlanBehavior,
             TeamSuppressBehavior, ClimbLadderBehavior, FireAtLocationBehavior, TeamMoveToBehavior,
             WatchPointBehavior, StackPointBehavior, SettingBehavior, ChaseTargetBehavior, FleeBehavior,
             EngageThreatsBehavior, ScanBehavior, SquadMemberOrderBehavior, HandOverBehavior,
             GrenadeOrderBehavior, UseObjectBehavior, UseDoorBehavior, TeamTakeCoverFromBehavior,
             TeamSequenceBehavior, SniperBehavior>();
}
