// Surfaces that reflect or refract a screen texture. g_mTex transforms from object space to that texture.

#include "Common.hlsl"

Seen vsScreenMap(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t1 = mul(corner.place, g_mTex);
    return seen;
}

Seen vsPrimaryScreenMap(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t1 = seen.t0;
    seen.t2 = mul(corner.place, g_mTex);
    return seen;
}

Seen vsDarkmapScreenMap(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t2 = seen.t1;
    seen.t3 = mul(corner.place, g_mTex);
    return seen;
}

// The mask limits the reflection, tFactor.rgb tints it; tFactor.a scales the surface's own texture.
float4 psScreenMap(Seen seen, uniform sampler2D envMaskMap : register(s0),
                   uniform sampler2D envMap : register(s1), uniform float4 tFactor : register(c0)) : COLOR
{
    return Paint(tex2D(envMaskMap, seen.t0.xy).a * float4(tex2Dproj(envMap, seen.t1).rgb * tFactor.rgb, 1));
}

float4 psPrimaryScreenMap(Seen seen, uniform sampler2D primaryMap : register(s0),
                          uniform sampler2D envMaskMap : register(s1),
                          uniform sampler2D envMap : register(s2),
                          uniform float4 tFactor : register(c0)) : COLOR
{
    float4 color = tex2D(primaryMap, seen.t0.xy) * seen.color * float4(2 * tFactor.aaa, 1);
    color.rgb += tex2D(envMaskMap, seen.t1.xy).a * tex2Dproj(envMap, seen.t2).rgb * tFactor.rgb;
    return Paint(color);
}

float4 psDarkmapScreenMap(Seen seen, uniform sampler2D darkMap : register(s0),
                          uniform sampler2D primaryMap : register(s1),
                          uniform sampler2D envMaskMap : register(s2),
                          uniform sampler2D envMap : register(s3),
                          uniform float4 tFactor : register(c0)) : COLOR
{
    float4 color = tex2D(darkMap, seen.t0.xy) * tex2D(primaryMap, seen.t1.xy) * 2;
    const float3 mirrored = tex2D(envMaskMap, seen.t2.xy).a * tex2Dproj(envMap, seen.t3).rgb;
    color.rgb = color.rgb * tFactor.a + mirrored * tFactor.rgb;
    return Paint(color);
}
