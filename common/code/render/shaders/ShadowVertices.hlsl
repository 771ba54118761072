// Surfaces that receive the shadows of one light. g_mTex transforms from object space to the shadow map.

#include "Common.hlsl"

// Fraction of the surface's light that is lost in shadow. g_Lights[2].x: all other light relative to this
// one.
float Loss(float3 normal, float3 toLight)
{
    const float light = dot(normal, normalize(toLight)) + 0.001; // some surfaces have no normals
    return light > 0 ? light / (light + g_Lights[2].x) : 0;
}

// Shadow only. g_Lights[0]: direction, or position and 1 / range; g_Lights[1]: direction.
Seen vsShadowDirectional(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    Seen seen = Show(corner);
    seen.color = Loss(corner.normal, -g_Lights[0].xyz);
    seen.t0 = mul(corner.place, g_mTex);
    seen.t1 = corner.place;
    return seen;
}

Seen vsShadowSpot(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    const float3 way = (g_Lights[0].xyz - corner.place.xyz) * g_Lights[0].w;
    Seen seen = Show(corner);
    seen.color = Loss(corner.normal, way);
    seen.t0 = mul(corner.place, g_mTex);
    seen.t1 = seen.t0;
    seen.t2 = float4(way * 0.5 + 0.5, 1);
    seen.t3 = corner.place;
    return seen;
}

Seen vsShadowPoint(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    const float3 way = (g_Lights[0].xyz - corner.place.xyz) * g_Lights[0].w;
    Seen seen = Show(corner);
    seen.color = Loss(corner.normal, -g_Lights[1].xyz);
    seen.t0 = mul(corner.place, g_mTex);
    seen.t1 = float4(way * 0.5 + 0.5, 1);
    seen.t2 = corner.place;
    return seen;
}

// Adds the light where no shadow falls. The light's record begins at g_Lights[1]; 0.5 is full brightness.
Seen Receive(Corner corner, float4x4 toShadowMap, float3 light)
{
    Seen seen = Show(corner);
    seen.color = float4(light * 0.5, 1);
    seen.t1 = mul(corner.place, toShadowMap);
    return seen;
}

Seen vsShadowLitDirectional(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    return Receive(corner, g_mTex, max(dot(corner.normal, -g_Lights[1].xyz), 0) * g_Lights[2].rgb);
}

Seen vsShadowLitPoint(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    const float3 way = g_Lights[1].xyz - corner.place.xyz;
    const float distance = length(way);
    const float facing = max(dot(corner.normal, way) / distance, 0);
    return Receive(corner, g_mTex, facing / (distance * distance) * g_Lights[2].rgb);
}

Seen vsShadowLitSpot(Corner corner, uniform float4x4 g_mTex : register(c0))
{
    Pose(corner);
    const float3 way = g_Lights[1].xyz - corner.place.xyz;
    const float distance = length(way);
    const float facing = max(dot(corner.normal, way) / distance, 0);
    const float border = g_Lights[3].w; // cosine of half the cone angle
    const float inCone = max(dot(-g_Lights[2].xyz, way) / distance - border, 0) / (1 - border);
    return Receive(corner, g_mTex, inCone * facing / (distance * distance) * g_Lights[3].rgb);
}
