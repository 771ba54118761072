#pragma once

#include "common/code/scene/map/BFLight.h"

#include <vector>

class LightHaloEffect;

// Lets a lamp of the map pulse, run through all hues, or turn. Its rates are so many a minute.
class AnimatedLightEffect {
public:
    enum Mode : std::uint32_t { kSteady, kPulse, kColourCycle }; // maps hold these numbers
    static bool IsNeededBy(const BFLight& light);
    static bool HasHalo(const BFLight& light);

    AnimatedLightEffect(BFLight& light, LightHaloEffect* halo); // or null

    void Update(float now); // milliseconds

private:
    void ColourLamps(const BFColor& colour) const;

    BFLight* mLight;
    std::vector<BFXformObject*> mLamps; // in which it burns
    LightHaloEffect* mHalo;
};

BFColor HSVToColor(float hue, float saturation, float value); // the hue in degrees
