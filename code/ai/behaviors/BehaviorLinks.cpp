/*
 * Saves and restores the pointers between an issuer and its delegate, which may be run by
 * different units. Writing searches the teams and their members for the linked behaviour and
 * stores its owner with its pre-order index. Reading can't look it up yet, because its unit may
 * not have been loaded, so the records wait in sPending. ResolveBehaviorLinks must run after all
 * units have been read; it turns the records back into pointers and empties the queue.
 */
#include "code/ai/behaviors/BehaviorLinks.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFBinaryStream.h"

#include <array>

namespace {

struct BehaviorLinkRecord {
    bool isByAgent = false;
    std::array<std::int32_t, 3> owner{}; // object id of a person, or the indices of a fire team
    std::int32_t position = -1;
};

struct PendingLink {
    BFRef<Behavior> behavior;
    BehaviorLinkRecord record;
    bool isIssuer;
};
std::vector<PendingLink> sPending; // links to resolve once the game has loaded

bool FindOwner(const Behavior& behavior, BehaviorLinkRecord& record)
{
    // The visitor returns nothing and so can't end the visit. The flag also protects the result:
    // FindPreorderIndex resets record.position at the start of a search, so searching on after a
    // hit would overwrite it.
    bool isFound = false;
    OzeAIMgr::Get()->VisitTeams([&](const FireTeamAI& team) {
        if (!isFound && team.mBehaviors.FindPreorderIndex(behavior, record.position)) {
            record.owner = {team.mIndex, team.mPlatoonIndex, team.mCompanyIndex};
            isFound = true;
        }
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            if (!isFound && member->mBehaviors.FindPreorderIndex(behavior, record.position)) {
                record.isByAgent = true;
                record.owner[0] = member->mSimHumanId;
                isFound = true;
            }
        }
    });
    return isFound;
}

AIUnit* FindUnit(const BehaviorLinkRecord& record)
{
    const auto& [first, platoon, company] = record.owner;
    // A person needs only the first number. For a team the order is index, platoon, company, the
    // reverse of what GetFireTeamAI takes.
    if (record.isByAgent) {
        return OzeAIMgr::Get()->FindAgent(first);
    }
    return OzeAIMgr::Get()->GetFireTeamAI(std::uint32_t(company), std::uint32_t(platoon),
                                          std::uint32_t(first));
}

void ReadLink(std::istream& in, Behavior& behavior, bool isIssuer)
{
    // The leading byte is inverted: 1 means no link and ends the record, 0 means that an owner and
    // a position follow.
    if (ReadBytes<std::uint8_t>(in) != 0) {
        return; // no behaviour is linked
    }
    BehaviorLinkRecord record;
    record.isByAgent = ReadBytes<std::uint8_t>(in) != 0;
    // The count must match the loop in WriteBehaviorLink, or everything after it in the stream
    // would be misread.
    ReadItems(in, std::span(record.owner).first(record.isByAgent ? 1 : 3));
    ReadBytes(in, record.position);
    sPending.push_back({&behavior, record, isIssuer});
}

} // namespace

void WriteBehaviorLink(std::ostream& out, const Behavior* linked)
{
    BehaviorLinkRecord record;
    // A behaviour that no team or member has in its list is stored like a missing one. For the
    // second behaviour in pre-order of agent 7, the values written are 0, 1, 7, 1.
    const bool isFound = linked && FindOwner(*linked, record);
    WriteBytes(out, std::uint8_t(!isFound));
    if (!isFound) {
        return;
    }
    WriteBytes(out, std::uint8_t(record.isByAgent));
    for (std::size_t i = 0; i < (record.isByAgent ? 1u : 3u); ++i) {
        WriteBytes(out, record.owner[i]);
    }
    WriteBytes(out, record.position);
}

void ReadIssuer(std::istream& in, Behavior& behavior)
{
    ReadLink(in, behavior, true);
}

void ReadDelegate(std::istream& in, Behavior& behavior)
{
    ReadLink(in, behavior, false);
}

void ResolveBehaviorLinks()
{
    for (const PendingLink& link : sPending) {
        const AIUnit* const unit = FindUnit(link.record);
        Behavior* const other = unit ? unit->mBehaviors.GetAtPreorderIndex(link.record.position) : nullptr;
        // A link is normally saved at both ends and thus resolved twice. That is harmless, since
        // HandOver with the same pair sets the same pointers again. If the unit or the position
        // doesn't exist, the link stays null.
        if (other && link.isIssuer) {
            other->HandOver(*link.behavior);
        } else if (other) {
            link.behavior->HandOver(*other);
        }
    }
    sPending.clear();
}
