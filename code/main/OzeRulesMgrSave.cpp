// The rules in saved games. Each record lists its fields once, for reading and writing.
#include "code/main/Company.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <sstream>

namespace {

constexpr std::uint32_t kSmallestUnit = 8; // an empty name, and a count or more

void ExchangeFireTeam(BFBinaryExchange& stream, FireTeam& team)
{
    BFString model = team.mCombatModel ? team.mCombatModel->GetKey() : BFString();
    auto count = std::uint16_t(team.GetMembers().size());
    stream(model, count);
    if (stream.IsReading()) {
        team.ClearMembers(count);
        team.mCombatModel =
            model.IsEmpty() ? nullptr : OzeDataMgr::Get()->FindDataFile<AICombatModelFile>(model);
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        auto& [object, isMarked, isDone] = *team.GetMember(i);
        stream(object, isMarked, isDone);
    }
}

void ExchangePlatoon(BFBinaryExchange& stream, Platoon& platoon)
{
    const std::uint32_t count = stream.Count(platoon.GetFireTeams().size(), kSmallestUnit);
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name = stream.IsReading() ? BFString() : platoon.GetFireTeam(i)->mName;
        stream(name);
        if (stream.IsReading()) {
            platoon.AddFireTeam(i, name);
        }
        ExchangeFireTeam(stream, *platoon.GetFireTeam(i));
    }
    stream.Fill(1, std::uint8_t(platoon.mColumns.size()));
    for (std::uint64_t& column : platoon.mColumns) {
        stream(column);
    }
}

void ExchangeCompany(BFBinaryExchange& stream, Company& company)
{
    stream(company.mName, company.mIsAllied);
    const std::uint32_t count = stream.Count(company.GetPlatoons().size(), kSmallestUnit);
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name = stream.IsReading() ? BFString() : company.GetPlatoon(i)->mName;
        stream(name);
        if (stream.IsReading()) {
            company.AddPlatoon(i, name);
        }
        ExchangePlatoon(stream, *company.GetPlatoon(i));
    }
}

} // namespace

void OzeRulesMgr::Exchange(BFBinaryExchange& stream)
{
    const float now = BFClockMgr::Get()->GetTime();
    bool hasTimer = mTimerSeconds != 0;
    stream(hasTimer, mTimerSeconds);
    stream.Fill<std::uint8_t>(); // expired flag; always 0, as an expired timer is removed
    mCompanies.resize(stream.Count(mCompanies.size(), kSmallestUnit), Company({}, false));
    for (Company& company : mCompanies) {
        ExchangeCompany(stream, company);
    }
    stream.Fill<std::uint8_t>(); // where players enter; no longer used
    stream.Fill<std::int32_t>(2);
    for (std::size_t i = kNobodyIsHurt + 1; i < kSwitchCount; ++i) {
        stream(mSwitches[i]);
    }
    OzeGameConstants& constants = OzeGameConstants::Get();
    stream(constants.mAreAIHitsFatal, constants.mAIHitScale, constants.mAreAIBlastsFatal);
    stream.Fill(1, 1.0f);
    stream(mSwitches[kNobodyIsHurt], mDifficultyLevel);
    mObjectives.resize(stream.Count(mObjectives.size(), sizeof(Objective)));
    for (Objective& objective : mObjectives) {
        stream(objective.key);
        stream.As<std::int32_t>(objective.state);
    }
    stream.Fill<BFString>();
    float missionTime = GetMissionTime(), timerTime = now - mTimerStart;
    stream(missionTime, timerTime);
    stream.Fill<float>();
    stream.Fill<BFString>();
    stream.Fill<std::uint8_t>(6);
    stream.Fill<std::uint16_t>();
    stream.Fill<std::uint8_t>();
    if (stream.IsReading()) {
        mMissionTime = missionTime;
        mTimerStart = now - timerTime;
    }
}

void OzeRulesMgr::WriteBin(std::ostream& out) const
{
    std::ostringstream bytes;
    BFBinaryExchange stream(bytes);
    const_cast<OzeRulesMgr*>(this)->Exchange(stream); // writing changes nothing
    BFBinaryPayloadObject::Create(bytes.view())->WriteBin(out);
}

// The state is restored by a message, like everything that a loaded game tells its managers.
void OzeRulesMgr::ReadBin(std::istream& in)
{
    const BFRef<BFBinaryPayloadObject> state = BFBinaryPayloadObject::Create();
    state->ReadBin(in);
    if (in) {
        PostToLocalSlot(kMsgRestoreRulesState, state);
    }
}

void OzeRulesMgr::HandleRestoreState(const BFGameMessage& message)
{
    std::span<const std::uint8_t> bytes;
    if (!message.Read(bytes)) {
        return;
    }
    std::istringstream in(std::string(bytes.begin(), bytes.end()));
    BFBinaryExchange stream(in);
    mCompanies.clear();
    Exchange(stream);
    if (!in) {
        ResetRound();
        message.Refuse();
    }
}
