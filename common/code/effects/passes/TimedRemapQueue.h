#pragma once

#include "common/code/effects/passes/BFRemapSettings.h"

#include <vector>

// Which way to change the colours counts now, and how much: that of the mission, and for a while another one,
// as when the player is hit.
class TimedRemapQueue {
public:
    enum Preset : std::uint32_t { kMission, kDefault, kWounded, kPresetCount };
    struct Request {
        std::uint32_t preset = kMission;
        float strength = 1;
        float startTime = 0; // seconds of the game
    };

    void LoadPresets();                           // but for that of the mission
    void LoadMissionPreset(const BFString& file); // a missing one is off

    void Push(const Request& request);
    void Clear();
    void Update(float time); // in milliseconds
    float Weight() const { return mWeight; }
    // In the monochrome view the colours of the mission make no sense.
    RemapFrameSettings GetFrameSettings(bool isMonochrome) const;

    std::array<BFRemapSettings, kPresetCount> mPresets;

private:
    float GetEnd(const Request& request) const;

    std::vector<Request> mRequests; // a heap: the highest preset comes first
    Request mCurrent;
    float mWeight = 0;
};
