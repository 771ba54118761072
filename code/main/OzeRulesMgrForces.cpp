/*
 * Keeps the tree of companies, platoons, fire teams and members, which messages build from the
 * outside in: a unit can only be added to a parent that is already there. Units are addressed by
 * their index at each level, and lookups give null, -1 or 0 when a level doesn't exist. Each
 * member has a mark and a done flag, which the handlers change and the counting methods read.
 * Beside the tree, mTeamPlaces remembers one fire team for each side, and the platoons' column
 * masks tell which machines belong to them and whether a replay is running.
 */
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/FireTeamPosition.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

// Set in every platoon while a replay is recorded or played back.
constexpr std::uint64_t kRecordingBit = 1 << 16, kPlaybackBit = 1 << 17;

// Machine 3 gives 8, for example. A slot without a valid machine gives 0, which matches no mask,
// so the searches below find nothing for it.
std::uint64_t GetMachineBit(std::uint8_t slot)
{
    const std::uint8_t machine = GetMachineOfSlot(slot);
    return machine < kMachineCount ? std::uint64_t(1) << machine : 0;
}

const SimHuman* FindHuman(std::int32_t id) // null for other objects, too
{
    return BFGameObjectMgr::Find<const SimHuman>(id);
}

// Gives the index of the first match, or -1 if there is none.
template <class Units, class IsWanted> int FindIndex(const Units& units, const IsWanted& isWanted)
{
    const auto found = std::ranges::find_if(units, isWanted);
    return found == units.end() ? -1 : int(found - units.begin());
}

// Visits the members of all fire teams in the company, including places that are still empty and
// hold the id -1, so the predicate must cope with those. A null company counts as 0.
template <class IsCounted> int CountMembers(const Company* company, const IsCounted& isCounted)
{
    std::ptrdiff_t count = 0;
    if (company) {
        for (const Platoon& platoon : company->GetPlatoons()) {
            for (const FireTeam& team : platoon.GetFireTeams()) {
                count += std::ranges::count_if(team.GetMembers(), isCounted);
            }
        }
    }
    return int(count);
}

} // namespace

// The five replay messages share one handler, which tells them apart by their id.
void OzeRulesMgr::RegisterForces()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgAddCompany, &R::HandleAddCompany},
        {kMsgAddPlatoon, &R::HandleAddPlatoon},
        {kMsgAddFireTeam, &R::HandleAddFireTeam},
        {kMsgSetTeamMember, &R::HandleSetMember},
        {kMsgRemoveTeamMember, &R::HandleRemoveMember},
        {kMsgSetFireTeamSize, &R::HandleFireTeamSize},
        {kMsgClearMemberMarks, &R::HandleClearMarks},
        {kMsgSetTeamPosition, &R::HandleTeamPosition},
        {kMsgDamage, &R::HandleDamage},
        {kMsgMemberOutOfAction, &R::HandleOutOfAction},
        {kMsgReplayRecordingStarted, &R::HandleReplay},
        {kMsgStopReplayRecording, &R::HandleReplay},
        {kMsgReplayPlaybackStarted, &R::HandleReplay},
        {kMsgReplayPlaybackEnded, &R::HandleReplay},
        {kMsgStopReplayPlayback, &R::HandleReplay},
    };
    RegisterHandlers(*this, kRows);
}

std::uint32_t OzeRulesMgr::GetCompanyCount() const
{
    return std::uint32_t(mCompanies.size());
}

std::uint32_t OzeRulesMgr::GetPlatoonCount(std::uint32_t company) const
{
    const Company* const found = GetCompany(company);
    return found ? std::uint32_t(found->GetPlatoons().size()) : 0;
}

std::uint32_t OzeRulesMgr::GetFireTeamCount(std::uint32_t company, std::uint32_t platoon) const
{
    const Platoon* const found = GetPlatoon(company, platoon);
    return found ? std::uint32_t(found->GetFireTeams().size()) : 0;
}

// The pointer leads into the stored list and isn't a copy, so don't keep it beyond the life of the
// company, which ends at the latest when the mission is reset.
const Company* OzeRulesMgr::GetCompany(std::uint32_t company) const
{
    return company < mCompanies.size() ? &mCompanies[company] : nullptr;
}

const Platoon* OzeRulesMgr::GetPlatoon(std::uint32_t company, std::uint32_t platoon) const
{
    const Company* const found = GetCompany(company);
    return found && platoon < found->GetPlatoons().size() ? &found->GetPlatoons()[platoon] : nullptr;
}

