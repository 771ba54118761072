#include "code/shell/BriefingPanel.h"

#include "code/data/CampaignFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/MissionTexts.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/ui/BFAlphaAnimation.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::uint32_t kLineCount = 5;

int GetChosenMission() // returns its number
{
    const auto* const missions =
        dynamic_cast<const MissionSelectPanel*>(BFScreen::Get()->GetChild(ShellRoot::kMissionSelectPanel));
    return missions ? missions->GetChoice().mNumber : 0;
}

// Places the lines below each other with equal gaps, whether they wrap or not.
void ShowLines(BFContainer& page, std::uint32_t firstChild, const MissionTextRange& texts)
{
    constexpr int kGap = 10; // pixels
    BFComponent::Point place = page.GetChild(firstChild)->GetRelativePosition();
    for (std::uint32_t line = 0; line < kLineCount; ++line) {
        BFComponent& part = *page.GetChild(firstChild + line);
        part.SetText(GetMissionLine(texts, line));
        part.SetRelativePosition(place);
        part.UpdateAbsolutePosition();
        const auto* const label = dynamic_cast<const BFLabel*>(&part);
        place.y = std::int16_t(place.y + (label ? label->GetTextHeight() : part.GetHeight()) + kGap);
    }
}

} // namespace

void BriefingPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        PlayBriefingScreenMusic(0.5f);
    }
}

// The texts and the film.

namespace {
enum BriefingChild : std::uint32_t { kPicture, kFirstLine };
}

void BriefingPage::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() < kFirstLine + kLineCount) {
        in.setstate(std::ios::failbit);
    }
}

void BriefingPage::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    if (!on) {
        BFDirect3DRenderer::Get()->CloseMovie();
        return;
    }
    const int mission = GetChosenMission();
    ShowLines(*this, kFirstLine, GetBriefingTexts(mission));
    SetPicture(*GetChild(kPicture), GetMissionPicture(mission));
    mMovie = "briefing_" + BFString::FormatZeroPadded(mission, 2) + ".bik";
    PlayMovie();
    PlayBriefingScreenMusic(0.5f);
}

void BriefingPage::PlayMovie()
{
    constexpr int kLeft = 24, kTop = 20, kWidth = 700, kHeight = 400;
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.CloseMovie();
    const int language = OzeGameMgr::Instance()->GetLanguage();
    if (!BFFileSystem::Get().Exists(mMovie) || !renderer.OpenMovie(mMovie, language - 1)) {
        mMovie.Clear();
        return;
    }
    const int width = std::min(kWidth, GetWidth() - 2 * kLeft);
    renderer.SetMovieRect(GetPosition().x + kLeft, GetPosition().y + kTop, width, width * kHeight / kWidth);
}

void BriefingPage::RenderOverlay()
{
    ShellPage::RenderOverlay();
    const BFAlphaAnimation* const slide = mParent->GetAnimation();
    if (mMovie.IsEmpty() || (slide && slide->IsRunning())) {
        return;
    }
    const BFAudioOptions& options = BFGameStateMgr::Get()->GetOptions()->mAudio;
    if (!BFDirect3DRenderer::Get()->DrawMovie(float(options.mMasterVolume) / 10)) {
        PlayMovie();
    }
}

bool BriefingPage::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (clicked && clicked->GetName() == "Replay") {
        PlayMovie();
        return true;
    }
    return ShellPage::HandleMessage(message);
}

// The maps.

namespace {
enum MapChild : std::uint32_t { kMapPicture, kFirstMapLine = 3 };
}

void MapPage::Read(std::istream& in)
{
    ShellPage::Read(in);
    if (GetChildCount() < kFirstMapLine + kLineCount) {
        in.setstate(std::ios::failbit);
    }
}

void MapPage::SetVisible(bool on)
{
    ShellPage::SetVisible(on);
    if (on) {
        mMap = 0;
        mMission = GetChosenMission();
        Refresh();
    }
}

bool MapPage::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPage::HandleMessage(message);
    }
    mMap += clicked->GetName() == "NextMap" ? 1 : clicked->GetName() == "PrevMap" ? -1 : 0;
    Refresh();
    return true;
}

void MapPage::Refresh()
{
    const CampaignFile::Missions& missions = OzeDataMgr::Get()->GetCampaign().mCampaign;
    const auto mission = std::ranges::find(missions, mMission, &CampaignMission::mMissionNumber);
    const int last = mission == missions.end() ? 0 : std::max(int(mission->mFiles.GetSize()) - 1, 0);
    mMap = std::clamp(mMap, 0, last);
    if (mission != missions.end() && !mission->mFiles.IsEmpty()) {
        BFString picture = mission->mFiles[std::uint32_t(mMap)];
        picture.SetExtension("bfb");
        SetPicture(*GetChild(kMapPicture), picture);
    }
    ShowLines(*this, kFirstMapLine, GetMapTexts(mMission, mMap));
    const std::pair<const char*, bool> kButtons[] = {{"PrevMap", mMap > 0}, {"NextMap", mMap < last}};
    for (const auto& [name, isOn] : kButtons) {
        if (BFComponent* const button = FindChildByName(name)) {
            button->SetEnabled(isOn);
        }
    }
}
