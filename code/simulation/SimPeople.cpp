#include "code/simulation/SimPeople.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/data/CharacterGameSetFile.h"
#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/data/ZoneEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr std::int32_t kAllSides = -1, kMercenarySide = 2;

std::int32_t GetGameTime() // in ms; identifies each life of a person who respawns
{
    return std::int32_t(BFClockMgr::Get()->GetTime() * 1000);
}

SetupPosition FindHumanStartLocation(const SetupFileActorEntry& entry)
{
    constexpr float kAboveFloor = 0.02f;
    SetupPosition start = entry.GetRandomStart();
    if (start.mPos.IsZero()) {
        start.mFacing = 0;
    }
    if (BFSimScene::Get()->FindRoomBelow(start.mPos)) {
        start.mPos.z += kAboveFloor;
        return start;
    }
    BFErrorRecord("OzeSimulationMgr::CreateHuman")
        << "Failed to find a valid start location for human! Putting at: " << start.mPos << '\n';
    return entry.GetRandomStart();
}

// In a terrorist hunt started from the menus, the player has chosen the enemies there.
void ChooseEnemies(ActorData& actor)
{
    constexpr auto kHunt = std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    const std::uint32_t chosen = OzeRulesMgr::Get()->mChoice.mEnemies;
    const auto isEnemy = [](ActorSide side) {
        return side >= ActorSide::Terrorist && side <= ActorSide::Mob;
    };
    if (OzeStateMgr::Get()->mMissionKind == kHunt && isEnemy(actor.mSide) && isEnemy(ActorSide(chosen))) {
        actor.mSide = ActorSide(chosen);
    }
}

bool IsMale(const ActorData& actor, const CharacterGameSetFile* character, const SimPeople::Post& post)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsMultiplayer() && post.playerSlot != BFGameObject::kNoSlot) {
        return state.GetPlayer(post.playerSlot).mDetails.mLook.IsPlainCharacter();
    }
    if (!state.IsMultiplayer() && character && character->HasDossier()) {
        return character->mDossier->mIsMale;
    }
    static constexpr std::array kWomen = {"r_osgar",  "r_mirrad",  "e_tamberlay",
                                          "r_hadrel", "e_varkosz", "e_quellin"};
    return std::ranges::none_of(kWomen,
                                [&actor](const char* name) { return actor.mBodyModel.StartsWith(name); });
}

void TellPlace(std::int32_t human, const SimPeople::Post& post, bool isInAction)
{
    const auto position = BFRef<FireTeamPosition>::Take(new FireTeamPosition);
    position->mObjectID = human;
    position->mCompany = post.company;
    position->mPlatoon = post.platoon;
    position->mFireTeam = post.fireTeam;
    position->mMember = post.member;
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetTeamMember, position, isInAction);
}

void BeginAtEase(std::int32_t human) // the player's squad becomes alert in its first AI update
{
    constexpr std::uint32_t kAtEase = 1; // below Alertness::kWary
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetAlertness, human, kAtEase);
}

bool IsSomebodyNear(const BFVector3& point, float distance)
{
    const auto isThere = [&point, distance](const BFRef<OzeSimController>& object) {
        return dynamic_cast<const SimHuman*>(object.Get()) &&
               BFVector3::DistanceSquared(object->GetPosition(), point) < distance * distance;
    };
    return std::ranges::any_of(OzeSimulationMgr::Get()->GetSimObjects(), isThere);
}

} // namespace

int SimPeople::Fail(const char* operation, const char* text, const BFString& name)
{
    BFErrorRecord(std::string("OzeSimulationMgr::") + operation) << text << name << '\n';
    return kNone;
}

bool SimPeople::MayCreate(const char* operation, const char* text, const BFString& name)
{
    if (!IsAuthority(kPlayersTeam)) {
        Fail(operation, text, name);
        return false;
    }
    return true;
}

bool SimPeople::IsFreeForAll()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    return state.IsMultiplayer() && state.GetGameInfo().mGameType == OzeGameInfo::kFreeForAll;
}

const SetupFileZoneEntry* SimPeople::GetStartZone()
{
    const auto zones = OzeDataMgr::Get()->GetActiveMission().mLists.GetInsertionZones(kAllSides);
    return zones.empty() ? nullptr : zones.front();
}

