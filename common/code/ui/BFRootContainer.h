#pragma once

#include "common/code/ui/BFDialogBox.h"
#include "common/code/ui/BFKeyFocus.h"
#include "common/code/ui/BFScreen.h"

template <class T> struct BFHandlerRow;
namespace win {
struct Event;
}

// The root of the interface: routes pointer and key input to the open screens and shows dialog boxes. The
// game derives its own class, which switches between the screens.
class BFRootContainer : public BFScreen {
public:
    enum Child : std::uint16_t { // screens known to the engine; the game adds its own
        kStatusLine = 8,
        kQuestionBox = 10,
        kMessageBox = 12,
        kPlainMessageBox = 13, // the back key doesn't close it
        kWaitBox = 14,
        kMissingModsBox = 15,
        kTextEntryBox = 16,
        kSecondQuestionBox = 17,
        kLetterbox = 79,
        kHud = 80
    };

    // Creates the only instance on the first call, which the game makes with its own class.
    template <class Root = BFRootContainer> static Root* Create()
    {
        if (!sInstance) {
            sInstance = BFRef<BFRootContainer>::Take(new Root);
        }
        return static_cast<Root*>(Get());
    }
    static BFRootContainer* Get() { return sInstance.Get(); }
    static void Destroy() { sInstance = {}; }
    ~BFRootContainer() override;

    void Subscribe() override;
    void Unsubscribe() override;
    void FitToDisplay() override;
    void Update() override;

    void HandleWindowMessage(const win::Event& event);               // passes keys to the active child
    void MovePointer(int x, int y);                                  // in pixels of the display
    static const BFString& GetTooltip(const BFComponent& component); // falls back to its parent's
    void SetStatusText(const BFString& text);

    // These open a box over the other screens and return null if the shell file lacks it. The owner is the
    // screen to return to; for a question it defaults to the lowest open one. The actions may be empty.
    struct Question {
        BFString text;
        std::uint16_t owner = kNone;
        std::string_view focus = "No"; // the button that Enter clicks
        BFDialogBox::Action onYes = {}, onNo = {};
        bool canGoBack = false; // the back key closes it without an answer
    };
    BFDialogBox* ShowQuestionBox(const Question& question, Child box = kQuestionBox);
    BFDialogBox* ShowMessageBox(const BFString& text, std::uint16_t owner, BFDialogBox::Action onClose = {},
                                Child box = kMessageBox);
    BFDialogBox* ShowTextEntryBox(std::uint16_t owner, std::int16_t maximumLength,
                                  BFDialogBox::TextAction onText, BFDialogBox::Action onCancel = {});
    // Without an action, the player can't close the box.
    BFDialogBox* ShowWaitBox(const BFString& text, std::uint16_t owner, BFDialogBox::Action onCancel = {});
    void CloseBox(BFContainer* box);  // null is ignored
    BFContainer* GetTopPopup() const; // the screen on top, unless that is the HUD

protected:
    BFRootContainer();
    BFContainer* FindScreen(std::uint32_t index);
    BFComponent* FindVisible(std::uint32_t child); // null when it is hidden
    bool CloseTopmost(); // for the escape key: an open drop-down list or dialog; false if there is none

private:
    // Input, in BFRootContainerInput.cpp.
    BFRef<BFComponent> FindAt(int x, int y); // also focuses the component
    void Press(BFComponent* component);
    bool IsStraySecondClick(int x, int y);
    void RepeatClick();
    void TypeIntoFocus();
    BFComponent* FindInputTarget();
    void HandlePrimaryDown(const BFGameMessage& message);
    void HandlePrimaryUp(const BFGameMessage& message);
    void HandleWheel(const BFGameMessage& message);
    void HandleKey(const BFGameMessage& message);
    void HandleActivate(const BFGameMessage& message);

    BFDialogBox* FindBox(Child box);

    static const BFHandlerRow<BFRootContainer> kRows[12];
    void HandleScreenMessage(const BFGameMessage& message) { HandleMessage(message); }
    void HandleCloseAll(const BFGameMessage&) { CloseAll(); }
    bool HandleForTopScreen(const BFGameMessage& message);
    void HandleBack(const BFGameMessage& message) { HandleForTopScreen(message); }

    static inline BFRef<BFRootContainer> sInstance;
    Point mPointer = {0x7FFF, 0x7FFF};
    BFRef<BFComponent> mPressed; // held down by the pointer
    Point mGrip;                 // pointer position within mPressed
    BFRef<BFComponent> mClicked; // the component clicked most recently
    Point mClickPlace;
    float mClickAge = 0; // seconds
    bool mIsLateClick = false;
    BFKeyFocus mFocus{*this};
    bool mHasEndedTyping = false; // the key that ended it is still held down
    float mNextClick = 0;         // seconds until mPressed repeats its click; 0: never
};
