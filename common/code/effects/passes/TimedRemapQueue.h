#pragma once

#include "common/code/effects/passes/BFRemapSettings.h"

#include <vector>

// Chooses how colours are changed: by the mission's preset, blended for a while with another one, such as
// when the player is hit.
class TimedRemapQueue {
public:
    enum Preset : std::uint32_t { kMission, kDefault, kWounded, kPresetCount };
    struct Request {
        std::uint32_t preset = kMission;
        float strength = 1;
        float startTime = 0; // in game seconds
    };

    void LoadPresets();                           // except for the mission's
    void LoadMissionPreset(const BFString& file); // disabled if the file is missing

    void Push(const Request& request);
    void Clear();
    void Update(float time); // in milliseconds
    float Weight() const { return mWeight; }
    // In the monochrome view, the default preset replaces the mission's.
    RemapFrameSettings GetFrameSettings(bool isMonochrome) const;

    std::array<BFRemapSettings, kPresetCount> mPresets;

private:
    float GetEnd(const Request& request) const;

    std::vector<Request> mRequests; // a heap: the highest preset comes first
    Request mCurrent;
    float mWeight = 0;
};
