#pragma once

#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/BFGameRulesMgr.h"

// Who may tell something about a player.
enum class Speaker { kAnyone, kOwner, kHost };

// The host speaks for everybody, other machines only for their own players.
inline bool MaySpeak(const BFGameMessage& message, std::uint8_t slot, Speaker speaker)
{
    return speaker == Speaker::kAnyone || message.IsFromAuthority(kPlayerTableTeam) ||
           (speaker == Speaker::kOwner && message.GetSource() == GetMachineOfSlot(slot));
}

template <class T> BFRef<T> Copy(const T& object) // what is sent must not change on its way
{
    const auto copy = BFRef<T>::Take(new T);
    *copy = object;
    return copy;
}

// A slot, and what the speaker tells about its player.
template <class... Values>
bool ReadForSlot(const BFGameMessage& message, Speaker speaker, std::uint8_t& slot, Values&... values)
{
    return message.Read(slot, values...) &&
           ((slot < kPlayerSlotCount && MaySpeak(message, slot, speaker)) || message.Refuse());
}
