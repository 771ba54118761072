#pragma once

class BFString;
struct SoundEventTable;

// Reads the sound designers' event file.
struct BFSndMgrParse {
    // False, with an error record, when it is no event file; the table then holds the first preset alone.
    static bool LoadSoundEvents(SoundEventTable& table, const BFString& path);

    static void Reset(SoundEventTable& table); // to the preset that every table begins with: no echo
};
