#include "code/script/ScriptReferences.h"

#include "code/main/Company.h"

#include <array>

namespace {

template <class Units> std::uint32_t FindName(const Units& units, const BFString& name)
{
    const auto unit = std::ranges::find_if(units, [&name](const auto& each) { return each.mName == name; });
    return unit == units.end() ? UnitPlace::kNone : std::uint32_t(unit - units.begin());
}

} // namespace

std::optional<UnitPlace> FindUnitByName(ScriptUnit kind, const BFString& name)
{
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    for (UnitPlace place{0}; place.mCompany < rules.GetCompanyCount(); ++place.mCompany) {
        const Company& company = *rules.GetCompany(place.mCompany);
        if (kind == ScriptUnit::kCompany && company.mName == name) {
            return place;
        }
        if (kind == ScriptUnit::kPlatoon) {
            place.mPlatoon = FindName(company.GetPlatoons(), name);
            if (place.mPlatoon != UnitPlace::kNone) {
                return place;
            }
        }
        for (std::uint32_t i = 0; kind == ScriptUnit::kTeam && i < company.GetPlatoons().size(); ++i) {
            const std::uint32_t team = FindName(company.GetPlatoons()[i].GetFireTeams(), name);
            if (team != UnitPlace::kNone) {
                return UnitPlace{place.mCompany, i, team};
            }
        }
    }
    return std::nullopt;
}

std::optional<UnitPlace> FindScriptUnit(ScriptUnit kind, std::int32_t scriptID)
{
    constexpr std::int32_t kPlayers = -1;
    static constexpr std::array kNames = {"Company", "Platoon", "Team"};
    if (scriptID == kPlayers) {
        return OzeRulesMgr::Get()->GetTeamPlace(OzeRulesMgr::kPlayersSide);
    }
    const char* const name = kNames[std::size_t(kind)];
    const MissionObjectives& objectives = OzeDataMgr::Get()->GetActiveMission().mObjectives;
    for (std::uint32_t i = 0; i < objectives.GetDependencyCount(name); ++i) {
        const MissionDependency& unit = *objectives.GetDependency(name, i);
        if (std::int32_t(unit.mScriptId) == scriptID) {
            if (const std::optional<UnitPlace> place = FindUnitByName(kind, unit.mTag)) {
                return place;
            }
        }
    }
    OzeScriptMgr::Get()->ReportMissing(scriptID);
    return std::nullopt;
}
