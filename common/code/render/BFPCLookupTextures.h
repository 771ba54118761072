#pragma once

#include "common/code/scene/view/BFSurface.h"

#include <map>

// Lookup textures for pixel shaders. Materials with the same parameters share one.
class BFPCLookupTextures {
public:
    BFSurface* GetSpecularPowerTexture(std::uint16_t power, std::uint16_t scale); // scale in hundredths
    BFSurface* GetFresnelTexture(float exponent, float bias);

private:
    std::map<std::pair<std::uint16_t, std::uint16_t>, BFRef<BFSurface>> mSpecular;
    std::map<std::pair<float, float>, BFRef<BFSurface>> mFresnel;
};
