#pragma once

#include "common/code/animation/AnimationController.h"
#include "common/code/core/BFString.h"

#include <optional>
#include <vector>

// A number that changes over time, such as how far a mouth is open.
class FloatCurve {
public:
    enum Kind : std::uint32_t { kLinear = 0, kHermite = 1 };
    struct Key {
        float time = 0;
        float inTangent = 0, outTangent = 0; // Hermite curves only
        float value = 0;
    };
    static constexpr std::uint8_t kNoTarget = 255;

    FloatCurve() = default;
    FloatCurve(Kind kind, std::vector<Key> keys) : mKind(kind), mKeys(std::move(keys)) {}

    LoopMode mLoop = LoopMode(6);          // 6: left to the code that plays the curve
    std::uint8_t mTargetIndex = kNoTarget; // the morph target that the curve drives

    const BFString& GetName() const { return mName; }
    void SetName(const BFString& name) { mName = name; }
    void SetKeyCount(std::uint32_t count) { mKeys.assign(count, {}); }
    bool IsEmpty() const { return mKeys.empty(); }
    float FirstKeyTime() const { return mKeys.front().time; }
    float LastKeyTime() const { return mKeys.back().time; }
    // Returns nothing up to the first key if that key's value is 0.
    std::optional<float> Evaluate(float time) const;

    bool ReadBin(std::istream& in); // including the kind
    void WriteBin(std::ostream& out) const;

private:
    BFString mName;
    Kind mKind = kLinear;
    std::vector<Key> mKeys; // sorted by time
};
