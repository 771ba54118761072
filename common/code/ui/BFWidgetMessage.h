#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFContainer.h"

// Messages between widgets and their parents, delivered directly.

// The child that was clicked, or null if the message isn't a click.
inline BFComponent* GetClicked(const BFGameMessage& message)
{
    return message.GetID() == kMsgUiClicked ? BFComponent::FromMessage(message, 0) : nullptr;
}

// Whether the player has confirmed a text with Enter. The message's second payload is the field.
inline bool IsTextConfirmed(const BFGameMessage& message)
{
    std::int32_t command = 0;
    return message.GetID() == kMsgUiCommand && message.Get(0, command) &&
           command == BFContainer::kTextConfirmed;
}

inline void SendToParent(const BFComponent& widget, const BFGameMessage& message)
{
    if (BFComponent* const parent = widget.GetParent()) {
        parent->HandleMessage(message);
    }
}

enum BFArrow : std::int32_t { kArrowLeft, kArrowRight, kArrowUp, kArrowDown }; // for BFContainer::kNavigate

// Sent by a list at either end to request the next or previous page.
enum BFPageCommand : std::int32_t { kNextPage = 8, kPreviousPage = 9 };

inline BFRef<BFGameMessage> MakePageCommand(int direction)
{
    return BFGameMessage::Create(kMsgUiCommand, direction < 0 ? kPreviousPage : kNextPage);
}
