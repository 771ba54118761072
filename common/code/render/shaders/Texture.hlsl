// Plain surfaces. "2x" variants: baked vertex light of 0.5 is full brightness.

#include "Common.hlsl"

float4 psTexture(Seen seen, uniform sampler2D primaryMap : register(s0)) : COLOR
{
    return Paint(tex2D(primaryMap, seen.t0.xy));
}

float4 psTextureModulate(Seen seen, uniform sampler2D primaryMap : register(s0)) : COLOR
{
    return Paint(tex2D(primaryMap, seen.t0.xy) * seen.color);
}

float4 psTextureModulate2x(Seen seen, uniform sampler2D primaryMap : register(s0)) : COLOR
{
    return Paint(tex2D(primaryMap, seen.t0.xy) * seen.color * float4(2, 2, 2, 1));
}

float4 psTextureFactor(Seen seen, uniform sampler2D primaryMap : register(s0),
                       uniform float4 tFactor : register(c0)) : COLOR
{
    return Paint(tex2D(primaryMap, seen.t0.xy) * tFactor);
}

float4 psTwoMaps2x(Seen seen, uniform sampler2D map0 : register(s0),
                   uniform sampler2D map1 : register(s1)) : COLOR
{
    return Paint(tex2D(map0, seen.t0.xy) * tex2D(map1, seen.t1.xy) * 2);
}

float4 psColour(Seen seen) : COLOR { return Paint(seen.color); }

float4 psColour2x(Seen seen) : COLOR { return Paint(seen.color * float4(2, 2, 2, 1)); }

float4 psFactor(uniform float4 tFactor : register(c0)) : COLOR { return Paint(tFactor); }

// Ignores the monochrome view: a plain colour, or one in the shape of the texture's alpha.
float4 psFlat(uniform float4 tFactor : register(c0)) : COLOR { return tFactor; }

float4 psCutOut(Seen seen, uniform sampler2D primaryMap : register(s0),
                uniform float4 tFactor : register(c0)) : COLOR
{
    return float4(tFactor.rgb, tFactor.a * tex2D(primaryMap, seen.t0.xy).a);
}
