#pragma once

// What sound propagation prints on the console, each switched by a command.
struct SoundTrace {
    static inline bool sSounds = false;       // "spewprop": how the player hears each sound
    static inline bool sPeople = false;       // "spewpropai": what other people hear
    static inline bool sPaths = false;        // "spewproppath": the rooms on each path
    static inline bool sObstructions = false; // "spewobs": the loss from obstructions
};
