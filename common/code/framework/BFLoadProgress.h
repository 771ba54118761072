#pragma once

#include <cstdint>
#include <functional>

// Progress of a load in percent. Loaders set it, the loading screen shows it.
void SetLoadProgress(int percent); // negative: one step towards the target
void SetLoadProgressTarget(int percent, float step);
int GetLoadProgress();
void SetLoadStatusText(std::uint32_t stringId);
std::uint32_t GetLoadStatusText();

// Called by every SetLoadProgress, the only opportunity to draw during a load.
void SetLoadProgressListener(std::function<void()> listener);
