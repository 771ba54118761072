#pragma once

#include <cstdint>
#include <functional>

// Progress of a load in percent. Loaders set it, the loading screen shows it.
void SetLoadProgress(int percent); // negative: one step towards the target
void SetLoadProgressTarget(int percent, float step);
int GetLoadProgress();
void SetLoadStatusText(std::uint32_t stringId);
std::uint32_t GetLoadStatusText();

// Each SetLoadProgress calls the listener, which has no other opportunity to draw during a load.
void SetLoadProgressListener(std::function<void()> listener);