// The way to a fire team that handlers may change; FindFireTeam below is its counterpart for
// reading. Both give null as soon as one of the three levels doesn't exist.
FireTeam* OzeRulesMgr::GetFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team)
{
    Platoon* const found = company < mCompanies.size() ? mCompanies[company].GetPlatoon(platoon) : nullptr;
    return found ? found->GetFireTeam(team) : nullptr;
}

const FireTeam* OzeRulesMgr::FindFireTeam(std::uint32_t company, std::uint32_t platoon,
                                          std::uint32_t team) const
{
    const Platoon* const found = GetPlatoon(company, platoon);
    return found && team < found->GetFireTeams().size() ? &found->GetFireTeams()[team] : nullptr;
}

// Goes from the side to the place stored by HandleTeamPosition, and from there to the AI. Null if
// there is no AI manager.
FireTeamAI* OzeRulesMgr::GetTeamFireTeamAI(std::uint8_t side) const
{
    const UnitPlace& place = GetTeamPlace(side);
    OzeAIMgr* const ai = OzeAIMgr::Get();
    return ai ? ai->GetFireTeamAI(place.mCompany, place.mPlatoon, place.mFireTeam) : nullptr;
}

// An unknown fire team is logged as an error, but a member index past the end quietly gives -1,
// the same as an empty place. Callers can therefore walk over more places than the team has.
std::int32_t OzeRulesMgr::GetTeamMember(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                                        std::uint32_t member) const
{
    const FireTeam* const found = FindFireTeam(company, platoon, team);
    if (!found) {
        BFErrorRecord("OzeRulesMgr::GetTeamMember")
            << "Could not find fireTeam: " << company << ':' << platoon << ':' << team << ':' << member;
        return -1;
    }
    return member < found->GetMembers().size() ? found->GetMembers()[member].objectID : -1;
}

int OzeRulesMgr::FindFlaggedCompany() const
{
    return FindIndex(mCompanies, [](const Company& company) { return company.mIsAllied; });
}

int OzeRulesMgr::FindUnflaggedCompany() const
{
    return FindIndex(mCompanies, [](const Company& company) { return !company.mIsAllied; });
}

// Joins the masks of the company's platoons, so a bit is set if at least one platoon has it in
// this column. An unknown company gives 0.
std::uint64_t OzeRulesMgr::GetCompanyColumnMask(std::uint32_t company, std::uint8_t column) const
{
    std::uint64_t mask = 0;
    if (const Company* const found = GetCompany(company)) {
        for (const Platoon& platoon : found->GetPlatoons()) {
            mask |= platoon.mColumns.at(column);
        }
    }
    return mask;
}

// Returns the first company with the bit of the slot's machine in this column. The bit stands for
// the machine and not for the slot, so slots on the same machine get the same answer.
int OzeRulesMgr::GetPlayerCompanyIndex(std::uint8_t slot, std::uint8_t column) const
{
    for (std::uint32_t company = 0; company < GetCompanyCount(); ++company) {
        if (GetCompanyColumnMask(company, column) & GetMachineBit(slot)) {
            return int(company);
        }
    }
    return -1;
}

// Gives -1 both for an unknown company and for a player without a platoon in it, but only the
// first case is logged.
int OzeRulesMgr::GetPlayerPlatoonIndex(std::uint8_t slot, std::uint32_t company, std::uint8_t column) const
{
    const Company* const found = GetCompany(company);
    if (!found) {
        BFErrorRecord("OzeRulesMgr::GetPlayerPlatoonIndex") << "Can not find company " << company << '\n';
        return -1;
    }
    return FindIndex(found->GetPlatoons(), [&](const Platoon& platoon) {
        return (platoon.mColumns.at(column) & GetMachineBit(slot)) != 0;
    });
}

// An unknown fire team counts as marked, while a member index past the end of a known team
// doesn't.
bool OzeRulesMgr::IsMemberMarked(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                                 std::uint32_t member) const
{
    const FireTeam* const found = FindFireTeam(company, platoon, team);
    return !found || (member < found->GetMembers().size() && found->GetMembers()[member].isMarked);
}

// Counts only the marked members, not all of them. A place that is marked but still empty is
// included.
int OzeRulesMgr::CountCompanyMembers(std::uint32_t company) const
{
    return CountMembers(GetCompany(company), [](const FireTeamMember& member) { return member.isMarked; });
}

int OzeRulesMgr::CountMarkedMembers() const
{
    int count = 0;
    for (std::uint32_t company = 0; company < GetCompanyCount(); ++company) {
        count += CountCompanyMembers(company);
    }
    return count;
}

