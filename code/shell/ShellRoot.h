#pragma once

#include "common/code/core/BFRandomPicker.h"
#include "common/code/ui/BFRootContainer.h"

#include <map>
#include <optional>
#include <string>

class BFSurface;
struct BFVector2;
struct MatchChoices;

// All screens of the game, and the way from one to the next.
class ShellRoot final : public BFRootContainer {
public:
    enum Screen : std::uint16_t { // by their numbers in the shell file, and what lies over and below them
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
        kInGameMenu, // in a single-player mission
        kDebriefMenu,
        kMatchMenu,        // in a game with others
        kMatchWaitingMenu, // there, for who waits to enter
        kRoundEndMenu,
        kReadyMenu,

        // What they bring up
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
        kMissionBrowser, // the next one has the number 81

        kConsole = 77,
        kFader = 78 // of scripts: no open screen, but over all of them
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
    void ResumeHUD();               // after that menu has closed
    void UpdateFrontEndLayers();    // what lies behind and below all menus
    void ReloadScreensLater() { mIsShellUnloaded = false; } // with the next mission

    // Pictures of the menus, which stay loaded so that none has to wait for the disk.
    void PreloadBackgrounds();
    void PreloadShellPictures(); // of characters and gear
    void ReleaseShellPictures();
    void ShowRandomBackground(); // never the one before

    // What lies over a mission. Children that the shell file lacks are null.
    bool IsHUDShown();
    BFComponent* GetHUDChild(std::uint32_t child);
    BFComponent* GetHUDGrandchild(std::uint32_t child); // the first part of that child
    void SetHUDInnerPanelVisible(bool on);
    void SetLayersShown(bool on); // texts and hints; each comes back as it was
    void LayoutTopBars();         // these, one below the other
    void HideOverlays();
    void ResetInGameOverlays();
    void RefreshHUDThemeColors(); // after the player has chosen others

    // A local player was hit, from one of eight directions around him; 0 is where he looks. The times are by
    // the direction in the world: until when the HUD shows it, in seconds of the game, or 0.
    using HitTimes = std::array<float, 8>;
    void ShowHit(std::size_t player, const BFVector2& view, std::size_t direction);
    const HitTimes& GetHitTimes(std::size_t player) const { return mHitTimes[player]; }
    bool WasHitFrom(std::size_t player, const BFVector2& view, std::size_t direction) const; // in that time

    // Why the player is back in the menus. The next one that can tell it takes it.
    std::optional<std::uint16_t> TakePendingReason() { return std::exchange(mPendingReason, std::nullopt); }
    void SetQuitNotice() { mHasQuitNotice = true; } // the game was ended by somebody else
    bool TakeQuitNotice() { return std::exchange(mHasQuitNotice, false); }

    MatchChoices& GetMatchChoices() { return *mMatchChoices; }

    // The stars of players whom the online service knows, by their slots.
    int GetPlayerRank(std::uint8_t player) const
    {
        const auto found = mPlayerRanks.find(player);
        return found == mPlayerRanks.end() ? 0 : found->second.rank;
    }

private:
    friend class BFRootContainer; // makes it
    ShellRoot();

    void FitBackground();
    void ExpireDeadlines();

    // The way through the screens, in ShellRootFlow.cpp.
    static const BFHandlerRow<ShellRoot> kRows[12];
    // Matches, in multiplayer/ShellRootMatch.cpp.
    static const BFHandlerRow<ShellRoot> kMatchRows[7];
    void OnMultiplayerState(const BFGameMessage& message);
    void HandleAskPassword(const BFGameMessage& message);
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
    bool IsInMenu(); // also over a mission
    bool MayOpenConsoleOverMenu() const;
    void CloseConsole();
    bool CloseChatLine(); // false: nobody was writing
    void OpenInGameMenu(BFContainer& menu);
    void CloseInGameMenu(BFContainer& menu);
    void HideBelowMenu();
    void ShowWhatMenuHid();

    std::vector<BFRef<BFComponent>> mHiddenByMenu; // the one over the mission
    std::array<bool, 3> mHiddenLayers = {};        // that showed something
    std::array<HitTimes, 2> mHitTimes = {};        // the second one is of a split screen

    static constexpr int kBackgroundCount = 16;
    BFRandomPicker mBackgroundPicker;
    int mBackground = 0; // the number of the one behind the menus; 0: none yet
    std::vector<BFRef<BFSurface>> mBackgrounds, mShellPictures;
    bool mIsShellUnloaded = false; // since the first mission
    std::optional<std::uint16_t> mPendingReason;
    bool mHasQuitNotice = false;
    std::unique_ptr<MatchChoices> mMatchChoices; // never null
    struct Ranked {
        std::string name;
        int rank = 0;
    };
    std::map<std::uint8_t, Ranked> mPlayerRanks; // by slots
    std::uint32_t mRankRequest = 0;              // to the online service
};
