/*
 * Locates a panel's player rows by the name of the first row in each group, and hides and resets
 * them so that a caller can fill them again. The ranges are child indices, so the rows of a group
 * have to be consecutive children.
 */
#include "code/shell/multiplayer/PlayerRows.h"

#include "code/shell/multiplayer/MatchTexts.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

PlayerRows::Range FindRange(const BFContainer& panel, const char* firstName, std::uint32_t most)
{
    const BFComponent* const first = panel.FindChildByName(firstName);
    // A missing first row gives the empty range 0 to 0, which loops skip. With first ID 10, most 8
    // and 15 children, the range ends at 15 instead of 18.
    return first ? PlayerRows::Range{first->GetId(), std::min(first->GetId() + most, panel.GetChildCount())}
                 : PlayerRows::Range();
}

} // namespace

PlayerRows PlayerRows::Find(BFContainer& panel)
{
    return {.corvale = FindRange(panel, "PlayerCorvale0", panel.FindChildByName("PlayerCorvale7") ? 8 : 4),
            .mercenaries = FindRange(panel, "PlayerMercenary0", 8),
            .everybody = FindRange(panel, "PlayerFFA0", 16)};
}

void PlayerRows::Clear(BFContainer& panel) const
{
    constexpr std::uint32_t kName = TextId(103, 203), kRankAndName = TextId(103, 204);
    for (const Range& range : {corvale, mercenaries, everybody}) {
        for (std::uint32_t row = range.first; row < range.end; ++row) {
            panel.GetChild(row)->SetVisible(false);
            panel.GetChild(row)->SetState(0);
        }
    }
    for (std::uint32_t i = 0; i < panel.GetChildCount(); ++i) {
        if (BFComponent& child = *panel.GetChild(i); child.GetName().EndsWith("ColName")) {
            child.SetTextId(IsLanGame() ? kName : kRankAndName);
        }
    }
}
