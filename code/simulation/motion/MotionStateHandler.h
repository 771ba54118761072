#pragma once

#include "common/code/animation/MotionBlendRequest.h"

#include <array>
#include <cstddef>
#include <span>

class MotionControlMixer;
struct MotionFacts;

// The layers of a person's motions. Later ones cover earlier ones.
enum HumanMotionLayer : std::uint8_t {
    kWalkLayer,
    kStrafeLayer,
    kBodyLayer,
    kArmsLayer,
    kSoldierArmsLayer,
    kHarmLayer,
    kScriptLayer
};
constexpr std::size_t kHumanMotionLayerCount = 7;

// One way to fill a slot: which motion to play, depending on the person's MotionFacts, and how. Styles refer
// to handlers by number.
struct MotionStateHandler {
    enum Flag : std::uint8_t {
        kLoops = 1,
        kIsImmediate = 4,
        kIsForward = 8,
        kSyncsPhase = 0x10,
        kMovesRoot = 0x20
    };
    enum class Choice : std::uint8_t {
        Only,
        IfFast,         // the first if fast, otherwise the second
        ByPace,         // one each for running, fast and slow
        IfCreeping,     // the first if walking crouched
        IfBackwards,    // the first pair, in reverse, if moving backwards; within a pair as IfFast
        IfCrouched,     // the first if crouched, otherwise the second
        IfLeaningRight, // the first if leaning right
        IfEmpty,        // the first if no rounds are left
        IfThrowsFar,
        ByHitSide // front, back, left, right
    };
    enum class Speed : std::uint8_t { Own, Factor, CrouchedFactor, Crouched, PlayersFast };
    enum Blocks : std::uint8_t { // while the motion plays
        kStopsWalking = 1,
        kStopsTurning = 2,
        kShowsHim = 4 // the camera shows players from outside while they work
    };
    using Play = void (*)(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot);
    using Leave = void (*)(MotionControlMixer& mixer);

    struct More { // settings that few handlers need
        std::uint8_t priority = 0;
        Speed speed = Speed::Own;
        bool takesRates = false;     // players use the walk and run rates of the game
        bool staysAtEnd = false;     // holds the last frame until resumed
        bool startsAnywhere = false; // random start frame, so that people don't sway in unison
        bool keepsRoot = false;      // fixes the root where the motion begins, on its axes
        bool turnsBack = false;      // reverses the same motion from its current frame
        std::uint8_t blocks = 0;
        std::uint8_t rows = 0; // first-person view: bit mask of the rows that play the motion
        Play play = nullptr;   // replaces the single motion
        Leave leave = nullptr; // called when the handler is replaced or stopped
    };

    void Start(MotionControlMixer& mixer, std::size_t slot) const;
    std::uint16_t Choose(const MotionFacts& facts, bool& playsBackward) const;
    float GetSpeed(const MotionFacts& facts) const;
    MotionBlendRequest MakeRequest(const MotionControlMixer& mixer, std::uint16_t motion,
                                   bool playsBackward) const;

    std::uint16_t number;
    std::uint8_t layer;
    float blend;
    std::uint8_t flags;
    std::uint8_t axes; // on these axes, root motion moves the person, not the bones
    Choice choice;
    std::array<std::uint16_t, 4> motions;
    More more = {};
};

constexpr std::uint16_t kFrontReload = 341; // really handler 0, but 0 means none here

const MotionStateHandler* FindMotionHandler(std::uint16_t number); // null if there is none
// The handler that plays this motion on this layer, preferably one of the likely ones; null if there is none.
const MotionStateHandler* FindHandlerOfMotion(std::uint16_t motion, std::uint8_t layer,
                                              std::span<const std::uint16_t> likely);
