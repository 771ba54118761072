#include "code/shell/multiplayer/MatchTexts.h"

#include "code/data/ItemData.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellRoot.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

BFString GetText(std::uint32_t table, std::uint32_t entry)
{
    return BFStrMgr::Get()->GetString(TextId(table, entry));
}

} // namespace

BFString YesNoText(bool isYes)
{
    return GetText(103, isYes ? 14 : 15);
}

BFString OnOffText(std::int32_t value)
{
    return GetText(109, value == 1 ? 29 : 30);
}

BFString ClassName(std::uint32_t playerClass)
{
    constexpr std::uint32_t kClasses[] = {clsAssault, clsSniper, clsRecon, clsDemo};
    const auto found = std::ranges::find(kClasses, playerClass);
    return found == std::end(kClasses) ? BFString()
                                       : GetText(103, 293 + std::uint32_t(found - std::begin(kClasses)));
}

BFString GetGameTypeName(std::int32_t type)
{
    return GetText(103, 129 + std::uint32_t(type));
}

BFString GetMapName(const BFString& mission)
{
    const UIMissionData* const known =
        mission == OzeGameInfo::kRandomMission ? nullptr : OzeDataMgr::Get()->FindUIMissionData(mission);
    return known ? known->mMapName : GetText(103, 177);
}

bool IsLanGame()
{
    const OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    return !network || network->IsLanGame();
}

BFString RankPrefix(std::uint8_t player)
{
    BFString stars = IsLanGame() ? BFString() : RatingText(ShellRoot::Get()->GetPlayerRank(player));
    stars.TrimSpaces(); // saves space beside the name
    return stars;
}

BFString GetPlayerName(std::uint8_t player)
{
    constexpr char kOwnMark = char(0x80); // a symbol in the game's fonts
    BFString name = RankPrefix(player);
    if (player == GetOwnSlot()) {
        name.AppendChar(kOwnMark);
    }
    return name + OzeStateMgr::Get()->GetPlayer(player).mDetails.mDisplayName;
}
