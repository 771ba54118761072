/*
 * Keeps two parallel sets of 64-bit masks for each rules team, one with a bit per machine and one
 * with a bit per player slot, both split into four groups. Messages about joining, leaving,
 * connecting and disconnecting change the masks, and the getters hand them out for addressing.
 * Slots 2m and 2m + 1 share machine m, so when one slot leaves, the machine's bit stays while the
 * partner slot is still in the group. The constructor stores the instance in a pointer, through
 * which the free functions answer for the local machine.
 */
#include "common/code/framework/BFGameRulesMgr.h"

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

BFGameRulesMgr* gRulesMgr = nullptr;

// The one must be 64 bits wide before the shift, as slots go up to 35 and a 32-bit int is too
// narrow.
constexpr std::uint64_t Bit(int index)
{
    return std::uint64_t(1) << index;
}
constexpr std::uint64_t SlotsOf(std::uint8_t machine)
{
    return Bit(GetSlotOfMachine(machine)) | Bit(GetSlotOfMachine(machine, 1));
}

// Reads and checks the slot, team and kind of a join or leave, which may come from another machine.
bool ReadMembership(const BFGameMessage& message, std::uint8_t& slot, std::uint8_t& team, std::uint8_t& kind)
{
    if (!message.Read(slot, team, kind)) {
        return false;
    }
    // The values later serve as array indexes and shift counts, so slots must be 0 to 35, teams 0
    // to 5 and kinds 0 to 3.
    const bool isPossible =
        slot < kPlayerSlotCount && team < kRulesTeamCount && kind <= BFGameRulesMgr::kOthers;
    return isPossible || message.Refuse();
}

bool ReadMachine(const BFGameMessage& message, std::int8_t& machine)
{
    return message.Read(machine) && ((machine >= 0 && machine < kMachineCount) || message.Refuse());
}

} // namespace

std::uint8_t GetLocalMachine()
{
    return gRulesMgr ? gRulesMgr->GetLocalMachine() : BFGameMessage::kNoMachine;
}

std::uint8_t GetOwnSlot(std::uint8_t player)
{
    return GetSlotOfMachine(GetLocalMachine(), player);
}

bool IsAuthority(std::uint8_t team)
{
    return gRulesMgr && gRulesMgr->GetLocalMachine() == gRulesMgr->GetAuthority(team);
}

BFGameRulesMgr* BFGameRulesMgr::Get()
{
    return gRulesMgr;
}

BFGameRulesMgr::BFGameRulesMgr()
{
    gRulesMgr = this;
    BFGameRulesMgr::ResetTables();
}

BFGameRulesMgr::~BFGameRulesMgr()
{
    gRulesMgr = nullptr;
}

int BFGameRulesMgr::Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                               std::uint32_t oldestVersion)
{
    if (const int status = BFRunnable::Initialize(); status != 0) {
        return status;
    }
    mName = name;
    mGameID = gameID;
    mVersion = version;
    mOldestVersion = oldestVersion;
    // The qualified name skips overrides, so this resets the base tables alone, whereas
    // HandleReset also reaches those of a derived class.
    BFGameRulesMgr::ResetTables();
    return 0;
}

void BFGameRulesMgr::ResetTables()
{
    mLocalMachine = 0;
    mAuthority = {};
    mMachines.fill({1, 1, 1, 0}); // the host alone, in every team
    mSlots = mMachines;
}

// Moves this machine to a new number; one that is out of range changes nothing. The machine then
// belongs to the whole game, and a client enters other teams through HandleJoin. Going from 0 to 3
// with a split screen makes the local masks of the whole game 0b1000 for machines and 0b11000000
// for slots.
void BFGameRulesMgr::SetLocalMachine(std::uint8_t machine, bool splitScreen)
{
    if (machine >= kMachineCount) {
        return;
    }
    // Has to run before mLocalMachine changes, because it clears the bits of the old number.
    for (std::size_t team = 0; team < kRulesTeamCount; ++team) {
        mMachines[team][kLocal] &= ~Bit(mLocalMachine);
        mMachines[team][kMembers] &= ~Bit(mLocalMachine);
        mSlots[team][kMembers] &= ~SlotsOf(mLocalMachine);
        mSlots[team][kLocal] = 0;
    }
    mLocalMachine = machine;
    mMachines[0][kMembers] |= Bit(machine);
    mMachines[0][kLocal] = Bit(machine);
    const std::uint64_t slots = splitScreen ? SlotsOf(machine) : Bit(GetSlotOfMachine(machine));
    mSlots[0][kLocal] |= slots;
    mSlots[0][kMembers] |= slots;
    if (machine == 0) { // the host is in every team
        for (std::size_t team = 0; team < kRulesTeamCount; ++team) {
            for (const Group group : {kLocal, kMembers, kAuthority}) {
                mMachines[team][group] |= 1;
                mSlots[team][group] |= slots;
            }
        }
    }
}

