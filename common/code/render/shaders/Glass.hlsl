// Safety glass: the crack texture over the pane's texture, with its own coordinates.

#include "Common.hlsl"

Seen vsSafetyGlass(Corner corner)
{
    corner.color.rgb *= 0.5; // matches lit objects, where 0.5 is full brightness
    return Show(corner);
}

float4 psSafetyGlass(Seen seen, uniform sampler2D primaryMap : register(s0),
                     uniform sampler2D safetyGlassMap : register(s1)) : COLOR
{
    const float4 pane = tex2D(primaryMap, seen.t0.xy);
    const float4 cracks = tex2D(safetyGlassMap, seen.t1.xy);
    const float4 glass = float4(lerp(pane.rgb, cracks.rgb, cracks.a), max(pane.a, cracks.a));
    return Paint(glass * seen.color * float4(2, 2, 2, 1));
}

// Reflections on the glass; cracks reflect less.
float4 psSafetyGlassSpec(Seen seen, uniform sampler2D specMap : register(s0),
                         uniform sampler2D safetySpecMap : register(s1),
                         uniform sampler2D envMap : register(s2),
                         uniform float4 tFactor : register(c0)) : COLOR
{
    const float mask = tex2D(specMap, seen.t0.xy).a * (1 - tex2D(safetySpecMap, seen.t1.xy).a) * seen.color.a;
    return Paint(mask * tex2D(envMap, seen.t2.xy) * tFactor);
}
