// Texture coordinates for sphere-mapped reflections.

#include "lights.hlsl"

float4x3 g_mTex : register(c0); // object to view space

float4 Reflect(Corner corner)
{
    const float3 sight = normalize(mul(corner.place, g_mTex));
    const float3 mirrored = reflect(sight, normalize(mul(corner.normal, (float3x3)g_mTex)));
    return float4(mirrored.xy * float2(0.5, -0.5) + 0.5, 0, 1);
}
