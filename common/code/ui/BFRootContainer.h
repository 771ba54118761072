#pragma once

#include "common/code/core/BFRandomPicker.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/ui/BFDialogBox.h"
#include "common/code/ui/BFKeyFocus.h"
#include "common/code/ui/BFScreen.h"

#include <map>
#include <optional>
#include <string>

class BFSurface;
struct BFVector2;
template <class T> struct BFHandlerRow;
namespace win {
struct Event;
}

// The top of the interface: brings pointer and keys to the open screens, asks the player in boxes, and
// follows the game from one screen to the next.
class BFRootContainer final : public BFScreen, public BFSingleton<BFRootContainer> {
public:
    enum Child : std::uint16_t { // the screens, and what lies over and below them
        kBackground = 0,
        kHint = 1, // also short notices
        kTimedText = 2,
        kLastTextLayer = 3,
        kStatusLine = 8,
        kQuestionBox = 10,
        kMessageBox = 12,
        kPlainMessageBox = 13, // the back key leaves it open
        kWaitBox = 14,
        kMissingModsBox = 15,
        kTextEntryBox = 16,
        kSecondQuestionBox = 17,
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
        kMissionBrowser,

        kConsole = 77,
        kLetterbox = 79,
        kHud = 80
    };

    using BFSingleton<BFRootContainer>::Get;
    ~BFRootContainer() override;

    void ReadShell(std::istream& in, bool headerOnly) override;
    void Subscribe() override;
    void Unsubscribe() override;
    void FitToDisplay() override;
    void Update() override;

    void HandleWindowMessage(const win::Event& event);               // keys, for whatever takes the typing
    void MovePointer(int x, int y);                                  // in pixels of the display
    static const BFString& GetTooltip(const BFComponent& component); // or its parent's
    void SetStatusText(const BFString& text);

    // These open a box over the others and answer null when the shell file lacks it. The owner is the screen
    // that comes back after it; without one that is the lowest open one. The actions may be empty.
    struct Question {
        BFString text;
        std::uint16_t owner = kNone;
        std::string_view focus = "No"; // the button that the enter key means
        BFDialogBox::Action onYes = {}, onNo = {};
        bool canGoBack = false; // the back key leaves it without an answer
    };
    BFDialogBox* ShowQuestionBox(const Question& question, Child box = kQuestionBox);
    BFDialogBox* ShowMessageBox(const BFString& text, std::uint16_t owner, BFDialogBox::Action onClose = {},
                                Child box = kMessageBox);
    BFDialogBox* ShowTextEntryBox(std::uint16_t owner, std::int16_t maximumLength,
                                  BFDialogBox::TextAction onText, BFDialogBox::Action onCancel = {});
    // Without an action it can't be closed by the player.
    BFDialogBox* ShowWaitBox(const BFString& text, std::uint16_t owner, BFDialogBox::Action onCancel = {});
    void CloseBox(BFContainer* box);  // null: nothing
    BFContainer* GetTopPopup() const; // the screen on top, unless that is the HUD

    BFContainer* GetInGameScreen(); // the menu over a running mission; null when the shell file lacks it
    void ResumeHUD();               // after that menu has closed
    void UpdateFrontEndLayers();    // what lies behind and below all menus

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
    void RefreshHUDThemeColors(); // after the player has chosen others; in code/shell/hud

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

    // The stars of players whom the online service knows, by their slots.
    int GetPlayerRank(std::uint8_t player) const
    {
        const auto found = mPlayerRanks.find(player);
        return found == mPlayerRanks.end() ? 0 : found->second.rank;
    }

private:
    friend class BFSingleton<BFRootContainer>;
    BFRootContainer();

    // Pointer and keys, in BFRootContainerInput.cpp.
    BFRef<BFComponent> FindAt(int x, int y); // it gets the focus
    void Press(BFComponent* component);
    void RepeatClick();
    bool CloseTopmost(); // what the escape key means first: an open choice, a dialog; false: there is none
    void TypeIntoFocus();
    BFComponent* FindInputTarget();
    void HandlePrimaryDown(const BFGameMessage& message);
    void HandlePrimaryUp(const BFGameMessage& message);
    void HandleWheel(const BFGameMessage& message);
    void HandleKey(const BFGameMessage& message);
    void HandleActivate(const BFGameMessage& message);

    BFDialogBox* FindBox(Child box);
    BFComponent* FindVisible(std::uint32_t child); // null when it is hidden
    void FitBackground();
    void ExpireDeadlines();

    // The game's way through the screens, in code/shell/BFRootContainerFlow.cpp.
    static const BFHandlerRow<BFRootContainer> kRows[23];
    BFContainer* FindScreen(std::uint32_t index);
    // Matches, in code/shell/multiplayer/BFRootContainerMatch.cpp.
    static const BFHandlerRow<BFRootContainer> kMatchRows[6];
    void OnMultiplayerState(const BFGameMessage& message);
    void HandleAskPassword(const BFGameMessage& message);
    void RequestPlayerRanks(const BFGameMessage& message);
    void OnPlayerRanks(const BFGameMessage& message);

    void HandleScreenMessage(const BFGameMessage& message) { HandleMessage(message); }
    void HandleCloseAll(const BFGameMessage&) { CloseAll(); }
    void HandleQuickLoad(const BFGameMessage&) { RestartAnimations(); }
    bool HandleForTopScreen(const BFGameMessage& message);
    void HandleBack(const BFGameMessage& message) { HandleForTopScreen(message); }
    void HandleMenuKey(const BFGameMessage& message);
    void HandleToggleConsole(const BFGameMessage& message);
    void HandleSaveResult(const BFGameMessage& message);
    void HandleMissionLoadFailed(const BFGameMessage& message);
    void HandleNotice(const BFGameMessage& message);
    void HandleGameState(const BFGameMessage& message);
    void OnPendingReason(const BFGameMessage& message);
    void OnFrontEnd(std::uint8_t screenCode);
    void OnMissionStart();
    void OnLoading();
    void OnInGame();
    void OnMissionEnd();
    void HideTextLayers();
    void OpenInGameMenu(BFContainer& menu);
    void CloseInGameMenu(BFContainer& menu);
    void ShowWhatMenuHid();

    Point mPointer = {0x7FFF, 0x7FFF};
    BFRef<BFComponent> mPressed; // since the button went down
    BFKeyFocus mFocus{*this};
    bool mHasEndedTyping = false;                  // the key that is still held down
    float mNextClick = 0;                          // of what is held down, in seconds; 0: none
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
    struct Ranked {
        std::string name;
        int rank = 0;
    };
    std::map<std::uint8_t, Ranked> mPlayerRanks; // by slots
    std::uint32_t mRankRequest = 0;              // to the online service
};
