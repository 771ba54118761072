// Lip sync: converts visemes to a motion of the mouth.
#include "common/code/animation/BFMorphManager.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::size_t kGroupCount = 5, kSilence = 0;
constexpr float kStep = 480;     // curve time between two visemes
constexpr float kLongest = 1200; // longest run of one group that is merged, in curve time
constexpr float kLeast = 0.1f;   // weaker visemes count as silence

struct MouthKey {
    std::size_t group;
    float time, value;

    bool IsSilent() const { return group == kSilence && value <= kLeast; }
};

struct Range {
    int first, last;
    std::size_t group;
};
constexpr Range kRanges[] = {{0x65, 0x7D, 0}, {0x81, 0x8B, 0}, {0x46, 0x64, 1},
                             {0x8C, 0xA4, 1}, {0x33, 0x45, 2}, {0xA5, 0xC7, 2},
                             {0xC8, 0xE5, 3}, {0x00, 0x19, 4}, {0xE6, 0xFF, 4}};

std::vector<MouthKey> ReadKeys(std::span<const BFMorphManager::Viseme> visemes,
                               std::array<float, kGroupCount>& most)
{
    std::vector<MouthKey> keys;
    for (const auto& [code, intensity] : visemes) {
        const auto range = std::ranges::find_if(
            kRanges, [code](const Range& r) { return code >= r.first && code <= r.last; });
        const float time = kStep * float(keys.size()), value = float(intensity) / 100;
        if (range == std::end(kRanges)) {
            keys.push_back({kSilence, time, 0});
        } else {
            keys.push_back({range->group, time, value});
            most[range->group] = std::max(most[range->group], value);
        }
    }
    return keys;
}

void MergeRuns(std::vector<MouthKey>& keys)
{
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const float start = keys[i].time;
        while (i + 1 < keys.size() && keys[i + 1].group == keys[i].group && !keys[i].IsSilent() &&
               keys[i].time < start + kLongest) {
            keys[i].time = keys[i + 1].time;
            keys[i].value = std::max(keys[i].value, keys[i + 1].value);
            keys.erase(keys.begin() + std::ptrdiff_t(i) + 1);
        }
    }
}

// Closes the mouth between two shapes.
std::vector<MouthKey> CloseBetween(const std::vector<MouthKey>& keys)
{
    std::vector<MouthKey> closed;
    float last = 0;
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const MouthKey& key = keys[i];
        const bool isEnd = i + 1 == keys.size();
        const bool isRest =
            key.group == kSilence && key.value == 0 &&
            (i == 0 || (!isEnd && keys[i - 1].group == kSilence && keys[i + 1].group == kSilence));
        if (isEnd || isRest) {
            closed.push_back(key);
            continue;
        }
        closed.push_back({key.group, (last + key.time) / 2, key.value});
        closed.push_back({key.group, key.time, 0});
        last = key.time;
    }
    return closed;
}

} // namespace

std::shared_ptr<MorphMotion> BuildLipSyncMotion(std::span<const BFMorphManager::Viseme> visemes,
                                                const BFSkinnedModel& face)
{
    static constexpr std::array<const char*, kGroupCount> kTargets = {
        "Mouth_State_01", "Mouth_State_02", "Mouth_State_03", "Mouth_State_04", "Mouth_State_05"};
    std::array<float, kGroupCount> most{};
    std::vector<MouthKey> keys = ReadKeys(visemes, most);
    MergeRuns(keys);
    for (MouthKey& key : keys) {
        key.value = key.value > kLeast ? key.value / most[key.group] : 0;
    }
    keys = CloseBetween(keys);
    const auto motion = std::make_shared<MorphMotion>();
    motion->name = "Lipsync Motion";
    for (std::size_t group = 0; group < kGroupCount; ++group) {
        std::vector<FloatCurve::Key> curve;
        for (const MouthKey& key : keys) {
            if (key.group == group) {
                curve.push_back({.time = key.time, .value = key.value});
            }
        }
        if (!curve.empty()) {
            const int target = face.FindMorphTarget(kTargets[group]);
            motion->curves.emplace_back(FloatCurve::kLinear, std::move(curve));
            motion->curves.back().mLoop = LoopMode(0);
            motion->curves.back().mTargetIndex = target < 0 ? FloatCurve::kNoTarget : std::uint8_t(target);
        }
    }
    return motion;
}