int OzeRulesMgr::CountCompaniesWithMarked() const
{
    int count = 0;
    for (std::uint32_t company = 0; company < GetCompanyCount(); ++company) {
        // The comparison adds 1 for a company with at least one marked member and 0 for the
        // others.
        count += CountCompanyMembers(company) > 0;
    }
    return count;
}

// Looks at the people themselves and not at the marks: an empty place finds no human and isn't
// counted, and neither is somebody who is dead, outside the world, done or has given up.
int OzeRulesMgr::CountActiveMembers(std::uint32_t company) const
{
    return CountMembers(GetCompany(company), [](const FireTeamMember& member) {
        const SimHuman* const human = FindHuman(member.objectID);
        const HumanAI* const agent = human ? human->GetAgent() : nullptr;
        // A captive is out of action as well but still counts as active. Somebody without an agent
        // can't have given up.
        const bool hasGivenUp =
            agent && agent->IsOutOfAction() && !agent->IsCaptive(); // from fear, not by plan
        return human && !human->IsDead() && human->IsInWorld() && !member.isDone && !hasGivenUp;
    });
}

// Takes the first player-controlled member in the order of company, platoon, fire team and place.
// The result is -1, with an error in the log, if there is nobody.
std::int32_t OzeRulesMgr::DetermineInitialObservee() const
{
    for (const Company& company : mCompanies) {
        for (const Platoon& platoon : company.GetPlatoons()) {
            for (const FireTeam& team : platoon.GetFireTeams()) {
                for (const FireTeamMember& member : team.GetMembers()) {
                    const BFGameObject* const human = BFGameObjectMgr::Instance()->GetObject(member.objectID);
                    // The double negative means that a player controls this human. Empty places
                    // yield no object and are passed over.
                    if (human && !human->IsNotPlayerControlled()) {
                        return member.objectID;
                    }
                }
            }
        }
    }
    BFErrorRecord("OzeRulesMgr::DetermineInitialObservee", 2378) << "Could not figure out who to observe";
    return -1;
}

// Handles messages from the loading of a mission and, later, from the host.

void OzeRulesMgr::HandleAddCompany(const BFGameMessage& message)
{
    BFString name;
    std::uint32_t company = 0;
    bool isAllied = false;
    // Companies are numbered by their order of arrival: the first message makes company 0 and the
    // next one company 1.
    if (message.Read(name, company, isAllied)) {
        mCompanies.emplace_back(name, isAllied);
    }
}

void OzeRulesMgr::HandleAddPlatoon(const BFGameMessage& message)
{
    BFString name;
    std::uint32_t company = 0, platoon = 0;
    if (!message.Read(name, company, platoon)) {
        return;
    }
    if (company < mCompanies.size()) {
        // AddPlatoon accepts only the next free index. In a company without platoons, a request
        // for 1 is logged and dropped, while 0 is taken.
        mCompanies[company].AddPlatoon(platoon, name);
    } else {
        BFErrorRecord("OzeRulesMgr::HandleAddPlatoon") << "Platoon has an illegal company index. \n";
    }
}

void OzeRulesMgr::HandleAddFireTeam(const BFGameMessage& message)
{
    BFString name, combatModel;
    UnitPlace place;
    if (!message.Read(name, place.mCompany, place.mPlatoon, place.mFireTeam, combatModel) ||
        place.mCompany >= mCompanies.size()) {
        return;
    }
    if (Platoon* const platoon = mCompanies[place.mCompany].GetPlatoon(place.mPlatoon)) {
        platoon->AddFireTeam(place.mFireTeam, name);
        // The team is looked up again after the call, and the combat model is fetched only if
        // there is now a team at this index.
        if (FireTeam* const team = platoon->GetFireTeam(place.mFireTeam)) {
            team->mCombatModel = OzeDataMgr::Get()->FindDataFile<AICombatModelFile>(combatModel);
        }
    }
}

FireTeam* OzeRulesMgr::FindFireTeam(const FireTeamPosition& place)
{
    return GetFireTeam(place.mCompany, place.mPlatoon, place.mFireTeam);
}

void OzeRulesMgr::HandleSetMember(const BFGameMessage& message)
{
    BFRef<FireTeamPosition> place;
    bool isMarked = false;
    if (!message.Read(place, isMarked)) {
        return;
    }
    if (FireTeam* const team = FindFireTeam(*place)) {
        // The member gets its place first, so that the mark then goes to the right id. Filling
        // place 2 of an empty team also opens places 0 and 1, which stay empty but are expected to
        // be filled.
        team->SetMember(place->mMember, place->mObjectID);
        team->SetMemberMarked(place->mMember, place->mObjectID, isMarked);
    }
}

