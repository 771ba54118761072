#include "code/shell/ShellRoot.h"

#include "code/shell/hud/HUDPanel.h"
#include "code/shell/multiplayer/MatchChoices.h"
#include "common/code/core/BFColor.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/BFVector4.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"
#include "common/code/ui/BFScreenFader.h"
#include "common/code/ui/BFScreenMetrics.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr float kHitSeconds = 3; // how long the direction of a hit is shown
// Overlays of a mission, besides hints and texts.
constexpr std::uint32_t kTopOverlay = 4, kOwnStatus = 5, kNetworkStatus = 6, kSecondStatus = 7;

using Root = ShellRoot;

BFSurfaceManager* GetTextures() // null while nothing can be drawn
{
    const BFRenderer* const renderer = BFRenderer::Get();
    return renderer && renderer->IsDeviceReady() ? &renderer->GetSurfaceManager() : nullptr;
}

// Directions run counterclockwise, like all angles.
std::size_t GetWorldDirection(const BFVector2& view, std::size_t direction)
{
    constexpr float kSector = std::numbers::pi_v<float> / 4;
    constexpr int kDirections = std::tuple_size_v<Root::HitTimes>;
    const int heading = int(std::floor(std::atan2(view.y, view.x) / kSector + 0.5f)) + kDirections;
    return (std::size_t(heading) + direction) % kDirections;
}

BFString DescribeFileTroubles()
{
    constexpr std::uint32_t kNotSaved = TextId(103, 36), kDamaged = TextId(103, 37);
    const FileTroubles troubles = FileTroubles::Take();
    BFString text = troubles.mIsUnsaved ? BFStrMgr::Get()->GetString(kNotSaved) : BFString(), names;
    for (const BFString& name : troubles.mDamaged) {
        names = names + (names.IsEmpty() ? "" : ", ") + name;
    }
    if (!names.IsEmpty()) {
        text =
            text + (text.IsEmpty() ? "" : "\n") + BFStrMgr::Get()->FormatWithText(kDamaged, names.GetText());
    }
    return text;
}

// Waits until the player can read the text: in a message box over the menus, or over the running mission.
void TellFileTroubles(Root& root)
{
    constexpr std::uint32_t kTextFollows = 0xFFFFFFFF;
    constexpr float kSeconds = 8;
    using State = BFGameStateMgr;
    const std::uint8_t type = State::Get() ? State::Get()->GetGameType() : std::uint8_t(0);
    const bool isPlaying = type == State::kTypePlaying;
    if ((!isPlaying && type != State::kTypeFrontEnd && type != State::kTypeEnded) || root.GetModalScreen()) {
        return;
    }
    const BFString text = DescribeFileTroubles();
    const BFContainer* const menu = root.GetInGameScreen();
    if (text.IsEmpty()) {
        return;
    }
    if (isPlaying && !(menu && menu->IsVisible())) {
        PostToLocalSlot(kMsgShowTimedText, kTextFollows, text, kSeconds);
    } else {
        root.ShowMessageBox(text, BFComponent::kNone);
    }
}

BFString GetBackgroundFile(int number)
{
    return "background" + BFString::FormatZeroPadded(number, 2) + ".bfb";
}

} // namespace

Root::ShellRoot() : mMatchChoices(std::make_unique<MatchChoices>())
{
    mBackgroundPicker.Set(1, kBackgroundCount, false);
}

Root::~ShellRoot()
{
    Unsubscribe();
}

void Root::ReadShell(std::istream& in, bool headerOnly)
{
    if (!headerOnly) {
        PreloadBackgrounds();
        PreloadShellPictures();
    }
    BFRootContainer::ReadShell(in, headerOnly);
}

void Root::FitToDisplay()
{
    BFRootContainer::FitToDisplay();
    FitBackground();
    LayoutTopBars(); // each bar has just been aligned on its own, so they cover each other
}

void Root::Update()
{
    ExpireDeadlines();
    if (!FindVisible(kLoadingScreen) && !FindVisible(kMovieScreen)) { // they would close the box unread
        TellFileTroubles(*this);
    }
    if (auto* const fader = dynamic_cast<BFScreenFader*>(FindVisible(kFader))) {
        fader->SetBelowMenu(FindVisible(kMatchMenu) || FindVisible(kMatchWaitingMenu) ||
                            FindVisible(kRoundEndMenu));
    }
    BFRootContainer::Update();
}

// Menu textures.

void Root::PreloadBackgrounds()
{
    BFSurfaceManager* const textures = GetTextures();
    for (int number = 1; textures && number <= kBackgroundCount; ++number) {
        mBackgrounds.push_back(textures->GetTexture(GetBackgroundFile(number), BFPerformanceType::Interface));
    }
}

void Root::PreloadShellPictures()
{
    BFSurfaceManager* const textures = GetTextures();
    for (const char* const folder : {"shell_char/", "shell_gear/"}) {
        BFFINDFILE files = BFFileSystem::Get().CreateFileList("psx", folder);
        while (textures && files.HasNext()) {
            mShellPictures.push_back(textures->GetTexture(files.Next(), BFPerformanceType::Effect, false));
        }
    }
}

void Root::ReleaseShellPictures()
{
    mShellPictures.clear();
}

