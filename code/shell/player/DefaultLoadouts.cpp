#include "code/shell/player/DefaultLoadouts.h"

#include "code/data/ItemData.h"

#include <algorithm>

namespace {

using enum Loadout::Kind;
using Things = std::array<Loadout::Slot, 4>;

struct Row {
    std::uint32_t playerClass;
    Things corvale, mercenaries;
};

} // namespace

const Things& GetDefaultLoadout(bool isCorvale, std::uint32_t playerClass)
{
    static const Loadout::Slot kFrag = {kThrown, "frag.prj"};
    static const Loadout::Slot kRifle = {kFirearm, "m36c.gun"}, kPistol = {kFirearm, "m9.gun"};
    static const Loadout::Slot kSniperRifle = {kFirearm, "w2000.gun"},
                               kMachinePistol = {kFirearm, "pp2k.gun"};
    static const Loadout::Slot kSubmachineGun = {kFirearm, "um9.gun"}, kLightPistol = {kFirearm, "57.gun"};
    static const Loadout::Slot kBattleRifle = {kFirearm, "sa58.gun"};
    static const Loadout::Slot kShotgun = {kFirearm, "sps15.gun"};
    static const Row kRows[] = {
        {0, {kRifle, kPistol, kFrag, kFrag}, {kRifle, kPistol, kFrag, kFrag}},
        {clsAssault,
         {kRifle, kPistol, kFrag, {kThrown, "whiteph.prj"}},
         {kBattleRifle, kPistol, kFrag, {kThrown, "virus_grenade.prj"}}},
        {clsSniper,
         {kSniperRifle, kMachinePistol, kFrag, {kHandHeld, "proximity_flash_mine.itm"}},
         {kSniperRifle, kMachinePistol, kFrag, {kHandHeld, "laser_tripmine.itm"}}},
        {clsRecon,
         {kSubmachineGun, kLightPistol, kFrag, {kThrown, "flashbang.prj"}},
         {kSubmachineGun, kLightPistol, kFrag, {kThrown, "smokemulti.prj"}}},
        {clsDemo,
         {kShotgun, kMachinePistol, kFrag, {kHandHeld, "c4.itm"}},
         {kShotgun, kMachinePistol, kFrag, {kHandHeld, "claymore.itm"}}},
    };
    const auto found = std::ranges::find(kRows, playerClass, &Row::playerClass);
    const Row& row = found == std::end(kRows) ? kRows[0] : *found;
    return isCorvale ? row.corvale : row.mercenaries;
}