void OzeRulesMgr::HandleRemoveMember(const BFGameMessage& message)
{
    BFRef<FireTeamPosition> place;
    if (FireTeam* const team = message.Read(place) ? FindFireTeam(*place) : nullptr) {
        team->RemoveMember(place->mObjectID); // by id, as another member may already have the place
    }
}

void OzeRulesMgr::HandleFireTeamSize(const BFGameMessage& message)
{
    UnitPlace place;
    std::uint32_t count = 0;
    FireTeam* const team =
        message.Read(place.mCompany, place.mPlatoon, place.mFireTeam, count) ? GetFireTeam(place) : nullptr;
    if (team) {
        // Drops the present members and leaves this many empty places, so a count of 5 gives five
        // of them.
        team->ClearMembers(count);
    }
}

void OzeRulesMgr::HandleClearMarks(const BFGameMessage& message)
{
    BFRef<FireTeamPosition> place;
    FireTeam* const team = message.Read(place) ? FindFireTeam(*place) : nullptr;
    // Only the id decides, so the place in the message may be out of date.
    if (FireTeamMember* const member = team ? team->FindMember(place->mObjectID) : nullptr) {
        member->isMarked = member->isDone = false;
    }
}

// Searches by object id: members move up when others leave, but only the host tells them their new place.
// Returns null for people without a fire team.
FireTeamMember* OzeRulesMgr::FindMember(const SimHuman& human)
{
    // The human's mTeam serves as the company index. A negative one becomes a huge unsigned
    // number, for example 4294967295 for -1, and so fails the range check in GetFireTeam.
    FireTeam* const team =
        GetFireTeam(std::uint32_t(human.mTeam), human.mRole.mPlatoon, human.mRole.mFireTeam);
    return team ? team->FindMember(human.GetObjectID()) : nullptr;
}

// Only a death removes the mark. The human must already be dead when this handler runs; a hit that
// was survived changes nothing.
void OzeRulesMgr::HandleDamage(const BFGameMessage& message)
{
    std::int32_t id = -1;
    const SimHuman* const human = message.Get(0, id) ? FindHuman(id) : nullptr;
    if (FireTeamMember* const member = human && human->IsDead() ? FindMember(*human) : nullptr) {
        member->isMarked = false;
    }
}

void OzeRulesMgr::HandleOutOfAction(const BFGameMessage& message)
{
    std::int32_t id = -1;
    const SimHuman* const human = message.Read(id) ? FindHuman(id) : nullptr;
    if (FireTeamMember* const member = human ? FindMember(*human) : nullptr) {
        // The mark stays, so CountMarkedMembers still includes this member while
        // CountActiveMembers no longer does.
        member->isDone = true;
    }
}

void OzeRulesMgr::HandleTeamPosition(const BFGameMessage& message)
{
    std::uint8_t side = 0;
    UnitPlace place;
    // The side must fit the array, but the place isn't compared with the tree. If there is no such
    // fire team, later lookups simply give null.
    if (message.Read(side, place.mCompany, place.mPlatoon, place.mFireTeam) && side < kSideCount) {
        mTeamPlaces[side] = place;
    }
}

// Sets or clears one bit in the players' column of each platoon. The bit also serves as a memory:
// when playback is reported as both stopped and ended, the first message finds it set and ends the
// mission, and the second finds it clear and does nothing more.
void OzeRulesMgr::HandleReplay(const BFGameMessage& message)
{
    const std::uint16_t id = message.GetID();
    const bool isOn = id == kMsgReplayRecordingStarted || id == kMsgReplayPlaybackStarted;
    const bool isRecording = id == kMsgReplayRecordingStarted || id == kMsgStopReplayRecording;
    const std::uint64_t bit = isRecording ? kRecordingBit : kPlaybackBit;
    bool wasOn = false;
    for (Company& company : mCompanies) {
        for (Platoon& platoon : company.GetPlatoons()) {
            std::uint64_t& column = platoon.mColumns[kPlayersTeam];
            // Must be read before the next line changes the column.
            wasOn |= (column & bit) != 0;
            column = isOn ? column | bit : column & ~bit;
        }
    }
    // The end of a recording clears its bit but lets the mission go on.
    if (!isOn && !isRecording && wasOn) { // the replay is over
        PostToLocalSlot(kMsgStageInsertion, 0, -1, "");
        PostToLocalSlot(kMsgCancelSynchTimer); // the next map isn't part of the replay
        EndMission();
    }
}