void Root::ShowRandomBackground()
{
    if (mBackground > 0 && !mBackgrounds.empty() && mBackgrounds[std::size_t(mBackground - 1)]) {
        // Frees the large texture. It is reloaded from its file when it is needed again.
        BFRenderer::Get()->GetTextureMemory().Release(*mBackgrounds[std::size_t(mBackground - 1)]);
    }
    mBackground = mBackgroundPicker.Next();
    if (BFComponent* const background = GetChild(kBackground)) {
        background->ChangeTexture(GetBackgroundFile(mBackground), true);
    }
}

void Root::FitBackground() // fills the display undistorted; crops the left side, where the menus are
{
    constexpr float kShape = 2; // twice as wide as high
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    if (BFComponent* const background = GetChild(kBackground)) {
        const float width = std::max(screen.displayWidth, screen.displayHeight * kShape);
        background->SetSize(std::uint16_t(width), std::uint16_t(width / kShape));
        background->SetRelativePosition({std::int16_t(screen.displayWidth - width), 0});
        background->UpdateAbsolutePosition();
    }
}

// Overlays of a mission.

bool Root::IsHUDShown()
{
    return FindVisible(kHud) != nullptr;
}

BFComponent* Root::GetHUDChild(std::uint32_t child)
{
    BFComponent* const hud = GetChild(kHud);
    return hud ? hud->GetChild(child) : nullptr;
}

BFComponent* Root::GetHUDGrandchild(std::uint32_t child)
{
    BFComponent* const part = GetHUDChild(child);
    return part ? part->GetChild(0) : nullptr;
}

void Root::SetHUDInnerPanelVisible(bool on)
{
    constexpr std::uint32_t kInnerPanel = 25;
    BFComponent* const body = GetHUDChild(0);
    if (BFComponent* const panel = body ? body->GetChild(kInnerPanel) : nullptr) {
        panel->SetVisible(on);
    }
}

void Root::SetLayersShown(bool on)
{
    for (std::uint32_t i = 0; i < mHiddenLayers.size(); ++i) {
        BFComponent* const layer = GetChild(kHint + i);
        if (on && layer && std::exchange(mHiddenLayers[i], false)) {
            layer->SetVisible(true);
        } else if (!on && layer && layer->IsVisible()) { // repeated calls also hide new texts
            mHiddenLayers[i] = true;
            layer->SetVisible(false);
        }
    }
    LayoutTopBars(); // the display may have changed while they were hidden
}

void Root::LayoutTopBars()
{
    constexpr int kStatusGap = 12; // pixels
    const int gap = HUDPanel::IsScreenSplit() ? 6 : 18;
    const BFComponent* const status = FindVisible(kNetworkStatus);
    int y = status ? status->GetHeight() + kStatusGap : gap;
    for (const std::uint32_t layer : {kLastTextLayer, kHint, kTimedText}) {
        if (BFComponent* const bar = FindVisible(layer)) {
            bar->SetRelativePosition({bar->GetRelativePosition().x, std::int16_t(y)});
            bar->UpdateAbsolutePosition();
            y += bar->GetHeight() + gap;
        }
    }
}

void Root::HideOverlays()
{
    for (const std::uint32_t overlay :
         {kOwnStatus, kNetworkStatus, std::uint32_t(kHint), std::uint32_t(kTimedText),
          std::uint32_t(kLastTextLayer), kSecondStatus}) {
        if (BFComponent* const shown = FindVisible(overlay)) {
            shown->SetVisible(false);
        }
    }
}

void Root::ResetInGameOverlays()
{
    for (const std::uint32_t overlay : {kOwnStatus, kSecondStatus, kTopOverlay, kNetworkStatus}) {
        if (BFComponent* const shown = GetChild(overlay)) {
            shown->ReleaseResources();
            if (overlay == kOwnStatus || overlay == kSecondStatus) {
                shown->SetVisible(false);
            }
        }
    }
}

void Root::RefreshHUDThemeColors()
{
    const auto toARGB = [](const BFVector4& colour) {
        return BFColor{colour.x, colour.y, colour.z, colour.w}.ToARGB();
    };
    const BFBaseOptions& options = *BFGameStateMgr::Get()->GetOptions();
    PostToLocalSlot(kMsgHudBackgroundColour, toARGB(options.GetHudThemeBackground()));
    PostToLocalSlot(kMsgHudForegroundColour, toARGB(options.GetHudThemeForeground()));
}

void Root::ShowHit(std::size_t player, const BFVector2& view, std::size_t direction)
{
    mHitTimes[player][GetWorldDirection(view, direction)] = BFClockMgr::Get()->GetTime() + kHitSeconds;
}

bool Root::WasHitFrom(std::size_t player, const BFVector2& view, std::size_t direction) const
{
    return mHitTimes[player][GetWorldDirection(view, direction)] > 0;
}

void Root::ExpireDeadlines()
{
    const float now = BFClockMgr::Get()->GetTime();
    const auto isOver = [now](float time) { // also when a new mission has set the clock back
        return time <= now || time > now + kHitSeconds;
    };
    for (HitTimes& times : mHitTimes) {
        std::ranges::replace_if(times, isOver, 0.0f);
    }
}
