#include "common/code/core/BFConsole.h"
#include "common/code/core/BFVector4.h"

// Nothing reads these any more, but players' scripts still set them.

namespace {

bool gDebugGamma = false, gRenderBloom = false;
int gBloomRow1 = 7, gBloomRow2 = 0, gBloomKernelType = 1, gBloomPasses = 8;
float gTestScale = 1, gVHeatScale = 1;
float gBloomBlendAmount = 0, gBloomScale = 1, gBloomBias = 0, gBloomDesaturation = 0, gBloomModifier = 0.34f;
float gCombineBlendAmount = 0, gCombineAddAmount = 1;
BFVector4 gRemapViewport(0, 0, 640, 480);

const BFConsoleVariable kVariables[] = {
    {"testscale", &gTestScale, "float"},
    {"vHeatScale", &gVHeatScale, "float"},
    {"bloomRow1", &gBloomRow1, "int"},
    {"bloomRow2", &gBloomRow2, "int"},
    {"bloomBlendAmt", &gBloomBlendAmount, "float"},
    {"bloomScale", &gBloomScale, "float"},
    {"bloomBias", &gBloomBias, "float"},
    {"bloomDesat", &gBloomDesaturation, "float"},
    {"remapCombineBlendAmt", &gCombineBlendAmount, "float"},
    {"remapCombineAddAmt", &gCombineAddAmount, "float"},
    {"bloomKernelType", &gBloomKernelType, "int"},
    {"bloomPasses", &gBloomPasses, "int"},
    {"bloomModifier", &gBloomModifier, "float"},
    {"renderBloom", &gRenderBloom, "bool"},
    {"remapViewport", &gRemapViewport, "BFVector4"},
    {"debugGamma", &gDebugGamma, "bool"},
};

} // namespace
