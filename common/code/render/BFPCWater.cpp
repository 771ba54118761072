#include "common/code/render/BFPCWater.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFMath.h"

#include <cmath>
#include <cstring>

namespace {

bool gOverrides = false;
float gDriftU = 0, gDriftV = 0;
float gFresnelBias = 0.1f, gFresnelExponent = 4;
float gWaveHeight = 0.45f, gWaveFrequency = 0.216f, gWaveDirection = 0;
float gRippleScale = 0.2f, gReflectivity = 0.54f;
std::uint32_t gDeepColor = 0xFF00002E, gShallowColor = 0xFF097971;

const BFConsoleVariable kVariables[] = {
    {"oceanOverride", &gOverrides, "bool"},
    {"oceanTransU", &gDriftU, "float"},
    {"oceanTransV", &gDriftV, "float"},
    {"oceanFresnelBias", &gFresnelBias, "float"},
    {"oceanFresnelExponent", &gFresnelExponent, "float"},
    {"oceanWaveAmp", &gWaveHeight, "float"},
    {"oceanWaveFreq", &gWaveFrequency, "float"},
    {"oceanWaveDirection", &gWaveDirection, "float"},
    {"oceanBumpScale", &gRippleScale, "float"},
    {"oceanEnvOpacity", &gReflectivity, "float"},
    {"oceanDeepWaterColor", &gDeepColor, "int"},
    {"oceanShallowWaterColor", &gShallowColor, "int"},
};

bool gIsSimple = false;

const BFConsoleCommand kCommands[] = {
    {"oceanShader1_1", [](const BFConsoleVariable*, int, const char* const*) { gIsSimple = true; }},
    {"oceanShader2_0", [](const BFConsoleVariable*, int, const char* const*) { gIsSimple = false; }},
};

BFColor ToColor(std::uint32_t argb)
{
    BFColor color;
    color.SetFromARGB(argb);
    return color;
}

} // namespace

BFPCWater BFPCWater::Parse(std::span<const std::uint8_t> bytes)
{
    BFPCWater water;
    std::uint32_t deep = water.deep.ToARGB(), shallow = water.shallow.ToARGB();
    std::size_t at = 2;
    const auto read = [&](auto&... values) {
        const auto readOne = [&](auto& value) {
            if (at + sizeof value <= bytes.size()) {
                std::memcpy(&value, &bytes[at], sizeof value);
            }
            at += sizeof value;
        };
        (readOne(values), ...);
    };
    read(water.drift.x, water.drift.y, water.fresnelBias, water.fresnelExponent, water.waveHeight,
         water.waveFrequency, deep, shallow, water.rippleScale, water.direction);
    water.deep = ToColor(deep);
    water.shallow = ToColor(shallow);
    return water;
}

bool BFPCWater::IsSimple()
{
    return gIsSimple;
}

const BFPCWater* BFPCWater::GetOverride()
{
    static BFPCWater sWater;
    sWater = {.drift = {gDriftU, gDriftV},
              .fresnelBias = gFresnelBias,
              .fresnelExponent = gFresnelExponent,
              .waveHeight = gWaveHeight,
              .waveFrequency = gWaveFrequency,
              .deep = ToColor(gDeepColor),
              .shallow = ToColor(gShallowColor),
              .rippleScale = gRippleScale,
              .direction = gWaveDirection,
              .reflectivity = gReflectivity};
    return gOverrides ? &sWater : nullptr;
}

std::array<BFVector2, 2> BFPCWater::GetWaveDirections() const
{
    const float angle = direction * kBFPi / 180;
    const float cosine = std::cos(angle), sine = std::sin(angle);
    const auto turn = [=](float x, float y) {
        return BFVector2{x * cosine + y * sine, y * cosine - x * sine};
    };
    return {turn(-1, 0), turn(-0.7f, 0.7f)};
}
