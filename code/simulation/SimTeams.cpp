#include "code/simulation/SimTeams.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr auto kHunt = std::uint32_t(SinglePlayerMissionType::TerroristHunt);

int Fail(const char* operation, const char* text, const BFString& name)
{
    BFErrorRecord(std::string("OzeSimulationMgr::") + operation) << text << name << '\n';
    return -1;
}

bool MayCreate(const char* operation, const char* text, const BFString& name)
{
    if (!IsAuthority(kPlayersTeam)) {
        Fail(operation, text, name);
        return false;
    }
    return true;
}

BFSimRoom* FindRoomUnder(const BFVector3& point)
{
    return BFSimScene::Get()->FindRoomBelow(point, true, 0.1f);
}

SetupPosition FindHumanStartLocation(const SetupFileActorEntry& entry)
{
    constexpr float kAboveFloor = 0.02f;
    SetupPosition start = entry.GetRandomStart();
    if (start.mPos.IsZero()) {
        start.mFacing = 0;
    }
    if (FindRoomUnder(start.mPos)) {
        start.mPos.z += kAboveFloor;
        return start;
    }
    BFErrorRecord("OzeSimulationMgr::CreateHuman")
        << "Failed to find a valid start location for human! Putting at: " << start.mPos << '\n';
    return entry.GetRandomStart();
}

// The only one for a player alone, whatever side it names; null when there is none.
const SetupFileZoneEntry* GetStartZone(const SetupObjectLists& lists)
{
    const std::vector<SetupFileZoneEntry*> zones = lists.GetInsertionZones(-1);
    return zones.empty() ? nullptr : zones.front();
}

// Nobody stands there, nor would one who does be in the leader's way.
bool IsFreeForMate(const BFVector3& point, const SetupFileZoneEntry& zone)
{
    constexpr float kApart = 1;
    const BFVector3 ahead = {std::cos(zone.mFacing), std::sin(zone.mFacing), 0};
    const auto isInTheWay = [&point](const BFRef<OzeSimController>& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        return human && (human->GetPosition() - point).LengthSquared() < kApart * kApart;
    };
    return (point - zone.GetCenter()).Dot(ahead) <= 0 &&
           std::ranges::none_of(OzeSimulationMgr::Get()->GetSimObjects(), isInTheWay);
}

// Beside the player, where there is cover that nobody has taken.
SetupPosition FindSquadStart(const SetupFileZoneEntry& zone, std::vector<BFSimCoverPoint*>& taken)
{
    constexpr float kNearby = 5;
    SetupPosition start;
    start.mFacing = zone.mFacing;
    BFSimRoom* const room = FindRoomUnder(zone.GetCenter());
    const BFSimScene::FoundCover cover =
        room ? BFSimScene::Get()->FindNearestCover(zone.GetCenter(), *room, nullptr, kNearby)
             : BFSimScene::FoundCover{};
    if (cover.point) {
        start.mPos = cover.point->mPosition;
        cover.point->mIsOccupied = true;
        taken.push_back(cover.point);
        return start;
    }
    int tries = 50; // a small zone may be full
    do {
        OzeSimulationMgr::Get()->FindHumanStartLocationInsertionZone(start.mPos, start.mFacing, 1);
    } while (--tries > 0 && !IsFreeForMate(start.mPos, zone));
    return start;
}

// A hunt from the menus is for those whom the player has chosen there.
void ChooseEnemies(ActorData& actor)
{
    const std::uint32_t chosen = OzeRulesMgr::Get()->mChoice.mEnemies;
    const auto isEnemy = [](ActorSide side) {
        return side >= ActorSide::Terrorist && side <= ActorSide::Mob;
    };
    if (OzeStateMgr::Get()->mMissionKind == kHunt && isEnemy(actor.mSide) && isEnemy(ActorSide(chosen))) {
        actor.mSide = ActorSide(chosen);
    }
}

