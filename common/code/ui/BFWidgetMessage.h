#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/ui/BFContainer.h"

// What widgets and those that hold them tell each other. These messages go straight from one to the other.

// The child that a message says was clicked; null when it says something else.
inline BFComponent* GetClicked(const BFGameMessage& message)
{
    return message.GetID() == kMsgUiClicked ? BFComponent::FromMessage(message, 0) : nullptr;
}

// Whether a message says that the player has ended a text with Enter. Its second value is the field.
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

enum BFArrow : std::int32_t { kArrowLeft, kArrowRight, kArrowUp, kArrowDown }; // of BFContainer::kNavigate

// A list that can't go further asks for the page before it or after it.
enum BFPageCommand : std::int32_t { kNextPage = 8, kPreviousPage = 9 };

inline BFRef<BFGameMessage> MakePageCommand(int direction)
{
    return BFGameMessage::Create(kMsgUiCommand, direction < 0 ? kPreviousPage : kNextPage);
}