std::int32_t SimPeople::CreateHuman(const SetupFileActorEntry& entry, const Post& post)
{
    const auto& [modelSet, gameSet] = std::pair(entry.mSpawnData.mModelFile, entry.mSpawnData.mGameFile);
    const BFRef<ActorData> actor = OzeDataMgr::Get()->GenerateActorData(modelSet, gameSet);
    if (!actor) {
        return Fail("CreateHuman", "GenerateActorData failed.  ModelSet=", modelSet + ", GameSet=" + gameSet);
    }
    ChooseEnemies(*actor);
    if (post.numberInName > 0) {
        actor->mName += " " + std::to_string(post.numberInName);
    }
    return PlaceHuman(entry, actor, post);
}

std::int32_t SimPeople::CreateHumanMP(const SetupFileActorEntry& entry, OzePlayerLook& look, const Post& post)
{
    const BFRef<ActorData> actor = OzeDataMgr::Get()->GenerateMPActorData(look);
    if (!actor) {
        return Fail("CreateHumanMP",
                    "GenerateMPActorData failed.  ModelSet=", look.mModelSet + ", GameSet=" + look.mGameSet);
    }
    return PlaceHuman(entry, actor, post);
}

std::int32_t SimPeople::PlaceHuman(const SetupFileActorEntry& entry, const BFRef<ActorData>& actor,
                                   const Post& post)
{
    if (!MayCreate("CreateHuman", "Non-server tried to create human: ", entry.mName)) {
        return kNone;
    }
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const auto* const character =
        OzeDataMgr::Get()->FindDataFile<CharacterGameSetFile>(entry.mSpawnData.mGameFile);
    const SetupPosition start = FindHumanStartLocation(entry);
    const std::int32_t time = GetGameTime();
    const auto* const carried =
        post.isOfPlayers ? simulation.FindCarriedHuman(actor->mName, post.playerSlot, post.member) : nullptr;
    const bool isPlayer = post.playerSlot < mPlayers.size();
    std::int32_t id = isPlayer ? mPlayers[post.playerSlot] : kNone;
    if (SimQueries::GetSimHumanFromID(id)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgReusePlayerHuman, id, start.mPos, start.mFacing,
                               post.fireTeam, post.member, time);
    } else {
        id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
        const auto nationality = std::uint32_t(
            character && character->HasDossier() ? character->mDossier->mNationality : Nationality::American);
        const BFRef<BFGameMessage> setup =
            BFGameMessage::Create(kMsgHumanSetup, entry.mName, actor, start.mPos, start.mFacing, post.company,
                                  post.platoon, post.fireTeam, post.member, false, !isPlayer, nationality,
                                  time, IsMale(*actor, character, post), post.playerClass);
        SendMessageToTeamMask1(kPlayersTeam, kMsgCreateGameObject, SimHuman::kClassID, id,
                               std::int8_t(post.machine), post.playerSlot, setup);
    }
    if (isPlayer) {
        mPlayers[post.playerSlot] = id;
    }
    TellPlace(id, post, !carried || !carried->mDamage.mIsDead);
    if (carried) {
        const BFRef<BFGameMessage> wounds = carried->mDamage.CreateMessage(id);
        wounds->Add(carried->mAimLoss);
        SendMessageToTeamMask1(kPlayersTeam, *wounds);
    }
    AttachAgent(id, entry.mName, post);
    if (!isPlayer) {
        BeginAtEase(id);
    }
    if (entry.mHidden || (carried && carried->mDamage.mIsDead)) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgLeaveWorld, id);
    }
    return id;
}

SetupPosition SimPeople::PickStart(const SetupFileSpawnAreaEntry& area)
{
    BFRandom& random = BFRandom::GetShared();
    const auto chosen = std::uint32_t(area.mChosenIndex);
    const SpawnLocation location = chosen < area.mAreas.GetSize() ? area.mAreas[chosen] : SpawnLocation();
    const BFBox box = location.GetBounds();
    SetupPosition start;
    start.mPos = {random.GetFloatInRange(box.min.x, box.max.x), random.GetFloatInRange(box.min.y, box.max.y),
                  box.min.z};
    start.mFacing = location.mFacing;
    SimQueries::SnapToFloor(start.mPos);
    return start;
}

