#include "code/ai/PlatoonAI.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

FireTeamAI* PlatoonAI::AddFireTeam(std::uint32_t platoon, std::uint32_t team, const BFString& name)
{
    if (team != mFireTeams.size()) {
        return nullptr;
    }
    mFireTeams.push_back(BFRef<FireTeamAI>::Take(new FireTeamAI(name)));
    FireTeamAI& made = *mFireTeams.back();
    made.mIndex = std::int32_t(team);
    made.mPlatoonIndex = std::int32_t(platoon);
    made.mCompanyIndex = mCompanyIndex;
    return &made;
}

FireTeamAI* PlatoonAI::GetFireTeam(std::uint32_t team) const
{
    return team < mFireTeams.size() ? mFireTeams[team].Get() : nullptr;
}

void PlatoonAI::GiveFireTeamRightOfWay(FireTeamAI& team)
{
    std::int32_t lowest = team.mSerial;
    for (const BFRef<FireTeamAI>& other : mFireTeams) {
        lowest = std::min(lowest, other->mSerial);
    }
    for (const BFRef<FireTeamAI>& other : mFireTeams) {
        other->mSerial += 1 - lowest;
    }
    team.mSerial = 0;
}

void PlatoonAI::SetHoldFire(bool on)
{
    for (const BFRef<FireTeamAI>& team : mFireTeams) {
        team->mHoldFire = on;
    }
}

void PlatoonAI::ChaseTarget(std::int32_t target)
{
    for (const BFRef<FireTeamAI>& team : mFireTeams) {
        team->ChaseTarget(target);
    }
}

void PlatoonAI::Update()
{
    for (std::size_t i = 0; i < mFireTeams.size(); ++i) { // by index, as scripts may add more teams
        const BFRef<FireTeamAI> team = mFireTeams[i];
        team->Update();
    }
    ShareThreats();
    if (OzeAIMgr::sNudgesMates && !mFireTeams.empty() && !mFireTeams[0]->mAILed) {
        FollowLook();
    }
}

void PlatoonAI::ShareThreats()
{
    constexpr float kInterval = 2;
    for (const BFRef<FireTeamAI>& team : mFireTeams) {
        const HumanAI* const leader = team->GetLeader();
        const Threat* const latest = team->mThreats.GetLatest();
        if (leader && leader->IsAlive() && team->mAlertLevel > FireTeamAI::kCalm && latest &&
            latest->mTime > mLastShareTime + kInterval) {
            ShareThreat(Threat(*latest));
        }
    }
}

void PlatoonAI::ShareThreat(const Threat& threat)
{
    constexpr float kRange = 125;
    mLastShareTime = BFClockMgr::Get()->GetTime();
    for (const BFRef<FireTeamAI>& team : mFireTeams) {
        const HumanAI* const leader = team->GetLeader();
        if (leader && team->mAILed && leader->IsAlive() &&
            BFVector3::DistanceSquared(leader->mPosition, threat.mPosition) < kRange * kRange) {
            Threat hearsay = threat;
            hearsay.mIsHearsay = true;
            hearsay.mHasAttackedUs = false;
            team->AddThreat(hearsay);
        }
    }
}

void PlatoonAI::FollowLook()
{
    constexpr float kPatience = 1, kRange = 100;
    const HumanAI* const player = mFireTeams[0]->GetFirstPlayerMember();
    if (!player) {
        return;
    }
    const SimHuman& human = *player->mSimHuman;
    BFRayCastResult hit;
    BFSimScene::Get()->CastRay({human.GetViewPoint(), human.GetViewDirection()}, hit, kRange, &human,
                               kCrosshairRay);
    const auto* const looked = dynamic_cast<const SimHuman*>(hit.mOwner);
    const std::int32_t mate = looked && looked->mTeam == human.mTeam ? looked->GetObjectID() : -1;
    mLookedAtTime =
        mate >= 0 && mate == mLookedAtHuman ? mLookedAtTime + BFClockMgr::Get()->GetFrameTime() : 0;
    mLookedAtHuman = mate;
    HumanAI* const agent = OzeAIMgr::Get()->FindAgent(mate);
    if (agent && agent->IsAlive() && !agent->IsPlayer() && mLookedAtTime >= kPatience) {
        StepAside(*agent, *player);
    }
}

void PlatoonAI::StepAside(HumanAI& mate, const HumanAI& player) const
{
    constexpr float kStep = 0.8f, kSameWay = 0.8f;
    constexpr int kTries = 4;
    const Behavior* const task = mate.mBehaviors.GetCurrent();
    if ((task && !task->AllowsDiversion()) || mate.IsCurrentBehaviorType(LocationBehavior::kType) ||
        mate.IsSettledAtCoverPoint() || !mate.mRoom) {
        return;
    }
    const NavMesh& mesh = BFSimScene::Get()->GetNavMesh();
    const std::int32_t room = mate.mRoom->GetID();
    const BFVector3 way = (player.mPosition - mate.mPosition).GetNormalized();
    const bool areAligned = std::abs(mate.mForward.Dot(player.mForward)) > kSameWay;
    BFVector3 direction = areAligned ? BFVector3{way.y, -way.x, 0} : -mate.mForward;
    BFVector3 point;
    for (int tries = 0; tries < kTries; ++tries) {
        point = mesh.MoveOntoMesh(mate.mPosition + direction * kStep, room);
        if (NMPathFinder(mesh).CanWalkStraightFrom(room, mate.mPosition, point)) {
            break;
        }
        direction = tries == 1 ? BFVector3{direction.y, -direction.x, 0} : -direction;
    }
    if (mesh.FindNodeContaining(point, room) != kNoNavNode) {
        if (const BFRef<LocationBehavior> step = LocationBehavior::To(point)) {
            mate.mBehaviors.PushFront(step);
        }
    }
}