// The agent who waits at this post, or a new one.
bool AttachAgent(std::int32_t human, const BFString& name, const SimTeams::Post& post)
{
    OzeAIMgr& ai = *OzeAIMgr::Get();
    HumanAI* agent = ai.GetHumanAI(post.company, post.platoon, post.fireTeam, post.member);
    if (agent) {
        agent->mSimHumanId = human;
    } else {
        agent = ai.AddHumanAI(post.company, post.platoon, post.fireTeam, post.member, name, human);
    }
    if (!agent) {
        Fail("CreateHuman", "Cannot create human AI for human ", name);
        return false;
    }
    agent->AttachSimHuman(false);
    return true;
}

} // namespace

int SimTeams::CreateCompany(const SetupFileCompanyEntry& entry, const SetupObjectLists& lists)
{
    if (!MayCreate("CreateCompany", "Non-server tried to create company: ", entry.mName)) {
        return kNone;
    }
    const std::uint32_t index = OzeRulesMgr::Get()->GetCompanyCount();
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddCompany, entry.mName, index, entry.mAllied,
                           entry.mMultiplayerCompany);
    if (!OzeAIMgr::Get()->AddCompany(index, entry.mName)) {
        return Fail("CreateCompany", "Could not create company AI for company ", entry.mName);
    }
    for (const std::int32_t id : entry.mPlatoonIds) {
        const auto* const platoon = lists.Find<SetupFilePlatoonEntry>(id);
        if (platoon && CreatePlatoon(*platoon, lists, index) == kNone) {
            return Fail("CreateCompany", "Could not create platoon ", platoon->mName);
        }
    }
    return int(index);
}

int SimTeams::CreatePlatoon(const SetupFilePlatoonEntry& entry, const SetupObjectLists& lists,
                            std::uint32_t company)
{
    if (!MayCreate("CreatePlatoon", "Non-server tried to create platoon: ", entry.mName)) {
        return kNone;
    }
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const std::uint32_t index = rules.GetPlatoonCount(company);
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddPlatoon, entry.mName, company, index,
                           entry.mMultiplayerPlatoon);
    if (!OzeAIMgr::Get()->AddPlatoon(company, index, entry.mName)) {
        return Fail("CreatePlatoon", "Could not create platoon AI for platoon ", entry.mName);
    }
    const bool isLedByAI = company != rules.GetTeamPlace(OzeRulesMgr::kPlayersSide).mCompany;
    for (const std::int32_t id : entry.mTeamIds) {
        const auto* const team = lists.Find<SetupFileTeamEntry>(id);
        if (team && CreateTeam(*team, lists, company, index, isLedByAI) == kNone) {
            return Fail("CreatePlatoon", "Could not create fire team ", team->mName);
        }
    }
    return int(index);
}

int SimTeams::CreateTeam(const SetupFileTeamEntry& entry, const SetupObjectLists& lists,
                         std::uint32_t company, std::uint32_t platoon, bool isLedByAI)
{
    if (!MayCreate("CreateTeam", "Non-server tried to create team: ", entry.mName)) {
        return kNone;
    }
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const std::uint32_t index = rules.GetFireTeamCount(company, platoon);
    OzeDataMgr::Get()->ShareDataFile(entry.mAICombatModelFile);
    SendMessageToTeamMask1(kPlayersTeam, kMsgAddFireTeam, entry.mName, company, platoon, index,
                           entry.mAICombatModelFile);
    FireTeamAI* const team = OzeAIMgr::Get()->AddFireTeam(company, platoon, index, entry.mName);
    if (!team) {
        return Fail("CreateTeam", "Could not create fire team AI for team ", entry.mName);
    }
    team->mAILed = isLedByAI;
    Post post = {company, platoon, index, 0, GetLocalMachine(), BFGameObject::kNoSlot};
    for (const std::int32_t id : entry.mActorIds) {
        const auto* const actor = lists.Find<SetupFileActorEntry>(id);
        if (!actor || (actor->mSpawnData.mDifficulty & rules.mDifficultyLevel) == 0) {
            continue;
        }
        if (CreateHuman(*actor, post) == kNone) {
            return Fail("CreateTeam", "Could not create human ", actor->mName);
        }
        ++post.member;
    }
    if (entry.HasPlan()) {
        OzeScriptMgr::Get()->BuildFireTeamAIPlan(*team, lists, *entry.mPlanId);
    }
    return int(index);
}

