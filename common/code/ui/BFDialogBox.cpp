/*
 * Shows a question, takes over typing while it is open and runs the action that fits the answer.
 * Opening through SetVisible remembers the text field that was receiving input, and closing gives
 * the input back. Clicks, a confirmed text and the back key lead to Accept, Cancel or
 * ReturnToLinked, which close the box through Leave. The first two then run their action and post
 * kMsgUiScreenActivated. SetVisible forgets the main button, so SetMainButton has to come after
 * it.
 */
#include "common/code/ui/BFDialogBox.h"

#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFWidgetMessage.h"

void BFDialogBox::SetActions(Action onYes, Action onNo, TextAction onText)
{
    mOnYes = std::move(onYes);
    mOnNo = std::move(onNo);
    mOnText = std::move(onText);
}

void BFDialogBox::SetText(const BFString& text)
{
    if (BFComponent* const label = FindChildByName("Text")) {
        label->SetText(text);
    }
}

void BFDialogBox::UpdateScreenRect()
{
    BFContainer::UpdateScreenRect();
    BFFontMgr::Get()->FlushText(); // so that the box covers the text of the screens below
}

void BFDialogBox::SetMainButton(std::string_view name)
{
    mMainButton = FindChildByName(name);
    SetFocusedChild(mMainButton.Get());
}

void BFDialogBox::SetFocusedChild(BFComponent* child)
{
    // Null stands for the main button, so code that clears the focus falls back to it once one is
    // set.
    BFContainer::SetFocusedChild(child ? child : mMainButton.Get());
}

void BFDialogBox::TakeTyping()
{
    BFScreen& root = *BFScreen::Get();
    BFComponent* const active = root.GetActiveChild();
    const bool isField = active && active->GetComponentType() == kTextEntry;
    BFComponent* const owner = active && !isField ? active->GetParent() : nullptr; // the button's parent
    // An active text entry is taken itself. For another active component, such as a button, it is
    // the edit target of its parent. With nothing active there is no field.
    mField = isField ? active : owner ? owner->AsContainer()->GetEditTarget() : nullptr;
    if (mField) {
        // Otherwise typed characters would still reach the field below the open box.
        root.SetActiveChild(nullptr);
    }
}

void BFDialogBox::ReturnTyping()
{
    // Emptied before use, so that closing twice returns the input once. A field hidden or disabled
    // in the meantime gets nothing.
    const BFRef<BFComponent> field = std::exchange(mField, {});
    if (field && field->IsShown() && field->IsEnabled()) {
        field->GetParent()->AsContainer()->SetEditTarget(field.Get());
    }
}

void BFDialogBox::SetVisible(bool on)
{
    mMainButton = {}; // each question sets its own
    // Showing an open box again must not record the box's own text field as the one below.
    if (on && !IsVisible()) {
        TakeTyping();
    }
    BFContainer::SetVisible(on);
    if (!on) {
        ReturnTyping();
        mCanGoBack = true;
        // Undoes any hiding of single children, so the next question starts with all of them.
        ForEachChild([](BFComponent& child) { child.SetVisible(true); });
    } else if (BFComponent* const edit = FindChildByName("Edit")) {
        // Removes the previous answer. The field then gets both focus and typing, so the player
        // need not click it.
        edit->SetText({});
        SetFocusedChild(edit);
        SetEditTarget(edit);
    }
}

bool BFDialogBox::HandleMessage(const BFGameMessage& message)
{
    if (const BFComponent* const clicked = GetClicked(message)) {
        const BFString name = clicked->GetName();
        // A click on a hidden button is swallowed, and so is one on a button whose name means
        // nothing here.
        if (!clicked->IsVisible() || Scroll(name.View())) {
            return true;
        }
        if (name == "Yes" || name == "OK") {
            Accept();
        } else if (name == "No" || name == "Cancel") {
            Cancel();
        }
        return true;
    }
    if (IsTextConfirmed(message)) {
        Accept();
        return true;
    }
    switch (message.GetID()) {
    case kMsgUiActivate:
        // This box answers directly. For others, the base class passes the message to the focused
        // child.
        if (GetName() == "OkDialogBox") {
            Accept();
            return true;
        }
        break;
    case kMsgUiBackKey:
        // Going back runs no action. If it is not allowed, the key means "No" where such a button
        // exists and is otherwise consumed without effect.
        if (mCanGoBack) {
            ReturnToLinked();
        } else if (FindChildByName("No") || FindChildByName("Cancel")) {
            Cancel();
        }
        return true;
    default:
        break;
    }
    return BFContainer::HandleMessage(message);
}

bool BFDialogBox::Scroll(std::string_view button)
{
    struct Way {
        std::string_view button;
        void (BFLabel::*scroll)(BFComponent* up, BFComponent* down);
    };
    static constexpr Way kWays[] = {{"Up", &BFLabel::ScrollUp},
                                    {"Down", &BFLabel::ScrollDown},
                                    {"Top", &BFLabel::ScrollToTop},
                                    {"Bottom", &BFLabel::ScrollToBottom}};
    // A name outside the table returns false, which lets HandleMessage try the answer buttons.
    const auto way = std::ranges::find(kWays, button, &Way::button);
    if (way == std::end(kWays)) {
        return false;
    }
    BFComponent* const up = FindChildByName("Up");
    BFComponent* const down = FindChildByName("Down");
    if (auto* const text = dynamic_cast<BFLabel*>(FindChildByName("Text"))) {
        (text->*way->scroll)(up, down);
    }
    // "Top" takes the state of "Up" and "Bottom" that of "Down": if "Up" is disabled, so is "Top".
    // This has to follow the scrolling, which is handed both buttons.
    for (const auto& [end, next] : {std::pair("Top", up), std::pair("Bottom", down)}) {
        if (BFComponent* const toEnd = FindChildByName(end); toEnd && next) {
            toEnd->SetEnabled(next->IsEnabled());
        }
    }
    return true;
}

// The actions are copied because they may open the box again with other ones.
void BFDialogBox::Accept()
{
    // Keeps the box alive while the action runs, even if the action drops the last other
    // reference.
    const BFRef<BFDialogBox> kept = this;
    const Action onYes = mOnYes;
    const TextAction onText = mOnText;
    const auto* const edit = dynamic_cast<BFEditField*>(FindChildByName("Edit"));
    // Read before the box closes, because showing it again empties the field.
    const BFString text = edit ? edit->GetText() : BFString();
    Leave();
    if (onYes) {
        onYes(*this);
    } else if (onText) {
        onText(*this, text);
    }
    PostToLocalSlot(kMsgUiScreenActivated);
}

void BFDialogBox::Cancel()
{
    const BFRef<BFDialogBox> kept = this;
    const Action onNo = mOnNo;
    Leave();
    if (onNo) {
        onNo(*this);
    }
    PostToLocalSlot(kMsgUiScreenActivated);
}

void BFDialogBox::ReturnToLinked()
{
    // Tested here too, because kMsgUiBack reaches this method through BFContainer without passing
    // the test in HandleMessage.
    if (mCanGoBack && GetChildCount() > 1) {
        Leave();
    }
}

void BFDialogBox::Leave()
{
    BFRootContainer* const root = BFRootContainer::Get();
    root->CloseChild(*this, true);
    // The linked screen is only raised, not opened as in BFContainer::ReturnToLinked.
    if (const BFComponent* const linked = root->GetBackScreen(GetId())) {
        root->BringToFront(*linked);
    }
}
