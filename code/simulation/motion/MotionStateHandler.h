#pragma once

#include "common/code/animation/MotionBlendRequest.h"

#include <array>
#include <cstddef>
#include <span>

class MotionControlMixer;
struct MotionFacts;

// What is mixed: later layers lie over earlier ones.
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

// One way to fill a slot: which motion, chosen by the facts of the person, and how it plays. Styles name
// handlers by their numbers.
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
        IfFast,         // the first when he is fast, else the second
        ByPace,         // the first when he runs, the second when he is fast
        IfCreeping,     // the first when he walks crouched
        IfBackwards,    // the first two, played backward, when he goes back; of each pair as IfFast
        IfCrouched,     // the first of two
        IfLeaningRight, // likewise
        IfEmpty,        // the weapon
        IfThrowsFar,
        ByHitSide // from ahead, behind, the left and the right
    };
    enum class Speed : std::uint8_t { Own, Factor, CrouchedFactor, Crouched, PlayersFast };
    enum Blocks : std::uint8_t { // as long as it plays
        kStopsWalking = 1,
        kStopsTurning = 2,
        kShowsHim = 4 // to the player, from outside: his eyes are on his work
    };
    using Play = void (*)(const MotionStateHandler& handler, MotionControlMixer& mixer, std::size_t slot);
    using Leave = void (*)(MotionControlMixer& mixer);

    struct More { // that few of them need
        std::uint8_t priority = 0;
        Speed speed = Speed::Own;
        bool takesRates = false;     // of the game, for players
        bool staysAtEnd = false;     // until somebody lets it go on
        bool startsAnywhere = false; // so that not all sway alike
        bool keepsRoot = false;      // where the motion begins, on its axes
        bool turnsBack = false;      // from where the same motion has got to the other way
        std::uint8_t blocks = 0;
        std::uint8_t rows = 0; // of what a player sees of himself; it plays the same number on each
        Play play = nullptr;   // in place of the one motion
        Leave leave = nullptr; // when something else takes its place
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
    std::uint8_t axes; // on which the way of the body moves the person, not his bones
    Choice choice;
    std::array<std::uint16_t, 4> motions;
    More more = {};
};

constexpr std::uint16_t kFrontReload = 341; // the first of all by rights, but here 0 means none

const MotionStateHandler* FindMotionHandler(std::uint16_t number); // null when there is none
// By which somebody has come to play the motion on this layer: one of the likely ones, if they play it.
const MotionStateHandler* FindHandlerOfMotion(std::uint16_t motion, std::uint8_t layer,
                                              std::span<const std::uint16_t> likely);