void SimTeams::CreateMissionSpecificCompanies(const SetupObjectLists& lists)
{
    for (const SetupFileCompanyEntry& company : lists.Objects<SetupFileCompanyEntry>()) {
        if (CreateCompany(company, lists) == kNone) {
            Fail("CreateMissionSpecificCompanies", "Could not create company ", company.mName);
        }
    }
}

bool SimTeams::CreatePlayerControlledTeam(UnitPlace& place, bool isFriendly)
{
    constexpr const char* kName = "CreatePlayerControlledTeam";
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const SetupObjectLists none;
    int company = isFriendly ? rules.FindFlaggedCompany() : rules.FindUnflaggedCompany();
    if (place.mCompany == UnitPlace::kNone) {
        if (company == kNone) {
            SetupFileCompanyEntry entry;
            entry.mName = "Friendly";
            entry.mAllied = isFriendly;
            company = CreateCompany(entry, none);
        }
        if (company == kNone) {
            Fail(kName, "Could not create company ", "Friendly");
            return false;
        }
        place.mCompany = std::uint32_t(company);
    }
    SetupFilePlatoonEntry platoon;
    platoon.mName = "CorvalePlatoon";
    const int platoonIndex = CreatePlatoon(platoon, none, place.mCompany);
    if (platoonIndex == kNone) {
        Fail(kName, "Could not create platoon ", platoon.mName);
        return false;
    }
    place.mPlatoon = std::uint32_t(platoonIndex);
    SetupFileTeamEntry team;
    team.mName = "Corvale";
    const int teamIndex = CreateTeam(team, none, place.mCompany, place.mPlatoon, false);
    place.mFireTeam = std::uint32_t(teamIndex);
    if (teamIndex == kNone) {
        Fail(kName, "Could not create team: ", team.mName);
        return false;
    }
    return true;
}

void SimTeams::CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    const std::size_t chosen = state.mMissionKind == kHunt ? choice.mSquadSize : state.mSquadSize;
    const std::size_t size = choice.mIsAlone ? 1 : std::min(chosen, mission.mCorvaleTeam.size());
    const SetupFileZoneEntry* const zone = GetStartZone(mission.mLists);
    std::vector<BFSimCoverPoint*> taken;
    for (std::size_t i = 0; i < size; ++i) {
        const CorvaleTeamSlot& slot = mission.mCorvaleTeam[i];
        if (slot.mModelFile.IsEmpty()) {
            continue;
        }
        SetupFileActorEntry entry;
        entry.mVeskId = std::int32_t(i) + 4;
        entry.mName = "CorvaleMember " + std::to_string(i);
        entry.mSpawnData.mGameFile = slot.mGameFile;
        entry.mSpawnData.mModelFile = slot.mModelFile;
        if (zone) {
            SetupPosition start;
            start.mPos = zone->GetCenter();
            start.mFacing = zone->mFacing;
            entry.mPositions.Append(i == 0 ? start : FindSquadStart(*zone, taken));
        }
        const bool isPlayer = i == 0 || (i == 1 && state.TestFlags(BFGameStateMgr::kSplitScreen));
        const std::uint8_t machine = GetLocalMachine();
        const Post post = {place.mCompany,  place.mPlatoon,
                           place.mFireTeam, std::uint32_t(i),
                           machine,         isPlayer ? std::uint8_t(2 * machine + i) : BFGameObject::kNoSlot};
        const std::int32_t id = CreateHuman(entry, post);
        if (id == kNone) {
            Fail("CreateCorvaleTeamSinglePlayer", "Failed to create Corvale member: ", std::to_string(i));
            continue;
        }
        OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
        simulation.CreateInventoryFromLoadout(id, simulation.GetSquadLoadout(i));
    }
    for (BFSimCoverPoint* const point : taken) { // from now on they walk
        point->mIsOccupied = false;
    }
}

