#include "code/simulation/human/HumanControls.h"

void HumanControls::NoteKeys(std::uint16_t set, std::uint16_t cleared)
{
    mKeysSet = std::uint16_t((mKeysSet & ~cleared) | set);
    mKeysCleared = std::uint16_t((mKeysCleared & ~set) | cleared);
    NoteEvent(mKeysSet != 0 ? kEventKeysSet : 0, kEventKeysSet);
    NoteEvent(mKeysCleared != 0 ? kEventKeysCleared : 0, kEventKeysCleared);
}

void HumanControls::AddEvents(const HumanControls& later)
{
    mKeys = std::uint16_t((mKeys & ~later.mKeysCleared) | later.mKeysSet);
    mEvents |= later.mEvents;
    mFireMode = (later.mEvents & kEventFireMode) != 0 ? later.mFireMode : mFireMode;
    NoteKeys(later.mKeysSet, later.mKeysCleared);
}
