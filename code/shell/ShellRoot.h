#pragma once

#include "common/code/core/BFRandomPicker.h"
#include "common/code/ui/BFRootContainer.h"

#include <map>
#include <optional>
#include <string>

class BFSurface;
struct BFVector2;
struct MatchChoices;

// The root of all screens. Switches between them as the state of the game changes.
class ShellRoot final : public BFRootContainer {
public:
    enum Screen : std::uint16_t { // child indices in the shell file
        kBackground = 0,
        kHint = 1, // also short notices
        kTimedText = 2,
        kLastTextLayer = 3,
        kLoadingScreen = 18,
        kMovieScreen = 19,

        // Menus
        kMainMenu = 20,
        kSinglePlayerMenu,
        kMultiplayerMenu,
        kOnlineMenu,
        kLanMenu,
        kInGameMenu, // single-player
        kDebriefMenu,
        kMatchMenu,        // multiplayer
        kMatchWaitingMenu, // multiplayer, while the player waits to spawn
        kRoundEndMenu,
        kReadyMenu,

        // Screens opened from the menus
        kWelcomePanel,
        kMissionSelectPanel,
        kBriefingPanel,
        kAccountPanel,
        kCommunityPanel,
        kPlayerRecordPanel,
        kCharacterView,
        kClassListPanel,
        kCharacterSelectionPanel,
        kSquadPanel,
        kLoadoutView,
        kEquipmentChooser,
        kLoadoutActionBar,
        kEquipmentFacts,
        kEquipmentName,
        kLoadoutListPanel,
        kHostSettingsPanel,
        kHostSearchPanel,
        kGameSettingsPanel,
        kTeamReadyList,
        kCoopReadyList,
        kSoloReadyList,
        kTeamScorePanel,
        kSoloScorePanel,
        kTeamResultPanel,
        kSoloResultPanel,
        kTeamScoreTable,
        kCoopScoreTable,
        kSoloScoreTable,
        kFirstAward,
        kLastAward = kFirstAward + 2,
        kObjectivesPanel,
        kCoopObjectivesPanel,
        kDebriefObjectivesPanel,
        kSquadStatisticsPanel,
        kModsPanel,
        kModInfoPanel,
        kOptionsMenu,
        kCreditsPanel,
        kSaveGamePanel,
        kSavePreviewPanel,
        kChatPanel,
        kCharacterEditPanel,
        kCustomCharacterPanel,
        kMissionBrowser, // the next free number is 81

        kConsole = 77,
        kFader = 78 // fades of mission scripts; drawn over all screens, but not opened as one
    };

    static ShellRoot* Create() { return BFRootContainer::Create<ShellRoot>(); }
    static ShellRoot* Get() { return static_cast<ShellRoot*>(BFRootContainer::Get()); }
    ~ShellRoot() override;

    void ReadShell(std::istream& in, bool headerOnly) override;
    void Subscribe() override;
    void Unsubscribe() override;
    void FitToDisplay() override;
    void Update() override;

    BFContainer* GetInGameScreen(); // the menu over a running mission; null when the shell file lacks it
    void ResumeHUD();               // after the menu over a mission has closed
    void UpdateFrontEndLayers();    // the background and status line of the menus
    void ReloadScreensLater() { mIsShellUnloaded = false; } // when the next mission starts

    // Textures of the menus, kept loaded to avoid waiting for the disk.
    void PreloadBackgrounds();
    void PreloadShellPictures(); // characters and gear
    void ReleaseShellPictures();
    void ShowRandomBackground(); // never the same one twice in a row

    // The HUD and other overlays of a mission. Components that the shell file lacks are null.
    bool IsHUDShown();
    BFComponent* GetHUDChild(std::uint32_t child);
    BFComponent* GetHUDGrandchild(std::uint32_t child); // the first child of that child
    void SetHUDInnerPanelVisible(bool on);
    void SetLayersShown(bool on); // hints and texts; restores only those that were visible
    void LayoutTopBars();         // stacks them from the top
    void HideOverlays();
    void ResetInGameOverlays();
    void RefreshHUDThemeColors(); // after a change in the options

