#pragma once

// What sound propagation prints on the console, each switched by a command.
struct SoundTrace {
    static inline bool sSounds = false;       // "spewprop": how the player hears each sound
    static inline bool sPeople = false;       // "spewpropai": what others hear
    static inline bool sPaths = false;        // "spewproppath": by which rooms sounds come
    static inline bool sObstructions = false; // "spewobs": what stands in their way
};
