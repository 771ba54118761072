// Which items a player may take into this game.
#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"

namespace {

struct Limits {
    ItemSide side;
    std::uint8_t classes;
    std::uint32_t gameModes;
};

template <class T> Limits GetLimits(const T& item)
{
    return {item.mUsableBy, item.mClasses, item.mGameModes};
}

bool FindLimits(const Loadout::Slot& item, bool isFirst, Limits& limits)
{
    const OzeDataMgr& data = *OzeDataMgr::Get();
    const BFString key = GetDataFileKey(item.file);
    if (item.kind == Loadout::kFirearm) {
        const auto* const gun = data.FindDataFile<GunFile>(key);
        if (gun && gun->mIsPrimary == isFirst) {
            limits = GetLimits(gun->mAttachments[0]);
            return true;
        }
    } else if (item.kind == Loadout::kThrown) {
        if (const auto* const projectile = data.FindDataFile<ProjectileFile>(key)) {
            limits = GetLimits(*projectile);
            return true;
        }
    } else if (const auto* const tool = data.FindDataFile<HandHeldItemFile>(key)) {
        limits = GetLimits(*tool);
        return true;
    }
    return false;
}

bool IsAllowedAlone(const Limits& limits, std::uint16_t kind)
{
    return (limits.gameModes & 0xFF) != 0 && !(kind == Loadout::kFirearm && limits.side == ItemSide::Enemy);
}

bool IsAllowedInGame(const Limits& limits, const OzeGameInfo& info, int team, std::uint32_t playerClass)
{
    const std::int32_t type = info.mGameType;
    if (type < 0 || type > OzeGameInfo::kTerroristHunt || !(limits.gameModes & (mpTeamAdversarial << type))) {
        return false;
    }
    const bool isOthers = (team == OzeGameInfo::kCorvale && limits.side == ItemSide::Mercenary) ||
                          (team == OzeGameInfo::kMercenaries && limits.side == ItemSide::Corvale);
    const bool isOfClass = !info.mAllowClasses || (limits.classes & playerClass);
    return info.HasOneTeam() || (!isOthers && isOfClass);
}

} // namespace

void OzeStateMgr::CheckLoadout(std::uint8_t slot, Loadout& loadout) const
{
    if (!OzeDataMgr::Get()) {
        return;
    }
    for (Loadout::Slot& item : loadout.mSlots) {
        if (item.kind != Loadout::kFirearm && item.kind != Loadout::kThrown &&
            item.kind != Loadout::kHandHeld) {
            continue;
        }
        const bool isFirst = &item == &loadout.mSlots[0];
        Limits limits;
        if (FindLimits(item, isFirst, limits) &&
            (IsMultiplayer() ? IsAllowedInGame(limits, mGameInfo, mGameInfo.GetTeamOfSlot(slot),
                                               std::uint32_t(GetPlayer(slot).mDetails.mPlayerClass))
                             : IsAllowedAlone(limits, item.kind))) {
            continue;
        }
        if (item.kind == Loadout::kFirearm) {
            item = {Loadout::kFirearm, isFirst ? "as9.gun" : "m9.gun", 0, 0, 0, 0, item.uses};
        } else {
            item.kind = Loadout::kThrown;
            item.file = "frag.prj";
            item.uses = 0;
        }
    }
}
