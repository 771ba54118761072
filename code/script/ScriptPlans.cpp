// Turns the steps of a mission's plans into AI behaviours, at the start or when a script asks for it.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/SniperBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/HandOverBehavior.h"
#include "code/ai/behaviors/team/RestartPlanBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/behaviors/team/TeamPatrolZoneBehavior.h"
#include "code/ai/behaviors/team/TeamSettingBehavior.h"
#include "code/ai/behaviors/team/TeamTakeCoverFromBehavior.h"
#include "code/ai/behaviors/team/VoiceBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/ai/paths/Openings.h"
#include "code/data/PathSteps.h"
#include "code/data/SetupObjectLists.h"
#include "code/data/ZoneEntries.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/simcore/BFSimScene.h"

#include <array>
#include <optional>
#include <ranges>

namespace {

using StepBehavior = BFRef<Behavior>;

// Steps that change a setting, for a team or for one of its members.
struct Setting {
    std::int32_t kind, value;
    bool locks;
};

std::optional<Setting> ReadSetting(const PlanStep& step)
{
    static constexpr std::array kPaces = {AgentBody::kSlow, AgentBody::kWalk, AgentBody::kSprint,
                                          AgentBody::kRun};
    if (const auto* const pace = dynamic_cast<const PaceStep*>(&step)) {
        const auto index = std::min(std::size_t(std::max(pace->mType, 0)), kPaces.size() - 1);
        return Setting{AISetting::kPace, kPaces[index], pace->mChange != 0};
    }
    if (const auto* const stance = dynamic_cast<const StanceStep*>(&step)) {
        return Setting{AISetting::kStance, stance->mType, stance->mChange != 0};
    }
    if (const auto* const weapon = dynamic_cast<const WeaponSelectStep*>(&step)) {
        return Setting{AISetting::kWeapon, weapon->mType, weapon->mChange != 0};
    }
    if (const auto* const alertness = dynamic_cast<const AlertnessStep*>(&step)) {
        return Setting{AISetting::kAlertness, alertness->mState, alertness->mChange != 0};
    }
    if (const auto* const grenades = dynamic_cast<const GrenadesStep*>(&step)) {
        return Setting{AISetting::kGrenades, grenades->mAvailable, false};
    }
    if (const auto* const toggle = dynamic_cast<const ToggleAIStep*>(&step)) {
        return Setting{AISetting::kAIOff, !toggle->mEnabled, false};
    }
    return std::nullopt;
}

std::optional<Setting> ReadTeamSetting(const PlanStep& step)
{
    if (const auto* const combat = dynamic_cast<const CombatROEStep*>(&step)) {
        return Setting{AISetting::kCombatRules, combat->mState, false};
    }
    if (const auto* const move = dynamic_cast<const MoveROEStep*>(&step)) {
        return Setting{AISetting::kMovementRules, move->mState, false};
    }
    if (const auto* const disengage = dynamic_cast<const DisengageStep*>(&step)) {
        return Setting{disengage->mFlee ? AISetting::kDisengage : AISetting::kSurrender, disengage->mChange,
                       false};
    }
    return ReadSetting(step);
}

CoverPlace FindCoverPlace(const SetupObjectLists& lists, std::int32_t id)
{
    const auto* const entry = lists.Find<SetupFileCoverPointEntry>(id);
    BFSimRoom* const room = entry ? BFSimScene::Get()->FindRoomBelow(entry->mPos) : nullptr;
    return {room, room ? room->FindCoverPointAt(entry->mPos) : nullptr};
}

std::vector<BFVector3> GetPoints(const PathStep& path)
{
    std::vector<BFVector3> points;
    for (const PathPoint& point : path.mPoints) {
        points.push_back(point.mPos);
    }
    return points;
}

StepBehavior MakeSniper(const SniperStep& step, const SetupObjectLists& lists)
{
    auto sniper = MakeBehavior<SniperBehavior>();
    sniper->mPost = FindCoverPlace(lists, step.mCoverPoint);
    sniper->SetTimes(step);
    sniper->mMaxNearMisses = step.mShotAtAbortCount;
    sniper->mLean = step.mLeanPref;
    return sniper;
}

StepBehavior MakeRoomClearing(const ClearRoomStep& step)
{
    const BFSimPortal* const portal = BFSimScene::Get()->FindPortalByName(step.mRoom);
    for (BFSimEntity* const object : portal ? portal->mObjects : std::vector<BFSimEntity*>()) {
        if (const auto* const door = dynamic_cast<const SimDoor*>(object)) {
            return MakeBehavior<ClearRoomBehavior>(step.mRoom, door->GetObjectID(), 0, step.mGrenade);
        }
    }
    return {};
}

void AddZone(TeamPatrolZoneBehavior& patrol, const SetupFileZoneEntry& zone)
{
    if (zone.mZoneType == SetupFileZoneEntry::kCircle) {
        patrol.AddCircle(zone.mPos0, zone.GetExtent());
    } else {
        patrol.AddBox(zone.GetBounds());
    }
}

template <class... Pieces> void Report(OzeScriptMgr& scripts, const Pieces&... pieces)
{
    (scripts.ErrorStream() << ... << pieces) << '\n';
    scripts.ReportScriptError();
}

void Refuse(OzeScriptMgr& scripts, const PlanStep& step, const BFString& name)
{
    Report(scripts, int(step.GetStepKind()), " path step is not applicable for ", name);
}

class TeamPlan {
public:
    TeamPlan(OzeScriptMgr& scripts, FireTeamAI& team, const SetupObjectLists& lists)
        : mScripts(scripts), mTeam(team), mLists(lists)
    {
    }
    void Add(const PlanStep& step)
    {
        if (dynamic_cast<const AmbushStep*>(&step)) {
            return; // there is no such behaviour
        }
        if (const auto* const zone = dynamic_cast<const DefendZoneStep*>(&step)) {
            KeepZone(*zone);
        } else if (dynamic_cast<const PatrolStep*>(&step)) {
            Patrol();
        } else if (dynamic_cast<const AnimationStep*>(&step)) {
            Report(mScripts, "Animation Plan Step deprecated functionality");
        } else if (const auto* const wait = dynamic_cast<const WaitStep*>(&step)) {
            Push(wait->mTime > 0 ? MakeBehavior<WaitBehavior>(wait->mTime) : BFRef<WaitBehavior>());
        } else if (const StepBehavior behavior = Make(step)) {
            Push(behavior);
        } else {
            Refuse(mScripts, step, mTeam.mName);
        }
    }

private:
    void Push(const StepBehavior& behavior)
    {
        if (behavior) {
            mTeam.mBehaviors.PushBack(behavior);
        }
    }
    StepBehavior HandToFirst(StepBehavior behavior) const
    {
        const HumanAI* const first = mTeam.GetMember(0);
        return first ? MakeBehavior<HandOverBehavior>(first->mSimHumanId, std::move(behavior))
                     : BFRef<HandOverBehavior>();
    }
    StepBehavior Make(const PlanStep& step) const // null for a step that teams don't support
    {
        if (const std::optional<Setting> setting = ReadTeamSetting(step)) {
            return MakeBehavior<TeamSettingBehavior>(setting->kind, setting->value, setting->locks);
        }
        if (const auto* const path = dynamic_cast<const PathStep*>(&step)) {
            return MakeBehavior<TeamPathBehavior>(GetPoints(*path), TeamPathBehavior::Course(path->mAction));
        }
        if (const auto* const voice = dynamic_cast<const VoiceStep*>(&step)) {
            return MakeBehavior<VoiceBehavior>(voice->mFile, FindVoiceCue(voice->mType));
        }
        if (dynamic_cast<const RestartStep*>(&step)) {
            return MakeBehavior<RestartPlanBehavior>(step.mPlanId);
        }
        if (const auto* const from = dynamic_cast<const TakeCoverFromStep*>(&step)) {
            return MakeBehavior<TeamTakeCoverFromBehavior>(from->mThreatLocation);
        }
        if (const auto* const room = dynamic_cast<const ClearRoomStep*>(&step)) {
            return MakeRoomClearing(*room);
        }
        if (const auto* const sniper = dynamic_cast<const SniperStep*>(&step)) {
            return HandToFirst(MakeSniper(*sniper, mLists));
        }
        HumanAI* const first = mTeam.GetMember(0);
        const auto* const cover = dynamic_cast<const UseCoverPointStep*>(&step);
        return cover && first
                   ? HandToFirst(TakeCoverBehavior::At(*first, FindCoverPlace(mLists, cover->mCoverPointId)))
                   : StepBehavior();
    }
    void KeepZone(const DefendZoneStep& step)
    {
        mPatrol = mPatrol ? mPatrol : MakeBehavior<TeamPatrolZoneBehavior>();
        if (const auto* const zone = mLists.Find<SetupFileZoneEntry>(step.mZoneId)) {
            AddZone(*mPatrol, *zone);
        }
    }
    void Patrol()
    {
        if (!mPatrol) {
            Report(mScripts, "there are no zones defined, this patrolzone will be skipped");
            return;
        }
        Push(std::exchange(mPatrol, {}));
    }

