#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/render/material/BFPCPrimitive.h"

#include <vector>

class BFString;

// The frames of an effect's texture, as materials to draw with.
class EffectFrames {
public:
    enum Use { kInSpace, kOnSurface }; // kOnSurface: drawn over other geometry

    EffectFrames() = default; // no frames
    EffectFrames(const BFString& texture, Use use);

    // The frame at an age in milliseconds, or null.
    BFPCPrimitive* GetAt(float age) const;
    float GetPeriod() const { return mPeriod; } // duration of all frames, in milliseconds
    bool IsAnimated() const { return mMaterials.size() > 1; }

private:
    std::vector<BFRef<BFPCPrimitive>> mMaterials;
    float mPeriod = 1000;
};
