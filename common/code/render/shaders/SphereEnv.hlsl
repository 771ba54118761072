// Sphere-mapped reflections of the surroundings.

#include "Common.hlsl"

float4 Reflect(Corner corner, float4x3 toView)
{
    const float3 sight = normalize(mul(corner.place, toView));
    float3 normal = mul(corner.normal, (float3x3)toView);
    normal = dot(normal, normal) > 0 ? normalize(normal) : float3(0, 0, 1); // sprites face the viewer
    return float4(reflect(sight, normal).xy * float2(0.5, -0.5) + 0.5, 0, 1);
}

// Texture stages before the reflection: none, one texture, one with a mask, two, and two with a mask.
Seen vsSphereEnv(Corner corner, uniform float4x3 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t0 = Reflect(corner, g_mTex);
    return seen;
}

Seen vsPrimarySphereEnv(Corner corner, uniform float4x3 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t1 = Reflect(corner, g_mTex);
    return seen;
}

Seen vsSpecMaskSphereEnv(Corner corner, uniform float4x3 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t1 = seen.t0;
    seen.t2 = Reflect(corner, g_mTex);
    return seen;
}

Seen vsDarkmapSphereEnv(Corner corner, uniform float4x3 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t2 = Reflect(corner, g_mTex);
    return seen;
}

Seen vsDarkmapSpecMaskSphereEnv(Corner corner, uniform float4x3 g_mTex : register(c0))
{
    Seen seen = Show(corner);
    seen.t2 = seen.t1;
    seen.t3 = Reflect(corner, g_mTex);
    return seen;
}
