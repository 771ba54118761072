#pragma once

class BFString;
struct SoundEventTable;

// Reads the sound designers' event file.
struct BFSndMgrParse {
    // Returns false and logs an error if it isn't an event file; the table then only holds the first preset.
    static bool LoadSoundEvents(SoundEventTable& table, const BFString& path);

    static void Reset(SoundEventTable& table); // keeps only the first preset, which has no reverb
};
