/*
 * Manages the platoons of a company and the corpses it knows of. Platoons are appended in index
 * order, updated in that order and counted through their fire teams. Reports are rebuilt from the
 * dead human when they arrive and stay in a list that lookups search by human id.
 */
#include "code/ai/CompanyAI.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>

namespace {

// Binds each console name to the address of its array entry, so the indices must keep the order of
// ActorSide.
const BFConsoleVariable kVariables[] = {
    {"corpseReactionDelay_Corvale", &CorpseDelays::sReaction[0], "float"},
    {"corpseReactionDelay_Terrorist", &CorpseDelays::sReaction[1], "float"},
    {"corpseReactionDelay_Mercenary", &CorpseDelays::sReaction[2], "float"},
    {"corpseReactionDelay_Mob", &CorpseDelays::sReaction[3], "float"},
    {"corpseReactionDelay_Neutral", &CorpseDelays::sReaction[4], "float"},
    {"corpseReportDelay_Corvale", &CorpseDelays::sReport[0], "float"},
    {"corpseReportDelay_Terrorist", &CorpseDelays::sReport[1], "float"},
    {"corpseReportDelay_Mercenary", &CorpseDelays::sReport[2], "float"},
    {"corpseReportDelay_Mob", &CorpseDelays::sReport[3], "float"},
    {"corpseReportDelay_Neutral", &CorpseDelays::sReport[4], "float"},
};

} // namespace

PlatoonAI* CompanyAI::AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name)
{
    // With two platoons, only index 2 is accepted. A gap or a repeated index returns null and
    // changes nothing.
    if (platoon != mPlatoons.size()) {
        return nullptr;
    }
    mPlatoons.push_back(BFRef<PlatoonAI>::Take(new PlatoonAI(name)));
    mPlatoons.back()->mCompanyIndex = std::int32_t(company);
    return mPlatoons.back().Get();
}

PlatoonAI* CompanyAI::GetPlatoon(std::uint32_t platoon) const
{
    return platoon < mPlatoons.size() ? mPlatoons[platoon].Get() : nullptr;
}

void CompanyAI::AddCorpse(std::int32_t company, const CorpseReport& corpse)
{
    const SimHuman* const human = BFGameObjectMgr::Find<SimHuman>(corpse.mHuman);
    if (human && human->IsDead()) {
        // Only the id is taken from the given report; place, room and time are read afresh. This
        // does not look for an earlier entry, so ask IsCorpseKnown first if there should be one
        // per human.
        mCorpses.push_back({corpse.mHuman, human->GetPosition(), human->GetRoom(),
                            BFClockMgr::Get()->GetTime(), human->mTeam == company, false});
    }
}

bool CompanyAI::IsCorpseKnown(std::int32_t human) const
{
    return std::ranges::find(mCorpses, human, &CorpseReport::mHuman) != mCorpses.end();
}

std::size_t CompanyAI::CountAlive() const
{
    std::size_t count = 0;
    for (const BFRef<PlatoonAI>& platoon : mPlatoons) {
        for (const BFRef<FireTeamAI>& team : platoon->mFireTeams) {
            count += team->mAliveCount;
        }
    }
    return count;
}

void CompanyAI::Update()
{
    for (std::size_t i = 0; i < mPlatoons.size(); ++i) {
        // The index stays valid if the list grows during an update, and the copied reference keeps
        // this platoon alive until its update returns.
        const BFRef<PlatoonAI> platoon = mPlatoons[i];
        platoon->Update();
    }
}
