#pragma once

#include <span>
#include <vector>

class BFSimPortal;

// Openings that have just changed, until sounds come through them in another way.
class OpeningTracker {
public:
    void Record(std::span<BFSimPortal* const> openings, float due)
    {
        for (const BFSimPortal* const opening : openings) {
            mChanges.push_back({opening, due});
        }
    }
    void Clear() { mChanges.clear(); }
    template <class Apply> bool ApplyDue(float now, const Apply& apply) // false: there were none
    {
        const auto applyIfDue = [&](const Change& change) {
            const bool isDue = change.due <= now;
            if (isDue) {
                apply(*change.opening);
            }
            return isDue;
        };
        return std::erase_if(mChanges, applyIfDue) > 0;
    }

private:
    struct Change {
        const BFSimPortal* opening;
        float due;
    };
    std::vector<Change> mChanges;
};