    // A local player was hit from one of eight directions, counted counterclockwise from the direction of
    // view. HitTimes has an entry for each direction in the world: the game time in seconds at which the HUD
    // stops showing the hit, or 0.
    using HitTimes = std::array<float, 8>;
    void ShowHit(std::size_t player, const BFVector2& view, std::size_t direction);
    const HitTimes& GetHitTimes(std::size_t player) const { return mHitTimes[player]; }
    bool WasHitFrom(std::size_t player, const BFVector2& view, std::size_t direction) const; // recently

    // Why the player is back in the menus. The next menu that can show the reason takes it.
    std::optional<std::uint16_t> TakePendingReason() { return std::exchange(mPendingReason, std::nullopt); }
    void SetQuitNotice() { mHasQuitNotice = true; } // the main menu then reports that the game has ended
    bool TakeQuitNotice() { return std::exchange(mHasQuitNotice, false); }

    MatchChoices& GetMatchChoices() { return *mMatchChoices; }

    // The player's rank in stars; 0 if the online service knows none.
    int GetPlayerRank(std::uint8_t player) const
    {
        const auto found = mPlayerRanks.find(player);
        return found == mPlayerRanks.end() ? 0 : found->second.rank;
    }

private:
    friend class BFRootContainer; // calls the constructor
    ShellRoot();

    void FitBackground();
    void ExpireDeadlines();

    // Screen flow, in ShellRootFlow.cpp.
    static const BFHandlerRow<ShellRoot> kRows[12];
    // Matches, in multiplayer/ShellRootMatch.cpp.
    static const BFHandlerRow<ShellRoot> kMatchRows[7];
    void OnMultiplayerState(const BFGameMessage& message);
    void HandleAskPassword(const BFGameMessage& message);
    void HandleTeam(const BFGameMessage& message);
    void RequestPlayerRanks(const BFGameMessage& message);
    void OnPlayerRanks(const BFGameMessage& message);

    void HandleQuickLoad(const BFGameMessage&) { RestartAnimations(); }
    void HandleMenuKey(const BFGameMessage& message);
    void HandleToggleConsole(const BFGameMessage& message);
    void HandleSaveResult(const BFGameMessage& message);
    void HandleMissionLoadFailed(const BFGameMessage& message);
    void HandleNotice(const BFGameMessage& message);
    void HandleGameState(const BFGameMessage& message);
    void HandleScene(const BFGameMessage& message);
    void OnPendingReason(const BFGameMessage& message);
    void OnFrontEnd(std::uint8_t screenCode);
    void OnMissionStart();
    void OnLoading();
    void OnInGame();
    void OnMissionEnd();
    void HideTextLayers();
    bool IsInMenu(); // including the menu over a mission
    bool MayOpenConsoleOverMenu() const;
    void CloseConsole();
    bool CloseChatLine(); // returns false if it wasn't open
    void OpenInGameMenu(BFContainer& menu);
    void CloseInGameMenu(BFContainer& menu);
    void HideBelowMenu();
    void ShowWhatMenuHid();

    std::vector<BFRef<BFComponent>> mHiddenByMenu; // components hidden by the menu over a mission
    std::array<bool, 3> mHiddenLayers = {};        // visible before SetLayersShown(false)
    std::array<HitTimes, 2> mHitTimes = {};        // indexed by player; the second plays on a split screen

    static constexpr int kBackgroundCount = 16;
    BFRandomPicker mBackgroundPicker;
    int mBackground = 0; // number of the current picture; 0: none yet
    std::vector<BFRef<BFSurface>> mBackgrounds, mShellPictures;
    bool mIsShellUnloaded = false; // set when a mission starts
    std::optional<std::uint16_t> mPendingReason;
    bool mHasQuitNotice = false;
    std::unique_ptr<MatchChoices> mMatchChoices; // never null
    struct Ranked {
        std::string name;
        int rank = 0;
    };
    std::map<std::uint8_t, Ranked> mPlayerRanks; // keyed by slot
    std::uint32_t mRankRequest = 0;              // id of the ladder query; 0: none
};
