#include "code/simulation/human/HumanControls.h"

void HumanControls::NoteKeys(std::uint16_t set, std::uint16_t cleared)
{
    mKeysSet = std::uint16_t((mKeysSet & ~cleared) | set);
    mKeysCleared = std::uint16_t((mKeysCleared & ~set) | cleared);
    NoteEvent(mKeysSet != 0 ? kEventKeysSet : 0, kEventKeysSet);
    NoteEvent(mKeysCleared != 0 ? kEventKeysCleared : 0, kEventKeysCleared);
}
