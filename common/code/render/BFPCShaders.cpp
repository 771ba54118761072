#include "common/code/render/BFPCShaders.h"

BFPCShaders::BFPCShaders(BFPCShaderFactory& factory) : mFactory(factory)
{
    for (BFPCShaderVariantMap* const lit :
         {&vsDiffusePmDynLit, &vsDiffusePmSmSEmDynLit, &vsSkin2DTex1, &vsSafetyGlassDynLit}) {
        lit->PreBuildCommonDynLitVertexShaders();
    }
}