std::int32_t SimTeams::CreateHuman(const SetupFileActorEntry& entry, const Post& post)
{
    const auto& [modelSet, gameSet] = std::pair(entry.mSpawnData.mModelFile, entry.mSpawnData.mGameFile);
    const BFRef<ActorData> actor = OzeDataMgr::Get()->GenerateActorData(modelSet, gameSet);
    if (!actor) {
        return Fail("CreateHuman", "GenerateActorData failed.  ModelSet=", modelSet + ", GameSet=" + gameSet);
    }
    ChooseEnemies(*actor);
    if (!MayCreate("CreateHuman", "Non-server tried to create human: ", entry.mName)) {
        return kNone;
    }
    const SetupPosition start = FindHumanStartLocation(entry);
    const auto* const character = OzeDataMgr::Get()->FindDataFile<CharacterGameSetFile>(gameSet);
    const bool hasDossier = character && character->HasDossier();
    const auto nationality =
        std::uint32_t(hasDossier ? character->mDossier->mNationality : Nationality::American);
    const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
    const BFRef<BFGameMessage> setup = BFGameMessage::Create(
        kMsgHumanSetup, entry.mName, actor, start.mPos, start.mFacing, post.company, post.platoon,
        post.fireTeam, post.member, false, post.playerSlot == BFGameObject::kNoSlot, nationality,
        std::int32_t(BFClockMgr::Get()->GetTime() * 1000), !hasDossier || character->mDossier->mIsMale, 0u);
    SendMessageToTeamMask1(kPlayersTeam, kMsgCreateGameObject, SimHuman::kClassID, id,
                           std::int8_t(post.machine), post.playerSlot, setup);

    const auto position = BFRef<FireTeamPosition>::Take(new FireTeamPosition);
    position->mObjectID = id;
    position->mCompany = post.company;
    position->mPlatoon = post.platoon;
    position->mFireTeam = post.fireTeam;
    position->mMember = post.member;
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamMember, position, true);
    if (!AttachAgent(id, entry.mName, post)) {
        return kNone;
    }
    if (!entry.mSpawnData.mWeaponFile.IsEmpty()) {
        OzeSimulationMgr::Get()->CreateInventoryForHuman(id, entry.mSpawnData.mWeaponFile);
    }
    if (entry.mHidden) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgLeaveWorld, id);
    }
    return id;
}

void SimTeams::BuildInsertionZoneDrawTable()
{
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    const int most = int(mInsertionZones.size());
    const int count = int(std::max(lists.CountInsertionZones(1), lists.CountInsertionZones(2)));
    for (int i = 0; i < most; ++i) {
        mInsertionZones[std::size_t(i)] = i % std::clamp(count, 1, most);
    }
    BFRandom& random = OzeSimulationMgr::Get()->GetRandom();
    for (int left = most - 1; left > 0; --left) {
        std::swap(mInsertionZones[std::size_t(left)],
                  mInsertionZones[std::size_t(random.GetIntInRange(0, left))]);
    }
    mNextInsertionZone = 0;
}

void SimTeams::FindHumanStartLocationInsertionZone(BFVector3& position, float& heading, std::int32_t side)
{
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    if (const SetupFileZoneEntry* const zone =
            BFGameStateMgr::Get()->IsGameMode1() ? GetStartZone(lists) : nullptr) {
        zone->GetRandomPosition(position, heading);
        return;
    }
    const std::vector<SetupFileZoneEntry*> zones = lists.GetInsertionZones(side);
    if (zones.empty()) {
        BFErrorRecord("OzeSimulationMgr::FindHumanStartLocationInsertionZone")
            << "No insertion zones for MPSide " << side << '\n';
        return;
    }
    const auto drawn = std::size_t(mInsertionZones[mNextInsertionZone]);
    mNextInsertionZone = (mNextInsertionZone + 1) % mInsertionZones.size();
    zones[drawn % zones.size()]->GetRandomPosition(position, heading);
}

int SimTeams::DeterminePlayer(const SimHuman* human) const
{
    const int player = human ? human->GetControllerSlot() - 2 * GetLocalMachine() : -1;
    return player == 0 || player == 1 ? player : 255;
}
