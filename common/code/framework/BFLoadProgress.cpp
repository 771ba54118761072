#include "common/code/framework/BFLoadProgress.h"

#include <algorithm>

namespace {

constexpr int kComplete = 100;

struct LoadProgress {
    int percent = 0;
    int target = 0;
    float step = 0;
    float part = 0; // fraction not yet added to percent
    std::uint32_t text = 0;
    std::function<void()> listener;
} gProgress;

} // namespace

void SetLoadProgress(int percent)
{
    if (percent >= 0) {
        gProgress.percent = std::min(percent, kComplete);
    } else if (gProgress.percent < gProgress.target) {
        const int whole = int(gProgress.part);
        gProgress.percent += whole;
        gProgress.part += gProgress.step - float(whole);
    }
    if (gProgress.listener) {
        gProgress.listener();
    }
}

void SetLoadProgressTarget(int percent, float step)
{
    gProgress.target = std::clamp(percent, 0, kComplete);
    gProgress.step = step;
    gProgress.part = 0;
}

int GetLoadProgress()
{
    return gProgress.percent;
}

void SetLoadStatusText(std::uint32_t stringId)
{
    gProgress.text = stringId;
}

std::uint32_t GetLoadStatusText()
{
    return gProgress.text;
}

void SetLoadProgressListener(std::function<void()> listener)
{
    gProgress.listener = std::move(listener);
}