std::uint8_t BFGameRulesMgr::GetAuthority(std::uint8_t team) const
{
    return mAuthority.at(team);
}

std::uint64_t BFGameRulesMgr::GetMachineMask(std::uint8_t team, Group group) const
{
    return mMachines.at(team)[group];
}

std::uint64_t BFGameRulesMgr::GetSlotMask(std::uint8_t team, Group group) const
{
    return mSlots.at(team)[group];
}

std::uint64_t BFGameRulesMgr::GetTeamMask(std::uint8_t, std::uint8_t kind, std::uint8_t team) const
{
    const bool narrower = (kind >= 1 && kind <= 3) || kind == 255; // groups that only OzeRulesMgr knows
    return narrower ? 0 : GetSlotMask(team, kMembers);
}

std::uint64_t BFGameRulesMgr::GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool) const
{
    return GetTeamMask(slot, kind, kTalkTeam);
}

// Replaces the authority and also takes the old one out of the team's members. If it goes from 0
// to 2 while the host is alone in the team, the members go from 0b001 to 0b100. Slot masks are
// left to SetSlotAuthority.
void BFGameRulesMgr::SetTeamAuthority(std::uint8_t machine, std::uint8_t team)
{
    std::array<std::uint64_t, 4>& masks = mMachines.at(team);
    masks[kAuthority] &= ~Bit(mAuthority[team]);
    masks[kMembers] &= ~Bit(mAuthority[team]);
    mAuthority[team] = machine;
    masks[kAuthority] = Bit(machine);
    masks[kMembers] |= Bit(machine); // restores the bit if the authority stays the same
    masks[kOthers] &= ~Bit(machine);
}

// A first player's slot starts a new authority mask and a second player's slot adds to it, so
// order matters: 4 then 5 gives 0b110000, but 5 then 4 leaves 0b010000.
void BFGameRulesMgr::SetSlotAuthority(std::uint8_t slot, std::uint8_t team)
{
    std::array<std::uint64_t, 4>& masks = mSlots.at(team);
    if (GetPlayerOfSlot(slot) == 0) {
        masks[kAuthority] = 0;
    }
    masks[kAuthority] |= Bit(slot);
    masks[kMembers] |= Bit(slot);
    mSlots[0][kAuthority] |= Bit(slot);
    masks[kOthers] &= ~Bit(slot);
}

std::int8_t BFGameRulesMgr::SetTeamPassword(std::size_t entry, std::string_view text)
{
    Password& password = mPasswords.at(entry);
    password.accepted = true;
    password.text = text;
    return 0;
}

bool BFGameRulesMgr::CheckTeamPassword(std::size_t entry, std::string_view text) const
{
    return entry < mPasswords.size() && mPasswords[entry].text == text;
}

int BFGameRulesMgr::InitHandlers()
{
    static constexpr BFHandlerRow<BFGameRulesMgr> kRows[] = {
        {kMsgResetSession, &BFGameRulesMgr::HandleReset}, // late: other handlers still need the old teams
        {kMsgSlotJoinsTeam, &BFGameRulesMgr::HandleJoin, 100},
        {kMsgSlotLeavesTeam, &BFGameRulesMgr::HandleLeave, 100},
        {kMsgMachineConnected, &BFGameRulesMgr::HandleMachineJoined, 100},
        {kMsgMachineGone, &BFGameRulesMgr::HandleMachineGone, 100},
    };
    return RegisterHandlers(*this, kRows);
}

