#include "code/shell/BFLoadingScreen.h"

#include "code/data/CampaignFile.h"
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/shell/MissionTexts.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFComponentModel.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

namespace {

constexpr std::uint32_t kProgressLine = 5, kPicture = 6; // indices for GetPart
constexpr std::uint32_t kPleaseWait = TextId(103, 228), kJoining = TextId(104, 41);

std::string GetProgressBar(int percent)
{
    constexpr int kLength = 49;
    const int done = std::clamp(percent / 2 - 1, 0, kLength);
    return " [" + std::string(std::size_t(done), ':') + std::string(std::size_t(kLength - done), '.') + ']';
}

} // namespace

BFComponent* BFLoadingScreen::GetPart(std::uint32_t index)
{
    BFComponent* const panel = GetChild(0);
    return panel ? panel->GetChild(index) : nullptr;
}

void BFLoadingScreen::SetLine(int line, const BFString& text)
{
    if (BFComponent* const label = GetPart(std::uint32_t(line))) {
        label->SetText(text);
    }
}

void BFLoadingScreen::ShowHints(const char* key)
{
    for (int i = 0; i < kLineCount; ++i) {
        SetLine(i, BFStrMgr::Get()->GetKeyedString(key + ("_" + std::to_string(i))));
    }
}

void BFLoadingScreen::ShowStatus(std::uint32_t stringId)
{
    if (BFComponent* const picture = GetPart(kPicture)) {
        picture->SetVisible(false);
    }
    GetChild(0)->SetVisible(true);
    SetLine(0, BFStrMgr::Get()->GetString(stringId));
}

void BFLoadingScreen::ShowMapTexts(int mission, int variant)
{
    OzeDataMgr& data = *OzeDataMgr::Get();
    const auto& missions = data.GetCampaign().mCampaign;
    const bool isKnown = std::ranges::count(missions, mission, &CampaignMission::mMissionNumber) > 0;
    if (!isKnown) {
        return;
    }
    if (data.GetActiveMission().mTrainingMode) {
        ShowHints("training");
        return;
    }
    const MissionTextRange texts = GetMapTexts(mission, variant);
    for (int i = 0; i < kLineCount; ++i) {
        SetLine(i, GetMissionLine(texts, std::uint32_t(i)));
    }
}

void BFLoadingScreen::ShowPicture(const BFString& file)
{
    if (BFComponent* const picture = GetPart(kPicture)) {
        SetPicture(*picture, file);
    }
}

void BFLoadingScreen::ShowMapPicture(const BFString& mission)
{
    ShowPicture(mission.IsEmpty() ? mission : mission.Mid(0, 4) + ".bfb");
}

void BFLoadingScreen::ShowMissionPicture(const BFString& mission, bool isHunt)
{
    std::string name(MakeFilePath(mission).View());
    for (const char* const direction : {"_nor", "_rev"}) {
        if (isHunt) {
            name = name.substr(0, name.find(direction));
        }
    }
    BFString file = name;
    file.SetExtension("bfb");
    ShowPicture(file);
}

void BFLoadingScreen::ShowModeHints()
{
    static constexpr std::array kKeys = {"team_adversarial", "rivalry", "retrieval", "free_for_all"};
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    const BFString mission = game.mCurrentMap;
    if (game.mGameType >= 0 && std::size_t(game.mGameType) < kKeys.size()) {
        ShowMapPicture(mission);
        ShowHints(kKeys[std::size_t(game.mGameType)]);
    } else if (game.mGameType == OzeGameInfo::kTerroristHunt) {
        ShowMissionPicture(mission, true);
        ShowHints("terrorist_hunt");
    } else if (game.mGameType == OzeGameInfo::kCoOpMission) {
        const UIMissionData* const record = OzeDataMgr::Get()->FindUIMissionData(mission);
        const bool isFirstPart = record && record->mIsInCampaign; // the campaign lists only first parts
        ShowMissionPicture(mission, false);
        ShowMapTexts(isFirstPart ? record->mCampaignMission : game.mCampaignMission,
                     std::max(game.mMissionCounter, 1) - 1);
    } else {
        ShowStatus(kPleaseWait);
    }
}

void BFLoadingScreen::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    if (!on) {
        return;
    }
    for (int i = 0; i < kLineCount; ++i) {
        SetLine(i, {});
    }
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsGameType3()) { // the host announces the mission later
        ShowStatus(state.IsMultiplayer() ? kJoining : kPleaseWait);
    } else if (state.IsMultiplayer()) {
        ShowModeHints();
    } else {
        ShowOwnMission();
    }
    constexpr std::uint32_t kLoading = TextId(103, 0);
    SetLoadProgressTarget(10, 1);
    SetLoadStatusText(kLoading);
    SetLoadProgress(0);
}

void BFLoadingScreen::ShowOwnMission()
{
    const SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    const bool isHunt = mission.mSinglePlayerMissionType == SinglePlayerMissionType::TerroristHunt;
    ShowMissionPicture(GetDataFileKey(mission.GetPath()), isHunt);
    if (isHunt) {
        ShowHints("terrorist_hunt");
    } else {
        ShowMapTexts(choice.mNumber, choice.mPart - 1);
    }
}

// In multiplayer, players can leave the game while they wait for the host or other players.
bool BFLoadingScreen::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() != kMsgUiBackKey || !BFGameStateMgr::Get()->IsMultiplayer()) {
        return BFContainer::HandleMessage(message);
    }
    AskToLeaveMatch(GetId(), &LeaveMultiplayerGame);
    return true;
}

void BFLoadingScreen::UpdateScreenRect()
{
    BFContainer::UpdateScreenRect();
    const std::uint32_t status = GetLoadStatusText();
    const BFString caption = status == 0 ? BFString() : BFStrMgr::Get()->GetString(status);
    SetLine(kProgressLine, caption + GetProgressBar(GetLoadProgress()).c_str());
}

void BFLoadingScreen::BuildGeometry()
{
    if (!mModel) {
        return;
    }
    BFArea texture = {0, 0, 1, 1};
    if (!mExtraRects.empty() && mImageWidth > 0 && mImageHeight > 0) {
        const auto& [left, top, right, bottom] = mExtraRects[0]; // in texels
        texture = {left / mImageWidth, top / mImageHeight, right / mImageWidth, bottom / mImageHeight};
    }
    WriteQuad(0, {0, 0, 1, 1}, texture, GetColor());
    mModel->SetQuadCount(1);
}
