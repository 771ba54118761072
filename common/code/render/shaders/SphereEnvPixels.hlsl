// Pixel shaders for SphereEnv.hlsl; tFactor is the strength of the reflection.

#include "Common.hlsl"

float4 AddLight(float4 surface, float3 light) { return Paint(float4(surface.rgb + light, surface.a)); }

float4 psSpecEnv(Seen seen, uniform sampler2D specMap : register(s0), uniform sampler2D envMap : register(s1),
                 uniform float4 tFactor : register(c0)) : COLOR
{
    return Paint(tex2D(specMap, seen.t0.xy).a * tex2D(envMap, seen.t1.xy) * tFactor * seen.color.a);
}

float4 psPrimarySphereEnv(Seen seen, uniform sampler2D primaryMap : register(s0),
                          uniform sampler2D envMap : register(s1),
                          uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t0.xy) * seen.color;
    return AddLight(surface, tex2D(envMap, seen.t1.xy).rgb * tFactor.rgb);
}

float4 psPrimarySphereEnvLit(Seen seen, uniform sampler2D primaryMap : register(s0),
                             uniform sampler2D envMap : register(s1),
                             uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t0.xy) * seen.color * float4(2, 2, 2, 1);
    return AddLight(surface, tex2D(envMap, seen.t1.xy).rgb * tFactor.rgb);
}

float4 psSpecMaskSphereEnv(Seen seen, uniform sampler2D primaryMap : register(s0),
                           uniform sampler2D envMaskMap : register(s1),
                           uniform sampler2D envMap : register(s2),
                           uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t0.xy) * seen.color * float4(2, 2, 2, 1);
    const float mask = tex2D(envMaskMap, seen.t1.xy).a;
    return AddLight(surface, mask * tex2D(envMap, seen.t2.xy).rgb * tFactor.rgb);
}

float4 psDarkmapSphereEnv(Seen seen, uniform sampler2D darkMap : register(s0),
                          uniform sampler2D primaryMap : register(s1),
                          uniform sampler2D envMap : register(s2),
                          uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(darkMap, seen.t0.xy) * tex2D(primaryMap, seen.t1.xy) * 2;
    return AddLight(surface, tex2D(envMap, seen.t2.xy).rgb * tFactor.rgb);
}

float4 psDarkmapSpecMaskSphereEnv(Seen seen, uniform sampler2D darkMap : register(s0),
                                  uniform sampler2D primaryMap : register(s1),
                                  uniform sampler2D specMap : register(s2),
                                  uniform sampler2D envMap : register(s3),
                                  uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(darkMap, seen.t0.xy) * tex2D(primaryMap, seen.t1.xy) * 2;
    const float mask = tex2D(specMap, seen.t2.xy).a;
    return AddLight(surface, mask * tex2D(envMap, seen.t3.xy).rgb * tFactor.rgb);
}

// Splashes and wet surfaces: reflections stay visible even where the fluid is transparent.
float4 psFluid(Seen seen, uniform sampler2D primaryMap : register(s0),
               uniform sampler2D envMap : register(s1), uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 drop = tex2D(primaryMap, seen.t0.xy);
    const float4 fluid = drop * seen.color;
    const float3 light = drop.a * tex2D(envMap, seen.t1.xy).rgb * tFactor.rgb;
    const float alpha = saturate(fluid.a + light.g);
    return Paint(float4((fluid.rgb * fluid.a + light) / max(alpha, 0.001), alpha));
}
