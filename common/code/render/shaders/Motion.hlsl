// The motion sensor's view: glowing shapes that dissolve into noise. Alpha holds the noise, for the alpha
// test.

#include "Common.hlsl"

// g_Lights[0]: colour, and density of the noise.
Seen vsMotion(Corner corner)
{
    Pose(corner);
    const float3 toEye = normalize(g_CamPos.xyz - corner.place.xyz);
    Seen seen = Show(corner);
    seen.color = float4(g_Lights[0].rgb, 1);
    seen.t0 = float4(abs(dot(normalize(corner.normal), toEye)), 0.5, 0, 1); // 0 at the silhouette
    seen.t1 = corner.place * g_Lights[0].w;
    return seen;
}

Seen vsMotionGlass(Corner corner) // shards still in the pane are transparent
{
    Seen seen = vsMotion(corner);
    seen.color.a = corner.color.a;
    return seen;
}

float4 psMotion(Seen seen, uniform sampler2D colorMap : register(s0),
                uniform sampler3D noiseMap : register(s1)) : COLOR
{
    return float4(tex2D(colorMap, seen.t0.xy).rgb, tex3D(noiseMap, seen.t1.xyz).a) * seen.color;
}