    OzeScriptMgr& mScripts;
    FireTeamAI& mTeam;
    const SetupObjectLists& mLists;
    BFRef<TeamPatrolZoneBehavior> mPatrol; // collects zones until the patrol step
};

std::vector<StepBehavior> MakeAgentBehaviors(OzeScriptMgr& scripts, HumanAI& agent, const PlanStep& step,
                                             const SetupObjectLists& lists)
{
    if (const std::optional<Setting> setting = ReadSetting(step)) {
        return {MakeBehavior<SettingBehavior>(setting->kind, setting->value, setting->locks)};
    }
    if (const auto* const cover = dynamic_cast<const UseCoverPointStep*>(&step)) {
        return {TakeCoverBehavior::At(agent, FindCoverPlace(lists, cover->mCoverPointId))};
    }
    if (const auto* const from = dynamic_cast<const TakeCoverFromStep*>(&step)) {
        auto behavior = TakeCoverBehavior::From(from->mThreatLocation);
        behavior->mGuardAfter = true;
        return {behavior};
    }
    const auto* const path = dynamic_cast<const PathStep*>(&step);
    if (!path) {
        Refuse(scripts, step, agent.mName);
        return {};
    }
    if (path->mAction != TeamPathBehavior::kOnce) {
        Report(scripts, "Don't use TRACK or LOOP for an individual AI.");
        return {};
    }
    std::vector<StepBehavior> walks;
    for (const BFVector3& point : GetPoints(*path)) {
        if (const BFRef<LocationBehavior> walk = LocationBehavior::To(point)) {
            walks.push_back(walk);
        }
    }
    return walks;
}

} // namespace

