#pragma once

#include <span>
#include <vector>

class BFSimPortal;

// Openings whose latest change doesn't affect sounds yet.
class OpeningTracker {
public:
    void Record(std::span<BFSimPortal* const> openings, float due)
    {
        for (const BFSimPortal* const opening : openings) {
            mChanges.push_back({opening, due});
        }
    }
    void Clear() { mChanges.clear(); }
    template <class Apply> bool ApplyDue(float now, const Apply& apply) // false if none was due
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
