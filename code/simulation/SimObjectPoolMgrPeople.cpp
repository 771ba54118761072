// Pools of people.
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/SpawnPoolSet.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

void AddPerson(SimObjectPool& pool, std::int32_t human)
{
    const auto agent = BFRef<HumanAI>::Take(new HumanAI(BFString("PoolHuman:") + pool.mName, human));
    pool.mPeople.push_back({agent, human});
}

} // namespace

SimObjectPool* SimObjectPoolMgr::FindPoolByName(const BFString& name)
{
    const auto pool = std::ranges::find(mPeople, name, &SimObjectPool::mName);
    return pool == mPeople.end() ? nullptr : &*pool;
}

HumanAI* SimObjectPoolMgr::FindAgentByObjectID(std::int32_t human) const
{
    for (const SimObjectPool& pool : mPeople) {
        const auto person = std::ranges::find(pool.mPeople, human, &SimObjectPool::Person::human);
        if (person != pool.mPeople.end()) {
            return person->agent.Get();
        }
    }
    return nullptr;
}

void SimObjectPoolMgr::CreateSpawnPool(const SpawnPool& entry)
{
    if (!IsAuthority(kPlayersTeam)) {
        return;
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgCreateSpawnPool, entry.mName, entry.mSize);
    if (SimObjectPool* const pool = FindPoolByName(entry.mName)) {
        pool->mGameFile = entry.mGameFile;
    }
    for (int i = 0; i < entry.mSize; ++i) {
        const BFRef<ActorData> actor =
            OzeDataMgr::Get()->GenerateActorData(entry.mModelFile, entry.mGameFile);
        if (!actor) {
            return; // the data manager has logged the reason
        }
        SendMessageToTeamMask1(kPlayersTeam, kMsgAddPoolHuman, entry.mName,
                               BFGameObjectMgr::Instance()->AllocateObjectIndex(), BFRef<BFStreamable>(actor),
                               entry.mWeaponFile);
    }
}

void SimObjectPoolMgr::HandleCreateSpawnPool(const BFGameMessage& message)
{
    if (BFString name; message.Read(name)) {
        mPeople.emplace_back(name, std::uint16_t(mPeople.size()));
    }
}

void SimObjectPoolMgr::HandleAddPoolHuman(const BFGameMessage& message)
{
    BFString name, weapons;
    std::int32_t id = -1;
    BFRef<ActorData> actor;
    SimObjectPool* const pool = message.Read(name, id, actor, weapons) ? FindPoolByName(name) : nullptr;
    if (!pool) {
        return;
    }
    constexpr std::uint32_t kNone = HumanRole::kNone;
    const BFRef<BFGameMessage> setup =
        BFGameMessage::Create(kMsgHumanSetup, BFString("PoolActor: ") + name, BFRef<BFStreamable>(actor),
                              BFVector3(), 0.0f, kNone, kNone, kNone, kNone, true);
    PostToLocalSlot(kMsgCreateGameObject, SimHuman::kClassID, id,
                    std::int8_t(BFGameRulesMgr::Get()->GetAuthority(kPlayersTeam)), BFGameObject::kNoSlot,
                    BFRef<BFStreamable>(setup));
    auto* const human = BFGameObjectMgr::Find<SimHuman>(id);
    if (!human) {
        return;
    }
    human->mPoolID = pool->mID;
    if (!weapons.IsEmpty()) {
        OzeSimulationMgr::Get()->CreateInventoryForHuman(id, weapons);
    }
    AddPerson(*pool, id);
}

// Makes the person available for another life.
void SimObjectPoolMgr::TakeBack(const SimHuman& human)
{
    const std::int32_t id = human.GetObjectID();
    if (human.IsInWorld()) {
        PostToLocalSlot(kMsgLeaveWorld, id); // leaving the world calls this function again
        return;
    }
    const HumanRole& role = human.mRole;
    HumanAI* const agent = FindAgentByObjectID(id);
    OzeAIMgr* const ai = IsAuthority(kPlayersTeam) ? OzeAIMgr::Get() : nullptr;
    if (ai && ai->GetHumanAIForSimHuman(&human) == agent) {
        ai->RemoveHumanAI(std::uint32_t(human.mTeam), role.mPlatoon, role.mFireTeam, role.mMember);
    } else if (ai && agent) { // someone else has taken their place by now
        ai->BroadcastHumanAIToCompanies(*agent);
        agent->mFireTeam = nullptr;
    }
    const auto position = BFRef<FireTeamPosition>::Take(new FireTeamPosition);
    position->mObjectID = id;
    position->mCompany = std::uint32_t(human.mTeam);
    position->mPlatoon = role.mPlatoon;
    position->mFireTeam = role.mFireTeam;
    position->mMember = role.mMember;
    PostToLocalSlot(kMsgRemoveTeamMember, BFRef<BFStreamable>(position));
}

void SimObjectPoolMgr::WritePeople(std::ostream& out) const
{
    BehaviorStream stream(out);
    WriteBytes(out, std::int32_t(mPeople.size()));
    for (const SimObjectPool& pool : mPeople) {
        pool.mName.WriteBin(out);
        WriteBytes(out, pool.mID);
        WriteBytes(out, std::int32_t(pool.mNext));
        pool.mGameFile.WriteBin(out);
        WriteBytes(out, std::int32_t(pool.mPeople.size()));
        for (const SimObjectPool::Person& person : pool.mPeople) {
            person.agent->Exchange(stream);
            WriteBytes(out, person.human);
        }
    }
}

void SimObjectPoolMgr::ReadPeople(std::istream& in)
{
    constexpr std::size_t kSmallestPool = 18;
    BehaviorStream stream(in);
    mPeople.clear();
    for (std::uint32_t count = ReadCount(in, kSmallestPool); count > 0; --count) {
        SimObjectPool pool("", 0);
        pool.mName.ReadBin(in);
        ReadBytes(in, pool.mID);
        pool.mNext = ReadBytes<std::uint32_t>(in);
        pool.mGameFile.ReadBin(in);
        for (std::uint32_t people = ReadCount(in, sizeof(std::int32_t)); people > 0; --people) {
            const auto agent = BFRef<HumanAI>::Take(new HumanAI);
            agent->Exchange(stream);
            pool.mPeople.push_back({agent, ReadBytes<std::int32_t>(in)});
        }
        mPeople.push_back(std::move(pool));
    }
}
