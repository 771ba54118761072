// Samples the shadow map on texture stage SHADOW_STAGE; SHADOW_SAMPLES is 1, 4 or 9.

#include "Common.hlsl"

float4 ShadowMapSize : register(c9);     // z: size of a texel, w: size of the map in texels
float4 JitterOffsets[9] : register(c10); // offsets from the centre sample

#define NUMBERED(letter, number) letter##number
#define REGISTER(letter, number) register(NUMBERED(letter, number))

#ifdef HARDWARE_SHADOWS
Texture2D shadowMap : REGISTER(t, SHADOW_STAGE);
SamplerComparisonState shadowMapState : REGISTER(s, SHADOW_STAGE);
float LightAt(float2 uv, float depth) { return shadowMap.SampleCmpLevelZero(shadowMapState, uv, depth); }
#else
sampler2D shadowMap : REGISTER(s, SHADOW_STAGE);
float LightAt(float2 uv, float depth) { return tex2D(shadowMap, uv).r >= depth ? 1 : 0; }
#endif

float Light(float4 t) // 0: in shadow, 1: lit
{
    const float3 place = float3(t.xy / t.w, saturate(t.z / t.w));
#if SHADOW_SAMPLES == 4 && !defined(HARDWARE_SHADOWS)
    // Bilinear filter over the four nearest texels.
    const float2 texel = place.xy * ShadowMapSize.w - 0.5;
    const float2 corner = (floor(texel) + 0.5) * ShadowMapSize.z;
    const float2 part = frac(texel);
    const float2 upper = float2(LightAt(corner, place.z), LightAt(corner + JitterOffsets[1].xy, place.z));
    const float2 lower = float2(LightAt(corner + JitterOffsets[2].xy, place.z),
                                LightAt(corner + JitterOffsets[3].xy, place.z));
    const float2 column = lerp(upper, lower, part.y);
    return lerp(column.x, column.y, part.x);
#else
    float light = 0;
    for (int i = 0; i < SHADOW_SAMPLES; ++i) {
        light += LightAt(place.xy + JitterOffsets[i].xy, place.z);
    }
    return light / SHADOW_SAMPLES;
#endif
}
