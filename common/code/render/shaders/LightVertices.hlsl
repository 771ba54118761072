// Vertex shader for LightPixels.hlsl. The light is directional, POINT or SPOT; the surface has a DARKMAP, a
// NORMAL_MAP, both or neither. LIT: the vertices contain no baked light, so it is computed here; g_Lights
// then holds the ambient colour followed by the light's record.

#include "Common.hlsl"

float4x4 g_mTex : register(c0); // PROJECTED: object space to the spot texture or shadow map

#ifdef LIT
static const int kRecord = 1;
#else
static const int kRecord = 0;
#endif
#ifdef SPOT
static const int kColor = kRecord + 2;
#else
static const int kColor = kRecord + 1;
#endif

float3 WayToLight(float3 place) // length 1 at the end of the light's range
{
#if defined(POINT) || defined(SPOT)
    return (g_Lights[kRecord].xyz - place) * g_Lights[kRecord].w;
#else
    return -g_Lights[kRecord].xyz;
#endif
}

float3 BakedLight(float3 place) // 0.5 is full brightness
{
    float3 light = g_Lights[kColor].rgb;
#if defined(POINT) || defined(SPOT)
    const float3 way = g_Lights[kRecord].xyz - place;
    light /= dot(way, way);
#endif
    return (g_Lights[0].rgb + light) * 0.5;
}

float4 ToSurface(Corner corner, float3 way) // to tangent space
{
    const bool hasNormal = dot(corner.normal, corner.normal) > 0;
    const float3 normal = hasNormal ? corner.normal : cross(corner.tangent, corner.binormal);
    return float4(dot(way, corner.tangent), dot(way, corner.binormal), dot(way, normal), 1);
}

// t0: the surface's own maps, t1: light map, t4: projected texture.
Seen vsPixelLight(Corner corner)
{
    Pose(corner);
    Seen seen = Show(corner);
#ifdef LIT
    seen.color = float4(BakedLight(corner.place.xyz), 1);
#endif
#ifdef DARKMAP
    seen.t0.xy = corner.uv1;
    seen.t1.xy = corner.uv0;
#endif
#ifdef NORMAL_MAP
    seen.t2 = ToSurface(corner, WayToLight(corner.place.xyz));
    seen.t3 = ToSurface(corner, g_CamPos.xyz - corner.place.xyz);
#else
    seen.t2 = corner.place;
    seen.t3 = float4(corner.normal, 1);
#endif
#ifdef PROJECTED
    seen.t4 = mul(corner.place, g_mTex);
#endif
    return seen;
}
