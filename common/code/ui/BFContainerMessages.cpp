/*
 * Routes interface messages through a container: some go to a linked screen or the parent, others
 * to the focused child or to the active child, which receives typed characters. Forwarding is
 * decided first, so a click or command sent elsewhere does not reach the switch. The result tells
 * the caller whether the message was handled.
 */
#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFContainer.h"
#include "common/code/ui/BFScreen.h"

namespace {

bool PassTo(BFComponent* component, const BFGameMessage& message)
{
    return component && component->HandleMessage(message);
}

} // namespace

bool BFContainer::HandleMessage(const BFGameMessage& message)
{
    const std::uint16_t id = message.GetID();
    std::int32_t command = 0;
    if (id == kMsgUiCommand) {
        message.GetInt(0, command);
    }
    if (mForwardToLinked) {
        if (id == kMsgUiClicked) {
            return PassTo(BFScreen::Get()->GetBackScreen(GetId()), message);
        }
    } else if (mBubbleUp && mParent && (id == kMsgUiClicked || id == kMsgUiCommand)) {
        // Commands outside this range, such as kNavigate, end here with false. Other kinds of
        // message, such as characters, still reach the switch.
        const bool passes = id == kMsgUiClicked || (command >= kActivate && command <= kStep);
        return passes && mParent->HandleMessage(message);
    }

    switch (id) {
    case kMsgUiCommand:
        if (command == kNavigate) {
            // OnArrowKey gets the first chance, then the focused child. With neither, the key
            // merely gives the focus to the first focusable child.
            if (std::int32_t direction = 0; message.GetInt(1, direction) && OnArrowKey(direction)) {
                return true;
            }
            if (mFocusedChild) {
                return mFocusedChild->HandleMessage(message);
            }
            if (std::uint32_t first = 0; FindFirstFocusable(first)) {
                SetFocusedChild(mChildren[first].Get());
            }
        } else if (command == kActivate) {
            SetActiveChild(FromMessage(message, 1));
        }
        return false;
    case kMsgUiKey: {
        bool pressed = false;
        message.GetBool(1, pressed);
        // A key press is dropped here; the focused child gets the release.
        return !pressed && PassTo(mFocusedChild.Get(), message);
    }
    case kMsgUiCharacter:
        return PassTo(mActiveChild.Get(), message);
    case kMsgUiActivate:
        return PassTo(mFocusedChild.Get(), message);
    case kMsgUiBack:
        ReturnToLinked();
        return false;
    default:
        return false;
    }
}

void BFContainer::ReturnToLinked()
{
    BFScreen* const root = BFScreen::Get();
    // Without a linked screen the container stays open.
    if (BFComponent* const linked = root->GetBackScreen(GetId())) {
        root->CloseChild(*this, true);
        root->OpenChild(linked, false);
    }
}
