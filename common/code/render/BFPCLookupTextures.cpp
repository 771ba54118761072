#include "common/code/render/BFPCLookupTextures.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/render/BFPCDevice.h"

namespace {

BFRef<BFSurface> MakeCurve(std::uint32_t width)
{
    return BFDirect3DRenderer::Get()->GetPCDevice().CreateTable(width, 1);
}

} // namespace

BFSurface* BFPCLookupTextures::GetSpecularPowerTexture(std::uint16_t power, std::uint16_t scale)
{
    const auto [curve, isNew] = mSpecular.try_emplace({power, scale});
    if (isNew) {
        curve->second = MakeCurve(512);
        BFDirect3DSurface::Generate1DSpecularPowerMap(*curve->second, power, float(scale) * 0.01f);
    }
    return curve->second.Get();
}

BFSurface* BFPCLookupTextures::GetFresnelTexture(float exponent, float bias)
{
    constexpr std::size_t kMost = 17; // limits the cache while console variables change
    if (mFresnel.size() >= kMost) {
        mFresnel.clear();
    }
    const auto [curve, isNew] = mFresnel.try_emplace({exponent, bias});
    if (isNew) {
        curve->second = MakeCurve(256);
        BFDirect3DSurface::Generate1DFresnelMap(*curve->second, exponent, bias);
    }
    return curve->second.Get();
}
