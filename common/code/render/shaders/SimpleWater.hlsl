// Water without reflections.

#define WAVES_REGISTER c26
#define DIRECTIONS_REGISTER c28
#include "Waves.hlsl"

Seen vsSimpleWater(Corner corner, uniform float4 g_Time : register(c24),
                   uniform float4 g_BumpSpeed : register(c25))
{
    Wave(corner, g_Time.x);
    const float2 drift = g_Time.x * g_BumpSpeed.xy;
    Seen seen = Show(corner);
    seen.t0.xy = corner.uv0 + drift;
    seen.t1 = float4(corner.uv0 * 2 - drift, 0, 1);
    return seen;
}

float4 psSimpleWater(Seen seen, uniform sampler2D PrimaryMap0 : register(s0),
                     uniform sampler2D PrimaryMap1 : register(s1), uniform float4 deepColor : register(c0),
                     uniform float4 shallowColor : register(c1)) : COLOR
{
    const float ripple = tex2D(PrimaryMap0, seen.t0.xy).r * tex2D(PrimaryMap1, seen.t1.xy).r;
    return Paint(float4(lerp(deepColor.rgb, shallowColor.rgb, saturate(ripple * 2)), seen.color.a));
}
