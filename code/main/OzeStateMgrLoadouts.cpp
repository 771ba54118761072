// Checks which items a player may take into this game.
#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/MissionFile.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"

#include <optional>

namespace {

struct Limits {
    ItemSide side;
    std::uint8_t classes;
    std::uint32_t gameModes;
    // Only for single player:
    bool isForLeader = false;
    std::optional<bool> isForTraining = {}; // true: only in training; false: only elsewhere
};

template <class T> Limits GetLimits(const T& item)
{
    return {item.mUsableBy, item.mClasses, item.mGameModes};
}

// Returns nothing if the item doesn't exist or doesn't fit into its place.
std::optional<Limits> FindLimits(const Loadout::Slot& item, std::size_t place)
{
    if ((item.kind == Loadout::kFirearm) != (place < 2)) {
        return std::nullopt;
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    if (item.kind == Loadout::kFirearm) {
        const auto* const gun = data.FindDataFile<GunFile>(item.file);
        const bool hasForm = gun && std::size_t(item.configuration) < gun->mAttachments.size() &&
                             gun->mAttachments[std::size_t(item.configuration)].mAvailable;
        if (hasForm && gun->mIsPrimary == (place == 0)) {
            Limits limits = GetLimits(gun->mAttachments[std::size_t(item.configuration)]);
            limits.isForLeader = gun->mWeaponClass == WeaponClass::GrenadeLauncher;
            if (gun->mWeaponClass == WeaponClass::SniperRifle) {
                limits.isForTraining = true;
            }
            return limits;
        }
    } else if (item.kind == Loadout::kThrown) {
        const auto* const projectile = data.FindDataFile<ProjectileFile>(item.file);
        if (projectile && !projectile->mIsAmmoOnly) {
            return GetLimits(*projectile);
        }
    } else if (item.kind == Loadout::kHandHeld) {
        if (const auto* const tool = data.FindDataFile<HandHeldItemFile>(item.file)) {
            Limits limits = GetLimits(*tool);
            if (tool->mItemClass == ItemClass::BreachingCharge || tool->mItemClass == ItemClass::Ram) {
                limits.isForTraining = false;
            }
            return limits;
        }
    }
    return std::nullopt;
}

bool IsAllowedAlone(const Limits& limits, std::uint16_t kind, int member, bool isTraining)
{
    const bool isOthers =
        (kind == Loadout::kFirearm && limits.side == ItemSide::Enemy) ||
        (kind == Loadout::kThrown && limits.side != ItemSide::Corvale && limits.side != ItemSide::All);
    return (limits.gameModes & 0xFF) != 0 && !isOthers && (member <= 0 || !limits.isForLeader) &&
           limits.isForTraining.value_or(isTraining) == isTraining;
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

bool OzeStateMgr::MayCarry(const Loadout::Slot& item, std::size_t place, std::uint8_t player,
                           int member) const
{
    const std::optional<Limits> limits = FindLimits(item, place);
    const bool isTraining = mMissionKind == std::uint32_t(SinglePlayerMissionType::Training);
    const bool isInMatch = IsMultiplayer() && player != kNoPlayerSlot; // squad members have no slot
    return limits && (isInMatch ? IsAllowedInGame(*limits, mGameInfo, mGameInfo.GetTeamOfSlot(player),
                                                  GetPlayer(player).mDetails.mPlayerClass)
                                : IsAllowedAlone(*limits, item.kind, member, isTraining));
}

void OzeStateMgr::CheckLoadout(std::uint8_t slot, Loadout& loadout) const
{
    if (!OzeDataMgr::Get()) {
        return;
    }
    for (std::size_t place = 0; place < loadout.mSlots.size(); ++place) {
        Loadout::Slot& item = loadout.mSlots[place];
        if (item.kind == 0 || MayCarry(item, place, slot)) {
            continue;
        }
        if (place < 2) {
            item = {Loadout::kFirearm, place == 0 ? "as9.gun" : "m9.gun", 0, 0, 0, 0, item.uses};
        } else {
            item.kind = Loadout::kThrown;
            item.file = "frag.prj";
            item.uses = 0;
        }
    }
}
