// Saves and loads the chain of command. Each unit lists its fields once for both.
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorLinks.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// Stores the number of units, then the units.
template <class Unit> void ExchangeUnits(BehaviorStream& stream, std::vector<BFRef<Unit>>& units)
{
    constexpr std::uint32_t kMost = 256;
    auto count = std::uint32_t(units.size());
    stream(count);
    if (stream.IsReading()) {
        units.clear();
        for (std::uint32_t i = 0; i < std::min(count, kMost); ++i) {
            units.push_back(BFRef<Unit>::Take(new Unit));
        }
    }
    for (const BFRef<Unit>& unit : units) {
        unit->Exchange(stream);
    }
}

BFSimRoom* FindRoom(const BFVector3& point, const char* reader, unsigned line)
{
    BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point);
    if (!room) {
        BFErrorRecord(reader, line) << "warning:  could not find room for location " << point << '\n';
    }
    return room;
}

void ExchangeCorpses(BehaviorStream& stream, std::vector<CorpseReport>& corpses, const char* reader,
                     unsigned line)
{
    constexpr std::int32_t kMost = 1000;
    auto count = std::int32_t(corpses.size());
    stream(count);
    if (stream.IsReading()) {
        corpses.assign(std::size_t(std::clamp(count, 0, kMost)), {});
    }
    for (CorpseReport& corpse : corpses) {
        stream(corpse.mHuman, corpse.mPosition, corpse.mIsFriendly);
        corpse.mRoom = stream.IsReading() ? FindRoom(corpse.mPosition, reader, line) : corpse.mRoom;
    }
}

} // namespace

void AIUnit::Exchange(BehaviorStream& stream)
{
    stream(mName, mBehaviors);
}

void CompanyAI::Exchange(BehaviorStream& stream)
{
    AIUnit::Exchange(stream);
    ExchangeUnits(stream, mPlatoons);
    ExchangeCorpses(stream, mCorpses, "CompanyAI::ReadBin", 414);
    std::erase_if(mCorpses, [](const CorpseReport& corpse) { return !corpse.mRoom; });
}

void PlatoonAI::Exchange(BehaviorStream& stream)
{
    AIUnit::Exchange(stream);
    stream(mCompanyIndex);
    ExchangeUnits(stream, mFireTeams);
}

void FireTeamAI::Exchange(BehaviorStream& stream)
{
    AIUnit::Exchange(stream);
    stream(mUpdateCount, mIndex, mPlatoonIndex, mCompanyIndex, mEngagementMode, mSecondaryMode,
           mPrimaryOrderMode, mSecondaryOrderMode, mAlertLevel, mCalmTime, mMayAlert);
    mThreats.Exchange(stream);
    stream(mAILed);
    stream.As<std::int32_t>(mAliveCount);
    stream.As<std::int32_t>(mWoundedCount);
    ExchangeMembers(stream);
    std::int32_t formationState = 1;
    stream(mAIDisabled, formationState, mLeader, mFollowThreats, mInvestigateEnabled);
    bool isPending = mInvestigation.has_value();
    stream(isPending);
    if (isPending) {
        Investigation investigation = mInvestigation.value_or(Investigation());
        stream(investigation.mPoint, investigation.mTime, investigation.mIsUrgent);
        mInvestigation = investigation;
    } else {
        mInvestigation.reset();
    }
    stream(mLastThrowTime, mCueTime, mVoiceTime, mSerial, mSpreadDone, mProceedSignal, mLadderInUse,
           mMemberOnLadder, mFormationSuspended);
    ExchangeCorpses(stream, mCorpseReports, "FireTeamAI::ReadBin", 5303);
    stream(mLastNoiseTime, mHoldFire, mAttached[0], mAttached[1]);
}

// Only the ids of pooled people are saved here: the pool saves the rest.
void FireTeamAI::ExchangeMembers(BehaviorStream& stream)
{
    auto count = std::uint32_t(mMembers.size());
    stream(count);
    if (stream.IsReading()) {
        mMembers.clear();
        for (std::uint32_t i = 0; i < std::min(count, kMostMembers); ++i) {
            mMembers.push_back(BFRef<HumanAI>::Take(new HumanAI));
            mMembers.back()->mFireTeam = this;
        }
    }
    for (BFRef<HumanAI>& member : mMembers) {
        const SimHuman* const human = BFGameObjectMgr::Find<SimHuman>(member->mSimHumanId);
        bool isFromPool = human && human->HasFlag(OzeSimController::kFromPool);
        stream(isFromPool);
        if (!isFromPool) {
            member->Exchange(stream);
            continue;
        }
        stream(member->mSimHumanId);
        if (!stream.IsReading()) {
            continue;
        }
        if (HumanAI* const pooled = SimObjectPoolMgr::Instance()->FindAgentByObjectID(member->mSimHumanId)) {
            member = pooled;
            member->mFireTeam = this;
        } else {
            member->AttachSimHuman();
        }
    }
}

void ThreatList::Exchange(BehaviorStream& stream)
{
    constexpr std::int32_t kMost = 1000;
    auto count = std::int32_t(mThreats.size());
    stream(count);
    if (stream.IsReading()) {
        mThreats.assign(std::size_t(std::clamp(count, 0, kMost)), {});
    }
    for (Threat& threat : mThreats) {
        stream(threat.mHuman, threat.mPosition, threat.mTime, threat.mIsHearsay, threat.mHasAttackedUs);
        threat.mRoom =
            stream.IsReading() ? FindRoom(threat.mPosition, "FireTeamAI::ReadBin", 5214) : threat.mRoom;
    }
    stream(mLatestTime, mLatestPosition);
}

void OzeAIMgr::Exchange(BehaviorStream& stream)
{
    ExchangeUnits(stream, mCompanies);
    stream(mStartingHumanIds, mCurrentOrder, mOrderFlag, mSquadAIDisabled);
}

void OzeAIMgr::ReadBin(std::istream& in)
{
    BehaviorStream stream(in);
    Exchange(stream);
    ResolveBehaviorLinks();
}

void OzeAIMgr::WriteBin(std::ostream& out) const
{
    BehaviorStream stream(out);
    const_cast<OzeAIMgr*>(this)->Exchange(stream); // writing changes nothing
}
