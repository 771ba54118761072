#include "common/code/render/BFPCLightConstants.h"

#include "common/code/core/BFMath.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

#include <cmath>

namespace {

constexpr float kRadians = kBFPi / 180;
constexpr float kNear = 0.1f;

BFVector4 GetColour(const BFPCDevice::Light& light, float w = 1)
{
    const bool isProjected = light.light->mKind == BFLightNode::kProjected;
    const float power = isProjected ? static_cast<const BFProjectorNode*>(light.light)->GetIntensity() : 1;
    return {light.diffuse.red * power, light.diffuse.green * power, light.diffuse.blue * power, w};
}

// The light shines along z; x points right and y up in its texture.
BFMatrix BuildLightMatrix(const BFVector3& position, const BFVector3& x, const BFVector3& y,
                          const BFVector3& z, float scaleX, float scaleY, float range)
{
    const BFMatrix view = {{x.x, y.x, z.x, 0},
                           {x.y, y.y, z.y, 0},
                           {x.z, y.z, z.z, 0},
                           {-position.Dot(x), -position.Dot(y), -position.Dot(z), 1}};
    const float depth = range / (range - kNear);
    const BFMatrix projection = {
        {scaleX, 0, 0, 0}, {0, scaleY, 0, 0}, {0, 0, depth, 1}, {0, 0, -kNear * depth, 0}};
    return (view * projection * kTextureBias).Transpose();
}

} // namespace

int PackDirectionalLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light)
{
    const BFVector4 record[] = {Extend(light.modelDirection, 1), GetColour(light)};
    device.SetVSVectors(reg, record);
    return 2;
}

int PackPointLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light)
{
    const BFVector4 record[] = {Extend(light.modelPosition, 1 / light.modelRange), GetColour(light)};
    device.SetVSVectors(reg, record);
    return 2;
}

int PackSpotLight(BFPCDevice& device, int reg, const BFPCDevice::Light& light)
{
    const float cone = light.light->mConeAngle * kRadians;
    const BFVector4 record[] = {Extend(light.modelPosition, 1 / light.modelRange),
                                Extend(light.modelDirection, std::cos(cone) * std::cos(cone)),
                                GetColour(light, std::cos(cone / 2))};
    device.SetVSVectors(reg, record);
    return 3;
}

std::uint32_t PackDynamicLights(BFPCDevice& device, BFLightRegistry& lights, int budget, float strength)
{
    constexpr int kMostSpots = 2;
    device.SetVSColor(kFirstLightRegister, strength * lights.GetAmbientColour());

    int reg = kFirstLightRegister + 1;
    const int end = kFirstLightRegister + budget;
    const auto pack = [&](BFLightRegistry::ListKind list, auto fits, auto write, int size, int most) {
        std::uint32_t count = 0;
        for (const BFPCDevice::Light& light : lights.GetLights(list)) {
            if (fits(*light.light) && int(count) < most && reg + size <= end) {
                BFPCDevice::Light strong = light;
                strong.diffuse = strength * light.diffuse;
                reg += write(device, reg, strong);
                ++count;
            }
        }
        return count;
    };
    const auto hasKind = [](BFLightNode::Kind kind) {
        return [kind](const BFLightNode& light) { return light.mKind == kind; };
    };
    const auto isBall = [](const BFLightNode& light) {
        return static_cast<const BFProjectorNode&>(light).mProjection == BFProjectorNode::kSpherical;
    };
    // Packs the most important kinds first; lights that don't fit are dropped.
    const std::uint32_t directional =
        pack(BFLightRegistry::kDynamic, hasKind(BFLightNode::kDirectional), PackDirectionalLight, 2, budget);
    std::uint32_t point =
        pack(BFLightRegistry::kDynamic, hasKind(BFLightNode::kPoint), PackPointLight, 2, budget);
    point += pack(BFLightRegistry::kProjected, isBall, PackPointLight, 2, budget);
    const std::uint32_t spot =
        pack(BFLightRegistry::kDynamic, hasKind(BFLightNode::kSpot), PackSpotLight, 3, kMostSpots);
    return directional | point << 8 | spot << 16;
}

BFMatrix BuildSpotLightMatrix(const BFVector3& position, const BFVector3& direction, float coneAngle,
                              float range)
{
    constexpr float kSteep = 0.99f;
    const BFVector3 up = std::abs(direction.z) < kSteep ? BFVector3{0, 0, 1} : BFVector3{0, 1, 0};
    const BFVector3 right = direction.Cross(up).GetNormalized();
    const float scale = 1 / std::tan(coneAngle * kRadians / 2);
    return BuildLightMatrix(position, right, right.Cross(direction), direction, scale, scale, range);
}

BFMatrix BuildProjectorLightMatrix(const BFVector3& position, const BFMatrix3& axes, float width,
                                   float height, float range)
{
    return BuildLightMatrix(position, -axes.r1, axes.r2, axes.r0, 2 / width, 2 / height, range);
}
