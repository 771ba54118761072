#pragma once

#include "common/code/framework/BFSingleton.h"
#include "common/code/ui/BFDialogBox.h"
#include "common/code/ui/BFScreen.h"

template <class T> struct BFHandlerRow;
namespace win {
struct Event;
}

// The top of the interface: brings pointer and keys to the open screens, asks the player in boxes, and
// follows the game from one screen to the next.
class BFRootContainer final : public BFScreen, public BFSingleton<BFRootContainer> {
public:
    enum Child : std::uint16_t { // those that the game itself asks for
        kBackground = 0,
        kHint = 1, // also short notices
        kTimedText = 2,
        kLastTextLayer = 3,
        kStatusLine = 8,
        kQuestionBox = 10,
        kMessageBox = 12,
        kPlainMessageBox = 13, // the back key leaves it open
        kTextEntryBox = 16,
        kSecondQuestionBox = 17,
        kLoadingScreen = 18,
        kMovieScreen = 19,
        kMainMenu = 20,
        kInGameMenu = 25,
        kMultiplayerMenu = 27,
        kRoundEndScreen = 29,
        kConsole = 77,
        kLetterbox = 79,
        kHud = 80
    };

    using BFSingleton<BFRootContainer>::Get;
    ~BFRootContainer() override;

    void Subscribe() override;
    void Unsubscribe() override;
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
    void CloseBox(BFContainer* box);  // null: nothing
    BFContainer* GetTopPopup() const; // the screen on top, unless that is the HUD

    BFContainer* GetInGameScreen(); // the menu over a running mission; null when the shell file lacks it
    void ResumeHUD();               // after that menu has closed
    void UpdateFrontEndLayers();    // what lies behind and below all menus

private:
    friend class BFSingleton<BFRootContainer>;
    BFRootContainer();

    // Pointer and keys, in BFRootContainerInput.cpp.
    BFRef<BFComponent> FindAt(int x, int y); // it gets the focus
    void Press(BFComponent* component);
    void RepeatClick();
    BFComponent* FindInputTarget();
    void HandlePrimaryDown(const BFGameMessage& message);
    void HandlePrimaryUp(const BFGameMessage& message);
    void HandleWheel(const BFGameMessage& message);
    void HandleKey(const BFGameMessage& message);

    BFDialogBox* FindBox(Child box);

    // The game's way through the screens, in BFRootContainerFlow.cpp.
    static const BFHandlerRow<BFRootContainer> kRows[21];
    BFContainer* FindScreen(std::uint32_t index);
    void HandleScreenMessage(const BFGameMessage& message) { HandleMessage(message); }
    void HandleCloseAll(const BFGameMessage&) { CloseAll(); }
    void HandleQuickLoad(const BFGameMessage&) { RestartAnimations(); }
    void HandleForTopScreen(const BFGameMessage& message);
    void HandleMenuKey(const BFGameMessage& message);
    void HandleToggleConsole(const BFGameMessage& message);
    void HandleSaveResult(const BFGameMessage& message);
    void HandleMissionLoadFailed(const BFGameMessage& message);
    void HandleNotice(const BFGameMessage& message);
    void HandleGameState(const BFGameMessage& message);
    void OnFrontEnd(std::uint8_t screenCode);
    void OpenInGameMenu(BFContainer& menu);
    void CloseInGameMenu(BFContainer& menu);

    Point mPointer = {0x7FFF, 0x7FFF};
    BFRef<BFComponent> mPressed;        // since the button went down
    BFRef<BFComponent> mHoverContainer; // the parent of what the pointer was last on
    float mNextClick = 0;               // of what is held down, in seconds; 0: none
    bool mIsHudHidden = false;          // by the menu over the mission
};
