#include "code/main/RivObjHostage.h"

#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/FireTeam.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/Announcer.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

bool RivObjHostage::Initialize(const BFGameMessage& setup)
{
    std::uint32_t id = 0;
    std::uint8_t kind = 0;
    std::int32_t script = -1;
    if (!setup.Read(id, kind, script, mPoints)) {
        return false;
    }
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    for (SetupFileSpawnAreaEntry& area : lists.Objects<SetupFileSpawnAreaEntry>()) {
        if (area.mScriptId == script) {
            area.PickRandomIndex();
            mArea = &area;
            return true;
        }
    }
    BFErrorRecord("RivObjHostage::Initialize")
        << "Failed to get SpawnAreaEntry with ScriptID: " << script << '\n';
    return false;
}

void RivObjHostage::Reset()
{
    mHuman = -1;
    mHolder = kNoPlayerSlot;
    mIsAwaited = false;
}

void RivObjHostage::Activate()
{
    Reset();
    mIsAwaited = true;
    if (IsAuthority(kPlayersTeam) && !Spawn()) {
        mIsAwaited = false;
    }
}

bool RivObjHostage::Spawn() const
{
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const UnitPlace& place = rules.GetTeamPlace(OzeRulesMgr::kHostagesSide);
    const BFString& name = mArea->mSpawnData.mSpawnPool;
    const SimObjectPool* const pool = SimObjectPoolMgr::Instance()->FindPoolByName(name);
    const FireTeam* const team = rules.GetFireTeam(place);
    if (!pool || pool->CountFree() == 0 || !team) {
        BFErrorRecord("RivObjHostage::Activate")
            << "Failed to spawn a Hostage because the spawn pool is empty.\n";
        return false;
    }
    SetupFileActorEntry entry;
    entry.mName = name;
    entry.mPositions.Append(SimPeople::PickStart(*mArea));
    const std::uint32_t member = team->FirstEmptyMember();
    if (!SimPeople::CreateHumanFromPool(entry, name,
                                        {place.mCompany, place.mPlatoon, place.mFireTeam, member,
                                         GetLocalMachine(), BFGameObject::kNoSlot})) {
        BFErrorRecord("RivObjHostage::Activate") << " Failed to create hostage from pool: " << name << '\n';
        return false;
    }
    const std::int32_t human = rules.GetTeamMember(place.mCompany, place.mPlatoon, place.mFireTeam, member);
    SendMessageToTeamMask1(kPlayersTeam, kMsgBindRivalryHostage, mIndex, human);
    return true;
}

void RivObjHostage::BindHostage(std::int32_t human)
{
    constexpr std::uint32_t kSpawned = TextId(103, 372), kLabel = TextId(103, 379);
    auto* const hostage = BFGameObjectMgr::Find<SimHuman>(human);
    if (!hostage) {
        return;
    }
    mHuman = human;
    mIsAwaited = false;
    if (hostage->mRole.mActor && BFStrMgr::Get()) {
        hostage->mRole.mActor->mName = BFStrMgr::Get()->GetString(kLabel);
    }
    hostage->mRole.mActorState = HumanRole::kHeldHostage;
    Tell(kSpawned);
}

void RivObjHostage::LetGo() const // notifies the player whom the hostage has followed
{
    if (mHolder != kNoPlayerSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgHostageAttached, mHolder, false);
    }
}

bool RivObjHostage::Update(float)
{
    constexpr std::size_t kRescues = 7;
    if (!IsAuthority(kPlayersTeam)) {
        return false;
    }
    const auto* const hostage = BFGameObjectMgr::Find<SimHuman>(mHuman);
    if (!hostage) {
        return !mIsAwaited;
    }
    const int team = GetTeam(mHolder);
    if (team != OzeGameInfo::kCorvale && team != OzeGameInfo::kMercenaries) {
        return false;
    }
    if (!OzeRulesMgr::Get()->GetGoalZone(std::uint8_t(team)).Contains(hostage->GetPosition())) {
        return false;
    }
    AnnounceCapture(mHolder);
    Reward(mHolder, kRescues, mPoints, "CAPTURED HOSTAGE");
    LetGo();
    SendOut(mHuman);
    return true;
}

void RivObjHostage::OnDone()
{
    if (mHolder != kNoPlayerSlot) {
        QueueObjectiveCue(GetTeam(mHolder) == OzeGameInfo::kCorvale ? ObjectiveCue::HostageRescued
                                                                    : ObjectiveCue::HostageCaptured);
    }
    Reset();
}

ObjectiveCue RivObjHostage::GetStartCue(std::uint8_t slot) const
{
    return GetTeam(slot) == OzeGameInfo::kMercenaries ? ObjectiveCue::HostageAttacked
                                                      : ObjectiveCue::HostageReached;
}

void RivObjHostage::PlayerLeft(std::uint8_t slot)
{
    if (slot == mHolder) {
        mHolder = kNoPlayerSlot;
    }
}

void RivObjHostage::OnKilled(std::int32_t victim, std::int32_t killer)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (victim == mHuman) {
        LetGo();
        CountPoints(state.FindPlayerSlot(killer), PlayerStatistics::kPenalty, std::int32_t(mPoints));
        Reset();
    } else if (victim == state.GetSlotObjectId(mHolder)) {
        mHolder = kNoPlayerSlot;
    }
}

void RivObjHostage::AddMarkers(std::vector<ObjectiveMarker>& markers) const
{
    if (const auto* const hostage = BFGameObjectMgr::Find<SimHuman>(mHuman)) {
        constexpr float kAboveHead = 0.25f;
        markers.push_back({hostage->GetViewPoint() + kAboveHead * OzeGameConstants::kUp,
                           ObjectiveMarker::kHostage, mHolder});
    }
}
