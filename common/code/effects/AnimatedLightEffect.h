#pragma once

#include "common/code/scene/map/BFLight.h"

#include <vector>

class LightHaloEffect;

// Animates a lamp of the map: it pulses, cycles through all hues or turns. All rates are per minute.
class AnimatedLightEffect {
public:
    enum Mode : std::uint32_t { kSteady, kPulse, kColourCycle }; // stored in maps
    static bool IsNeededBy(const BFLight& light);
    static bool HasHalo(const BFLight& light);

    AnimatedLightEffect(BFLight& light, LightHaloEffect* halo); // the halo may be null

    void Update(float now); // milliseconds

private:
    void ColourLamps(const BFColor& colour) const;

    BFLight* mLight;
    std::vector<BFXformObject*> mLamps; // models that take on the light's colour
    LightHaloEffect* mHalo;
};

BFColor HSVToColor(float hue, float saturation, float value); // the hue in degrees
