#pragma once

#include "common/code/effects/BaseEffect.h"

#include <memory>

// All running effects of a kind, in the order in which they started. When they stop, pooled effects return to
// their pool; the others belong to the list and are destroyed.
template <class Effect> class EffectList {
public:
    Effect& Add(std::unique_ptr<Effect> effect) { return *mOwned.emplace_back(std::move(effect)); }

    void Run(Effect& effect)
    {
        effect.SetFlag(BaseEffect::kActive, true);
        mActive.push_back(&effect);
    }

    void Stop(Effect& effect)
    {
        effect.Reset();
        effect.SetFlag(BaseEffect::kActive, false);
        for (const auto flag : {BaseEffect::kEnabled, BaseEffect::kKept, BaseEffect::kSaved}) {
            effect.SetFlag(flag, false);
        }
        effect.SetFlag(BaseEffect::kIdle, true);
        std::erase(mActive, &effect);
        std::erase_if(mOwned, [&](const auto& owned) { return owned.get() == &effect; });
    }

    void StopIfThere(const BaseEffect& effect)
    {
        const auto found = std::ranges::find(mActive, &effect);
        if (found != mActive.end()) {
            Stop(**found);
        }
    }

    // Effects return false when they are over. Those that start during the update wait for the next frame.
    template <class... Arguments> void UpdateAll(const Arguments&... arguments)
    {
        std::size_t count = mActive.size();
        for (std::size_t i = 0; i < std::min(count, mActive.size());) {
            Effect& effect = *mActive[i];
            if (effect.Update(arguments...)) {
                ++i;
            } else {
                Stop(effect);
                --count;
            }
        }
    }

    void ClearAll(bool keepMapEffects)
    {
        for (std::size_t i = mActive.size(); i-- > 0;) {
            if (!keepMapEffects || !mActive[i]->Has(BaseEffect::kKept)) {
                Stop(*mActive[i]);
            }
        }
    }

    const std::vector<Effect*>& GetActive() const { return mActive; }

private:
    std::vector<std::unique_ptr<Effect>> mOwned;
    std::vector<Effect*> mActive;
};
