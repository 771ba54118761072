#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"

// Which machines may change a player's data.
enum class Speaker { kAnyone, kOwner, kHost };

// The host may speak for every player, other machines only for their own.
inline bool MaySpeak(const BFGameMessage& message, std::uint8_t slot, Speaker speaker)
{
    return speaker == Speaker::kAnyone || message.IsFromAuthority(kPlayerTableTeam) ||
           (speaker == Speaker::kOwner && message.GetSource() == GetMachineOfSlot(slot));
}

template <class T> BFRef<T> Copy(const T& object) // messages need a copy that no longer changes
{
    const auto copy = BFRef<T>::Take(new T);
    *copy = object;
    return copy;
}

// Reads a slot and new values for its player. Refuses the message if the sender may not set them.
template <class... Values>
bool ReadForSlot(const BFGameMessage& message, Speaker speaker, std::uint8_t& slot, Values&... values)
{
    return message.Read(slot, values...) &&
           ((slot < kPlayerSlotCount && MaySpeak(message, slot, speaker)) || message.Refuse());
}
