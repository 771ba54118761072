#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/render/material/BFPCPrimitive.h"

#include <vector>

class BFString;

// The pictures of an effect's texture, one after the other, as materials to draw with.
class EffectFrames {
public:
    enum Use { kInSpace, kOnSurface }; // the latter lie on what stands there already

    EffectFrames() = default; // of nothing
    EffectFrames(const BFString& texture, Use use);

    // At an age in milliseconds. Null where nothing is drawn.
    BFPCPrimitive* GetAt(float age) const;
    float GetPeriod() const { return mPeriod; } // of all of them
    bool IsAnimated() const { return mMaterials.size() > 1; }

private:
    std::vector<BFRef<BFPCPrimitive>> mMaterials;
    float mPeriod = 1000;
};