void OzeScriptMgr::BuildFireTeamAIPlan(FireTeamAI& team, const SetupObjectLists& lists, std::int32_t plan)
{
    const auto* const entry = lists.Find<SetupFilePlanEntry>(plan);
    if (!entry) {
        return;
    }
    team.ClearBehaviors();
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->ResetBehaviors();
    }
    TeamPlan built(*this, team, lists);
    for (const PlanStepPtr& step : entry->mSteps) {
        built.Add(*step);
    }
}

void OzeScriptMgr::BuildHumanAIPlan(HumanAI& human, const SetupObjectLists& lists, std::int32_t plan)
{
    const auto* const entry = lists.Find<SetupFilePlanEntry>(plan);
    if (!entry || !human.mFireTeam) {
        return;
    }
    human.ResetBehaviors();
    std::vector<StepBehavior> behaviors;
    for (const PlanStepPtr& step : entry->mSteps) {
        for (StepBehavior& behavior : MakeAgentBehaviors(*this, human, *step, lists)) {
            behaviors.push_back(std::move(behavior));
        }
    }
    for (StepBehavior& behavior : behaviors | std::views::reverse) {
        human.mFireTeam->mBehaviors.PushFront(
            MakeBehavior<HandOverBehavior>(human.mSimHumanId, std::move(behavior)));
    }
}