bool SimPeople::CreateHumanFromPool(const SetupFileActorEntry& entry, const BFString& pool, const Post& post)
{
    SimObjectPool* const people = SimObjectPoolMgr::Instance()->FindPoolByName(pool);
    const SimObjectPool::Person* const person = people ? people->TakeFree() : nullptr;
    if (!person) {
        return false;
    }
    SetupPosition start = entry.GetRandomStart();
    if (!BFSimScene::Get()->FindRoomBelow(start.mPos)) {
        BFErrorRecord("OzeSimulationMgr::CreateHuman")
            << "Failed to find a valid start location for human! Putting at 0,0,0.\n";
        start = {};
    }
    person->agent->Reset();
    SendMessageToTeamMask1(kPlayersTeam, kMsgReuseHuman, person->human, people->mGameFile, start.mPos,
                           start.mFacing, post.company, post.platoon, post.fireTeam, post.member, false,
                           GetGameTime());
    const SpawnPool* const origin = OzeDataMgr::Get()->GetActiveMission().mSpawnPools.FindSpawnPool(pool);
    if (origin && !origin->mWeaponFile.IsEmpty()) { // the inventory was lost with the last life
        OzeSimulationMgr::Get()->CreateInventoryForHuman(person->human, origin->mWeaponFile);
    }
    TellPlace(person->human, post, true);
    OzeAIMgr::Get()->SetHumanAI(post.company, post.platoon, post.fireTeam, post.member, *person->agent);
    person->agent->AttachSimHuman();
    BeginAtEase(person->human);
    return true;
}

// Uses the agent waiting at this post, or a new one.
void SimPeople::AttachAgent(std::int32_t human, const BFString& name, const Post& post)
{
    OzeAIMgr& ai = *OzeAIMgr::Get();
    HumanAI* agent = ai.GetHumanAI(post.company, post.platoon, post.fireTeam, post.member);
    if (agent) {
        agent->mSimHumanId = human;
    } else {
        agent = ai.AddHumanAI(post.company, post.platoon, post.fireTeam, post.member, name, human);
    }
    if (agent) {
        agent->AttachSimHuman();
    } else {
        Fail("GetHumanAIForCreateHuman", "Cannot create human AI for human ", name);
    }
}

void SimPeople::BuildInsertionZoneDrawTable()
{
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    const int most = int(mInsertionZones.size());
    const auto count = int(IsFreeForAll() ? lists.CountInsertionZones(kAllSides)
                                          : std::max(lists.CountInsertionZones(OzeRulesMgr::kPlayersSide),
                                                     lists.CountInsertionZones(kMercenarySide)));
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

void SimPeople::FindHumanStartLocationInsertionZone(BFVector3& position, float& heading, std::int32_t side)
{
    constexpr float kBeside = 0.7f, kInReach = 6;
    constexpr int kTries = 10;
    const bool isForAll = IsFreeForAll();
    const SetupFileZoneEntry* zone = BFGameStateMgr::Get()->IsGameMode1() ? GetStartZone() : nullptr;
    const std::vector<SetupFileZoneEntry*> zones =
        OzeDataMgr::Get()->GetActiveMission().mLists.GetInsertionZones(isForAll ? kAllSides : side);
    if (!zone && zones.empty()) {
        BFErrorRecord("OzeSimulationMgr::FindHumanStartLocationInsertionZone")
            << "No insertion zones for MPSide " << side << '\n';
        return;
    }
    const auto draw = [&] {
        const auto drawn = std::size_t(mInsertionZones[mNextInsertionZone]);
        mNextInsertionZone = (mNextInsertionZone + 1) % mInsertionZones.size();
        return zones[drawn % zones.size()];
    };
    zone = zone ? zone : draw();
    int tries = isForAll ? 2 * kTries : kTries; // in free-for-all, first look for a place away from others
    while (zone->GetRandomPosition(position, heading) && --tries > 0 &&
           IsSomebodyNear(position, tries > kTries ? kInReach : kBeside)) {
        zone = isForAll ? draw() : zone;
    }
}

int SimPeople::DeterminePlayer(const SimHuman* human) const
{
    const std::uint8_t slot = human ? human->GetControllerSlot() : kNoPlayerSlot;
    return GetMachineOfSlot(slot) == GetLocalMachine() ? GetPlayerOfSlot(slot) : 255;
}
