#pragma once

#include <cstdint>
#include <functional>

// How far a load has come. Loaders tell it, the loading screen shows it.
void SetLoadProgress(int percent); // below 0: one step on towards the target
void SetLoadProgressTarget(int percent, float step);
int GetLoadProgress();
void SetLoadStatusText(std::uint32_t stringId);
std::uint32_t GetLoadStatusText();

// Called at each SetLoadProgress: there is no other chance to draw during a load.
void SetLoadProgressListener(std::function<void()> listener);
