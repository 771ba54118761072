// Fog over a surface whose light was added up in several passes. It is blended by the inverse alpha, so an
// alpha of 1 leaves the surface as it is.

#include "Common.hlsl"

Seen vsFogOverlay(Corner corner)
{
    Pose(corner);
    Seen seen = Show(corner);
    seen.color = float4(g_FogColor.rgb, Clearness(corner));
    return seen;
}

Seen vsFogOverlayUV1(Corner corner) // for the primary texture of a surface with a light map
{
    Seen seen = vsFogOverlay(corner);
    seen.t0 = seen.t1;
    return seen;
}

// Leaves the holes free that an alpha test has cut.
float4 psFogAlphaTest(Seen seen, uniform sampler2D alphaMap : register(s0),
                      uniform float4 alphaRef : register(c0)) : COLOR
{
    const bool hole = tex2D(alphaMap, seen.t0.xy).a < alphaRef.a;
    return Paint(float4(seen.color.rgb, hole ? 1 : seen.color.a));
}
