#pragma once

#include "common/code/scene/view/BFSurface.h"

#include <map>

// Curves that pixel shaders read from textures. All materials with equal numbers share one.
class BFPCLookupTextures {
public:
    BFSurface* GetSpecularPowerTexture(std::uint16_t power, std::uint16_t scale); // scale in hundredths
    BFSurface* GetFresnelTexture(float exponent, float bias);

private:
    std::map<std::pair<std::uint16_t, std::uint16_t>, BFRef<BFSurface>> mSpecular;
    std::map<std::pair<float, float>, BFRef<BFSurface>> mFresnel;
};
