// Renders a shadow map. Hardware that compares depths while sampling needs only the depth buffer; otherwise
// the depth is written as a colour.

#include "Common.hlsl"

#ifdef SKINNED
#define BIAS_REGISTER c93
#else
#define BIAS_REGISTER c24
#endif

#ifdef HARDWARE_SHADOWS

Seen vsDepth(Corner corner)
{
    Pose(corner);
    return Show(corner);
}

Seen vsDepthUV1(Corner corner) // alpha-tested surfaces with a light map: their primary texture uses set 1
{
    corner.uv0 = corner.uv1;
    return vsDepth(corner);
}

float4 psDepth() : COLOR { return 1; }

float4 psDepthAlpha(Seen seen, uniform sampler2D alphaMap : register(s0)) : COLOR
{
    return tex2D(alphaMap, seen.t0.xy).a;
}

#else

Seen vsDepth(Corner corner, uniform float4 zBias : register(BIAS_REGISTER))
{
    Pose(corner);
    Seen seen = Show(corner);
    seen.t1 = float4(seen.place.z + zBias.x * seen.place.w, 0, 0, seen.place.w);
    return seen;
}

Seen vsDepthUV1(Corner corner, uniform float4 zBias : register(BIAS_REGISTER))
{
    corner.uv0 = corner.uv1;
    return vsDepth(corner, zBias);
}

float4 psDepth(Seen seen) : COLOR { return float4((seen.t1.x / seen.t1.w).xxx, 1); }

float4 psDepthAlpha(Seen seen, uniform sampler2D alphaMap : register(s0)) : COLOR
{
    return float4((seen.t1.x / seen.t1.w).xxx, tex2D(alphaMap, seen.t0.xy).a);
}

#endif
