// Fog pass for surfaces lit in several passes. Blended by inverse alpha: an alpha of 1 leaves the surface
// unchanged.

#include "Common.hlsl"

Seen vsFogOverlay(Corner corner)
{
    Pose(corner);
    Seen seen = Show(corner);
    seen.color = float4(g_FogColor.rgb, Clearness(corner));
    return seen;
}

Seen vsFogOverlayUV1(Corner corner) // surfaces with a light map: their primary texture uses set 1
{
    Seen seen = vsFogOverlay(corner);
    seen.t0 = seen.t1;
    return seen;
}

// Draws no fog over pixels that the alpha test has cut out.
float4 psFogAlphaTest(Seen seen, uniform sampler2D alphaMap : register(s0),
                      uniform float4 alphaRef : register(c0)) : COLOR
{
    const bool hole = tex2D(alphaMap, seen.t0.xy).a < alphaRef.a;
    return Paint(float4(seen.color.rgb, hole ? 1 : seen.color.a));
}
