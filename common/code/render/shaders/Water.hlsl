// Open water: two waves displace the surface, a scrolling normal map adds ripples.

#define WAVES_REGISTER c27
#define DIRECTIONS_REGISTER c29
#include "Waves.hlsl"

Seen vsWater(Corner corner, uniform float4 g_Time : register(c24), uniform float4 g_BumpSpeed : register(c25),
             uniform float4 g_BumpScale : register(c26))
{
    const float2 slope = Wave(corner, g_Time.x);
    const float3 toEye = g_CamPos.xyz - corner.place.xyz;
    const float2 drift = g_Time.x * g_BumpSpeed.xy;
    Seen seen = Show(corner);
    seen.t0.xy = corner.uv0 + drift;
    seen.t1 = float4(corner.uv0 * 2 + drift * 4, 0, 1);
    seen.t2 = float4(normalize(float3(1, 0, slope.x)) * g_BumpScale.x, toEye.x); // tangent
    seen.t3 = float4(normalize(float3(0, 1, slope.y)) * g_BumpScale.x, toEye.y); // binormal
    seen.t4 = float4(normalize(float3(-slope, 1)), toEye.z);
    return seen;
}

float4 psWater(Seen seen, uniform sampler2D NormalMap : register(s0),
               uniform samplerCUBE EnvironmentMap : register(s1), uniform sampler2D FresnelMap : register(s2),
               uniform float4 g_ReflectionAmount : register(c0), uniform float4 deepColor : register(c1),
               uniform float4 shallowColor : register(c2)) : COLOR
{
    const float3 ripple = tex2D(NormalMap, seen.t0.xy).xyz + tex2D(NormalMap, seen.t1.xy).xyz - 1;
    const float3 normal = normalize(ripple.x * seen.t2.xyz + ripple.y * seen.t3.xyz + seen.t4.xyz);
    const float3 toEye = normalize(float3(seen.t2.w, seen.t3.w, seen.t4.w));
    const float facing = saturate(dot(normal, toEye));
    const float3 water = lerp(shallowColor.rgb, deepColor.rgb, facing);
    const float3 mirrored = texCUBE(EnvironmentMap, reflect(-toEye, normal)).rgb;
    const float fresnel = tex2D(FresnelMap, float2(facing, 0.5)).a;
    return Paint(float4(water + mirrored * fresnel * g_ReflectionAmount.x, seen.color.a));
}
