#include "code/shell/SavePreviewPanel.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionTexts.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

enum Child : std::uint32_t { kPicture, kKind, kLevel, kTime };

using Kind = SinglePlayerMissionType;

BFString GetPicture(const UIMissionData* mission, int number)
{
    if (!mission) {
        return GetMissionPicture(number);
    }
    if (number == 0) { // from a mod, which may include a picture
        return mission->mFileName.GetBaseName() + ".bfb";
    }
    return mission->mIsTraining ? mission->mFileName.Mid(0, 3) + ".bfb" : GetMissionPicture(number, *mission);
}

std::uint32_t GetKindText(const UIMissionData* mission, bool isAlone)
{
    enum Text : std::uint32_t { kCampaign = TextId(103, 249), kHunt, kReversedHunt, kAlone, kTraining };
    if (isAlone) {
        return kAlone;
    }
    if (mission && mission->mSinglePlayerType == Kind::TerroristHunt) {
        return mission->mFileName.Contains("_nor") ? kHunt : kReversedHunt;
    }
    return mission && mission->mIsTraining ? kTraining : kCampaign;
}

} // namespace

void SavePreviewPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kTime) {
        in.setstate(std::ios::failbit);
    }
}

void SavePreviewPanel::ShowAll(bool on)
{
    for (const Child child : {kPicture, kKind, kLevel, kTime}) {
        GetChild(child)->SetVisible(on);
    }
}

void SavePreviewPanel::Show(const OzeSaveGameHeader* game)
{
    constexpr std::uint32_t kKindName = TextId(103, 135), kLevelName = TextId(103, 11),
                            kTimeName = TextId(103, 362), kNormal = TextId(109, 29),
                            kChallenge = TextId(109, 30);
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const SinglePlayerChoice& choice = rules.mChoice;
    const BFString file =
        game ? game->mMission : OzeDataMgr::Get()->GetActiveMission().GetPath().GetFileName();
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(file);
    const int number = game ? game->mMissionNumber : choice.mNumber;
    const bool isAlone = game ? game->mIsAlone : choice.mIsAlone;
    const int level = game ? game->mDifficulty : rules.mDifficultyLevel;
    BFStrMgr& texts = *BFStrMgr::Get();
    const auto setLine = [&](Child line, std::uint32_t name, const BFString& value) {
        GetChild(line)->SetText(texts.GetString(name) + ": " + value);
    };
    ShowAll(true);
    SetPicture(*GetChild(kPicture), GetPicture(mission, number));
    setLine(kKind, kKindName, texts.GetString(GetKindText(mission, isAlone)));
    setLine(kLevel, kLevelName, texts.GetString(level == 1 ? kNormal : kChallenge));
    GetChild(kTime)->SetText({});
    if (game) {
        const int seconds = int(game->mPlayEnd - game->mPlayStart);
        setLine(kTime, kTimeName, std::to_string(seconds / 60) + "m " + std::to_string(seconds % 60) + "s");
    }
}
