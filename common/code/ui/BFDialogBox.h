#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>

// Asks or tells the player something. BFRootContainer fills and opens it. By name it has a "Text", the
// buttons that scroll that, "Yes" or "OK", "No" or "Cancel", and an "Edit" when the answer is a text.
class BFDialogBox : public BFContainer {
public:
    using Action = std::function<void(BFDialogBox& box)>;
    using TextAction = std::function<void(BFDialogBox& box, const BFString& text)>;

    // Called after the box has closed. With onYes, onText is not.
    void SetActions(Action onYes, Action onNo, TextAction onText = {});
    void SetCanGoBack(bool on) { mCanGoBack = on; } // by the back key, which else means "No"; until it closes
    void SetMainButton(std::string_view name);      // lit while no other one is, and what the enter key means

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
    BFRef<BFComponent> mField; // below it, into which the player types
    bool mCanGoBack = true;
};
