// Pictures seen through something uneven. The red and green of a distortion map move the place where the
// picture is read, a half not at all; its blue changes the brightness.

#include "Common.hlsl"

// For each texture stage a 2 by 2 matrix, then scale and offset of the brightness.
float4 g_Bump[16] : register(c32);

float4 Distort(float4 bump, int stage, sampler2D picture, float4 t)
{
    const float4 turn = g_Bump[2 * stage];
    const float2 light = g_Bump[2 * stage + 1].xy;
    const float2 way = 2 * bump.rg - 1;
    const float2 shift = way.x * turn.xy + way.y * turn.zw;
    return tex2D(picture, t.xy / t.w + shift) * saturate(bump.b * light.x + light.y);
}

// With the vertex shaders of ScreenMap.hlsl, and the same alpha of tFactor.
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

// Drops on the lens: sprites that show the screen behind them, darkened or lightened by their picture: a half
// leaves it as it is. gDeltaUV is half a texel of the screen's picture.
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

// Hot air: the screen behind noise that scrolls by gDeltaUV.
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
