#include "code/shell/MissionTexts.h"

#include "code/main/UIMissionData.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/ui/BFComponent.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

constexpr std::uint32_t kMissionTable = 114;

struct MissionTexts {
    MissionTextRange briefing, maps[3];
};
constexpr MissionTexts kTexts[] = {
    {{1, 5}, {{6, 10}, {11, 13}, {14, 18}}},
    {{19, 23}, {{24, 28}, {29, 33}}},
    {{34, 38}, {{39, 42}, {43, 46}, {47, 49}}},
    {{50, 54}, {{55, 58}, {59, 63}}},
    {{64, 68}, {{69, 73}, {74, 78}}},
    {{79, 83}, {{84, 87}, {88, 91}}},
    {{92, 96}, {{97, 99}, {100, 102}, {103, 105}}},
    {{106, 110}, {{111, 115}, {116, 118}, {119, 121}}},
    {{122, 126}, {{127, 131}, {132, 136}}},
    {{137, 141}, {{142, 146}, {147, 150}}},
    {{151, 155}, {{156, 160}, {161, 165}}},
    {{166, 170}, {{171, 174}, {175, 178}}},
    {{179, 183}, {{184, 188}, {189, 192}}},
    {{193, 197}, {{198, 201}, {202, 206}}},
    {{207, 211}, {{212, 215}, {216, 218}, {219, 222}}},
    {{223, 227}, {{228, 231}, {232, 235}, {236, 238}}},
};

// Returns null for a mod's mission without a briefing: its entries may be missing or hold other texts.
const MissionTexts* Find(int mission)
{
    if (mission < 1 || mission > int(std::size(kTexts))) {
        return nullptr;
    }
    const MissionTexts& texts = kTexts[mission - 1];
    const std::uint32_t first = TextId(kMissionTable, texts.briefing.first);
    const bool isThere = BFStrMgr::Get()->HasString(first) && !BFStrMgr::Get()->GetString(first).IsEmpty();
    return isThere ? &texts : nullptr;
}

} // namespace

MissionTextRange GetBriefingTexts(int mission)
{
    const MissionTexts* const texts = Find(mission);
    return texts ? texts->briefing : MissionTextRange();
}

MissionTextRange GetMapTexts(int mission, int map)
{
    const MissionTexts* const texts = Find(mission);
    return texts && map >= 0 && map < int(std::size(texts->maps)) ? texts->maps[map] : MissionTextRange();
}

BFString GetMissionLine(const MissionTextRange& texts, std::uint32_t line)
{
    const std::uint32_t entry = texts.first + line;
    return texts.first != 0 && entry <= texts.last ? BFStrMgr::Get()->GetString(TextId(kMissionTable, entry))
                                                   : BFString();
}

void SetPicture(BFComponent& place, const BFString& file)
{
    const bool isThere = !file.IsEmpty() && BFFileSystem::Get().Exists(file);
    place.SetVisible(isThere);
    if (isThere) {
        place.ChangeTexture(file, true);
    }
}

BFString GetMissionPicture(int mission)
{
    return "m" + BFString::FormatZeroPadded(mission, 2) + ".bfb";
}

BFString GetMissionPicture(int mission, const UIMissionData& played)
{
    const BFString own = played.mFileName.GetBaseName() + ".bfb";
    const bool isHunt = played.mSinglePlayerType == SinglePlayerMissionType::TerroristHunt;
    return isHunt && BFFileSystem::Get().Exists(own) ? own : GetMissionPicture(mission);
}