void BFGameRulesMgr::HandleReset(const BFGameMessage&)
{
    ResetTables();
}

void BFGameRulesMgr::HandleJoin(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0, kind = 0;
    if (!ReadMembership(message, slot, team, kind)) {
        return;
    }
    const std::uint8_t machine = GetMachineOfSlot(slot);
    if (kind != kAuthority) {
        mMachines[team][kOthers] |= Bit(machine);
        mSlots[team][kOthers] |= Bit(slot);
        mMachines[0][kOthers] |= Bit(machine);
        mSlots[0][kOthers] |= Bit(slot);
    } else if (machine == 0) {
        SetTeamAuthority(0, team);
        SetSlotAuthority(slot, team);
    } else {
        // mAuthority doesn't change here, so IsAuthority still goes by the machine that was stored
        // before.
        mMachines[team][kAuthority] |= Bit(machine);
        mSlots[team][kAuthority] |= Bit(slot);
    }
    mMachines[team][kMembers] |= Bit(machine);
    mSlots[team][kMembers] |= Bit(slot);
    // The slot has to enter the whole game here, because HandleMachineJoined sets the machine's
    // bit but no slots.
    mSlots[0][kMembers] |= Bit(slot);
    if (machine == mLocalMachine) {
        mMachines[team][kLocal] = Bit(machine);
        mSlots[team][kLocal] |= Bit(slot);
    }
}

void BFGameRulesMgr::HandleLeave(const BFGameMessage& message)
{
    std::uint8_t slot = 0, team = 0, kind = 0;
    if (!ReadMembership(message, slot, team, kind)) {
        return;
    }
    const std::uint8_t machine = GetMachineOfSlot(slot);
    if (kind == kMembers) {
        // The partner is checked in each group separately. If slots 4 and 5 are both in a group
        // and 4 leaves, 0b110000 becomes 0b100000, and bit 5 keeps machine 2 in that group.
        for (std::size_t group = 0; group < 4; ++group) {
            mSlots[team][group] &= ~Bit(slot);
            if (!(mSlots[team][group] & Bit(GetPartnerSlot(slot)))) {
                mMachines[team][group] &= ~Bit(machine);
            }
        }
        return;
    }
    // Leaving in any other role ends that role alone, so the slot's bit in kMembers stays.
    mSlots[team][kind] &= ~Bit(slot);
    if (mSlots[team][kind] & Bit(GetPartnerSlot(slot))) {
        return; // the machine stays for its other player
    }
    // The host takes over from an authority that leaves. If machine 2 is the authority and slot 4
    // leaves as kAuthority, mAuthority becomes 0 and both authority masks become 1.
    if (machine == mAuthority[team]) {
        SetTeamAuthority(0, team);
        SetSlotAuthority(0, team);
    }
    mMachines[team][kind] &= ~Bit(machine);
}

void BFGameRulesMgr::HandleMachineJoined(const BFGameMessage& message)
{
    if (std::int8_t machine = 0; ReadMachine(message, machine)) {
        mMachines[0][kMembers] |= Bit(machine);
    }
}

void BFGameRulesMgr::HandleMachineGone(const BFGameMessage& message)
{
    std::int8_t machine = 0;
    if (!ReadMachine(message, machine)) {
        return;
    }
    const std::uint8_t first = GetSlotOfMachine(std::uint8_t(machine));
    for (const std::uint8_t slot : {first, GetPartnerSlot(first)}) {
        for (std::uint8_t team = 0; team < kRulesTeamCount; ++team) {
            // Membership must be read before the masks are cleared below, or no leave message
            // would be posted.
            if (mSlots[team][kMembers] & Bit(slot)) {
                PostMessageToTeamMask0(kWholeGameTeam, kMsgSlotLeavesTeam, slot, team, kMembers);
            }
        }
    }
    // Also covers a machine that connected but has no slot in a team, for which the loop above
    // posts nothing.
    for (std::size_t team = 0; team < kRulesTeamCount; ++team) {
        for (std::size_t group = 0; group < 4; ++group) {
            mMachines[team][group] &= ~Bit(machine);
            mSlots[team][group] &= ~SlotsOf(std::uint8_t(machine));
        }
    }
}
