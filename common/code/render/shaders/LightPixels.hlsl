// Per-pixel specular highlights of one light; see LightVertices.hlsl. With SHADOW_STAGE the light also casts
// shadows.

#ifdef SHADOW_STAGE
#include "ShadowMap.hlsl"
#else
#include "Common.hlsl"
#endif

#ifdef NORMAL_MAP
sampler2D normalMap : register(s0); // alpha: specular intensity
sampler2D specularPowerMap : register(s1);
#else
sampler2D specularPowerMap : register(s0);
sampler2D specularMap : register(s1); // alpha: specular intensity
#endif
#ifdef DARKMAP
sampler2D staticLightingMap : register(s2);
#endif

#ifdef SPOT
#ifdef DARKMAP
sampler2D spotAttenMap : register(s3);
#else
sampler2D spotAttenMap : register(s2);
#endif
#define EYE_REGISTER c3
#else
#define EYE_REGISTER c2
#endif

// g_LightParams: direction to a directional light; otherwise position and 1 / range.
float4 psPixelLight(Seen seen, uniform float4 g_LightColor : register(c0),
                    uniform float4 g_LightParams : register(c1),
                    uniform float4 g_EyePos : register(EYE_REGISTER)) : COLOR
{
#ifdef NORMAL_MAP
    const float4 surface = tex2D(normalMap, seen.t0.xy);
    const float3 normal = normalize(surface.xyz * 2 - 1);
    const float3 toLight = seen.t2.xyz;
    const float3 toEye = normalize(seen.t3.xyz);
#else
    const float4 surface = tex2D(specularMap, seen.t0.xy);
    const float3 normal = normalize(seen.t3.xyz);
    const float3 toEye = normalize(g_EyePos.xyz - seen.t2.xyz);
#if defined(POINT) || defined(SPOT)
    const float3 toLight = (g_LightParams.xyz - seen.t2.xyz) * g_LightParams.w;
#else
    const float3 toLight = g_LightParams.xyz;
#endif
#endif

    const float3 light = normalize(toLight);
    const float shine = saturate(dot(normal, normalize(toEye + light))); // indexes the power map
    float power = tex2D(specularPowerMap, shine.xx).a * saturate(4 * dot(normal, light)) * surface.a;
#if defined(POINT) || defined(SPOT)
    power *= saturate(1 - dot(toLight, toLight));
#endif
#ifdef SPOT
    power *= seen.t4.w > 0 ? tex2Dproj(spotAttenMap, seen.t4).a : 0;
#endif
#ifdef SHADOW_STAGE
    power *= Light(seen.t4);
#endif
    float3 color = power * seen.color.rgb * g_LightColor.rgb;
#ifdef DARKMAP
    color *= tex2D(staticLightingMap, seen.t1.xy).rgb;
#endif
    return Paint(float4(color, 1));
}
