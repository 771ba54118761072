#pragma once

#include <array>
#include <cstdint>

struct MotionFacts;
struct MotionBlendRequest;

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
        IfFast,      // the first when he is fast, else the second
        ByPace,      // the first when he runs, the second when he is fast
        IfCreeping,  // the first when he walks crouched
        IfBackwards, // the first two, played backward, when he goes back; of each pair as IfFast
        ByHit        // from the front, from behind
    };
    enum class Speed : std::uint8_t { Own, Factor, CrouchedFactor, Crouched };

    std::uint16_t Choose(const MotionFacts& facts, bool& playsBackward) const;
    float GetSpeed(const MotionFacts& facts) const;
    MotionBlendRequest MakeRequest(const MotionFacts& facts, bool playsBackward, float lastFrame) const;

    std::uint16_t number;
    HumanMotionLayer layer;
    float blend;
    std::uint8_t flags;
    std::uint8_t axes; // on which the way of the body moves the person, not his bones
    Choice choice;
    std::array<std::uint16_t, 4> motions;
    Speed speed = Speed::Own;
    bool takesRates = false; // of the game, for players
    bool staysAtEnd = false;
};

const MotionStateHandler* FindMotionHandler(std::uint16_t number); // null when there is none
