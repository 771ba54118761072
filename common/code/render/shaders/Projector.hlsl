// Lights that project a texture, and point lights whose attenuation comes from two lookup textures. g_mTex
// transforms from object space to the projected texture; unlike other matrices it is loaded by rows.

#include "Common.hlsl"

Seen vsProjector(Corner corner, uniform row_major float4x4 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t1 = seen.t0;
    seen.t0 = mul(corner.place, g_mTex);
    return seen;
}

// Surfaces with a light map.
Seen vsProjectorUV1(Corner corner, uniform row_major float4x4 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t0 = mul(corner.place, g_mTex);
    return seen;
}

#ifdef CUBE // projects in all directions
#define PICTURE samplerCUBE
float4 Picture(samplerCUBE map, float4 t)
{
    return texCUBE(map, t.xyz);
}
#else
#define PICTURE sampler2D
float4 Picture(sampler2D map, float4 t)
{
    return t.w > 0 ? tex2Dproj(map, t) : 0; // nothing is projected backwards
}
#endif

float4 psProjector(Seen seen, uniform PICTURE projMap : register(s0),
                   uniform float4 tFactor : register(c0)) : COLOR
{
    return Paint(Picture(projMap, seen.t0) * tFactor);
}

// Keeps the surface's own alpha for the alpha test, however dark the light is.
float4 psProjectorTextured(Seen seen, uniform PICTURE projMap : register(s0),
                           uniform sampler2D primaryMap : register(s1),
                           uniform float4 tFactor : register(c0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t1.xy);
    return Paint(float4(Picture(projMap, seen.t0).rgb * tFactor.rgb * surface.rgb, surface.a));
}

// g_Lights[0]: position of the light and 1 / range. The lookup textures hold squared distances: one for x and
// y, the other for z.
Seen vsAttenLightUV1(Corner corner)
{
    const float3 way = (g_Lights[0].xyz - corner.place.xyz) * g_Lights[0].w;
    Seen seen = Show(corner);
    seen.color = dot(corner.normal, way) >= 0 ? 1 : 0;
    seen.t2 = seen.t1;
    seen.t0 = float4(way.xy * 0.5 + 0.5, 0, 1);
    seen.t1 = float4(way.z * 0.5 + 0.5, 0.5, 0, 1);
    return seen;
}

Seen vsAttenLight(Corner corner)
{
    corner.uv1 = corner.uv0;
    return vsAttenLightUV1(corner);
}

float LightLeft(Seen seen, sampler2D atten2DMap, sampler2D atten1DMap)
{
    return 1 - saturate(tex2D(atten2DMap, seen.t0.xy).a + tex2D(atten1DMap, seen.t1.xy).a);
}

float4 psAttenLight(Seen seen, uniform sampler2D atten2DMap : register(s0),
                    uniform sampler2D atten1DMap : register(s1),
                    uniform float4 g_LightColor : register(c0)) : COLOR
{
    return Paint(LightLeft(seen, atten2DMap, atten1DMap) * seen.color * g_LightColor);
}

float4 psAttenLightTextured(Seen seen, uniform sampler2D atten2DMap : register(s0),
                            uniform sampler2D atten1DMap : register(s1),
                            uniform sampler2D primaryMap : register(s2),
                            uniform float4 g_LightColor : register(c0)) : COLOR
{
    const float4 surface = tex2D(primaryMap, seen.t2.xy);
    const float3 light = LightLeft(seen, atten2DMap, atten1DMap) * seen.color.rgb * g_LightColor.rgb;
    return Paint(float4(light * surface.rgb, surface.a));
}
