// Refraction through uneven surfaces. Red and green of the distortion map offset the texture lookup (0.5: no
// offset); blue scales the brightness.

#include "Common.hlsl"

// For each texture stage: a 2 x 2 matrix for the offset, then scale and bias of the brightness.
float4 g_Bump[16] : register(c32);

float4 Distort(float4 bump, int stage, sampler2D picture, float4 t)
{
    const float4 turn = g_Bump[2 * stage];
    const float2 light = g_Bump[2 * stage + 1].xy;
    const float2 way = 2 * bump.rg - 1;
    const float2 shift = way.x * turn.xy + way.y * turn.zw;
    return tex2D(picture, t.xy / t.w + shift) * saturate(bump.b * light.x + light.y);
}

// Uses the vertex shaders of ScreenMap.hlsl; tFactor.a has the same meaning as there.
float4 psDistortion(Seen seen, uniform sampler2D distortionMap : register(s0),
                    uniform sampler2D screenMap : register(s1)) : COLOR
{
    return Paint(float4(Distort(tex2D(distortionMap, seen.t0.xy), 1, screenMap, seen.t1).rgb, 1));
}

float4 psPrimaryDistortion(Seen seen, uniform sampler2D primaryMap : register(s0),
                           uniform sampler2D distortionMap : register(s1),
                           uniform sampler2D screenMap : register(s2),
                           uniform float4 tFactor : register(c0)) : COLOR
{
    float4 color = tex2D(primaryMap, seen.t0.xy) * seen.color * float4(2 * tFactor.aaa, 1);
    color.rgb += Distort(tex2D(distortionMap, seen.t1.xy), 2, screenMap, seen.t2).rgb;
    return Paint(color);
}

float4 psDarkmapDistortion(Seen seen, uniform sampler2D darkMap : register(s0),
                           uniform sampler2D primaryMap : register(s1),
                           uniform sampler2D distortionMap : register(s2),
                           uniform sampler2D screenMap : register(s3),
                           uniform float4 tFactor : register(c0)) : COLOR
{
    float4 color = tex2D(darkMap, seen.t0.xy) * tex2D(primaryMap, seen.t1.xy) * 2;
    color.rgb = color.rgb * tFactor.a + Distort(tex2D(distortionMap, seen.t2.xy), 3, screenMap, seen.t3).rgb;
    return Paint(color);
}

// Drops on the lens: sprites that refract the screen behind them and modulate its brightness (0.5:
// unchanged). gDeltaUV is half a texel of the distortion map.
Seen vsWaterDrops(Corner corner, uniform float4 gDeltaUV : register(c24))
{
    Seen seen = Show(corner);
    const float2 onScreen = float2(0.5, -0.5) * seen.place.xy + (0.5 + gDeltaUV.xy) * seen.place.w;
    seen.t1 = float4(onScreen, 0, seen.place.w);
    return seen;
}

float4 psWaterDrops(Seen seen, uniform sampler2D primaryMap : register(s0),
                    uniform sampler2D screenMap : register(s1),
                    uniform sampler2D distortionMap : register(s2)) : COLOR
{
    const float4 drop = tex2D(primaryMap, seen.t0.xy) * seen.color;
    const float3 behind = Distort(tex2D(distortionMap, seen.t0.xy), 2, screenMap, seen.t1).rgb;
    return Paint(float4(2 * drop.rgb * behind, drop.a));
}

// Heat haze: the screen behind noise that scrolls by gDeltaUV.
Seen vsHeatHaze(Corner corner, uniform float4 gDeltaUV : register(c24))
{
    Seen seen = Show(corner);
    seen.t0.xy += gDeltaUV.xy;
    return seen;
}

float4 psHeatHaze(Seen seen, uniform sampler2D distortionMap : register(s0),
                  uniform sampler2D primaryMap : register(s1)) : COLOR
{
    return Distort(tex2D(distortionMap, seen.t0.xy), 1, primaryMap, seen.t1);
}
