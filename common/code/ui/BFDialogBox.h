#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>

// A question or message to the player, filled and opened by BFRootContainer. Its children are found by name:
// "Text", the buttons that scroll it, "Yes" or "OK", "No" or "Cancel", and "Edit" if the answer is a text.
class BFDialogBox : public BFContainer {
public:
    using Action = std::function<void(BFDialogBox& box)>;
    using TextAction = std::function<void(BFDialogBox& box, const BFString& text)>;

    // The actions run after the box has closed. onText is only used without onYes.
    void SetActions(Action onYes, Action onNo, TextAction onText = {});
    // Whether the back key closes the box without an answer instead of meaning "No". Reset when it closes.
    void SetCanGoBack(bool on) { mCanGoBack = on; }
    void SetMainButton(std::string_view name); // focused by default, so Enter clicks it

    bool HandleMessage(const BFGameMessage& message) override;
    void SetText(const BFString& text) override;
    void SetVisible(bool on) override;
    void SetFocusedChild(BFComponent* child) override;
    void UpdateScreenRect() override;
    void ReturnToLinked() override;

private:
    void Leave();
    void Accept();
    void Cancel();
    bool Scroll(std::string_view button);
    void TakeTyping();
    void ReturnTyping();

    Action mOnYes, mOnNo;
    TextAction mOnText;
    BFRef<BFComponent> mMainButton;
    BFRef<BFComponent> mField; // text field below the box; regains the input when the box closes
    bool mCanGoBack = true;
};
