// What the motion sensor sees: glowing shapes that dissolve into noise. The alpha is left to the alpha test.

#include "Common.hlsl"

// g_Lights[0]: the colour, and how dense the noise is.
Seen vsMotion(Corner corner)
{
    Pose(corner);
    const float3 toEye = normalize(g_CamPos.xyz - corner.place.xyz);
    Seen seen = Show(corner);
    seen.color = float4(g_Lights[0].rgb, 1);
    seen.t0 = float4(abs(dot(normalize(corner.normal), toEye)), 0.5, 0, 1); // from the rim to the middle
    seen.t1 = corner.place * g_Lights[0].w;
    return seen;
}

Seen vsMotionGlass(Corner corner) // shards that have not yet broken out are transparent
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
