// Post-processing passes. The rendered frame is the first texture.

struct Spot {
    float4 place : POSITION;
    float4 color : COLOR0;
    float2 uv : TEXCOORD0;
};

static const float3 kBrightness = float3(0.3, 0.59, 0.11);

Spot vsScreen(Spot corner, uniform float4 gDeltaUV : register(c0)) // offset: half a texel or more
{
    corner.uv += gDeltaUV.xy;
    return corner;
}

float4 psCopy(Spot spot, uniform sampler2D picture : register(s0)) : COLOR
{
    return tex2D(picture, spot.uv) * spot.color;
}

float4 psGreyTint(Spot spot, uniform sampler2D picture : register(s0),
                  uniform float4 kTintConst : register(c0)) : COLOR
{
    const float4 color = tex2D(picture, spot.uv);
    return float4(dot(color.rgb, kBrightness) * kTintConst.rgb, color.a);
}

float4 psAlphaTint(Spot spot, uniform sampler2D picture : register(s0),
                   uniform float4 tFactor : register(c0)) : COLOR
{
    return float4(tex2D(picture, spot.uv).a * tFactor.rgb, 1);
}

float4 g_Taps[8] : register(c0); // offset and weight of each sample

float4 psBlur(Spot spot, uniform sampler2D picture : register(s0)) : COLOR
{
    float3 sum = 0;
    for (int i = 0; i < 8; ++i) {
        sum += tex2D(picture, spot.uv + g_Taps[i].xy).rgb * g_Taps[i].z;
    }
    return float4(sum, 1);
}

// Renders the lookup table for psRemap from two rows of a curve texture. Red and blue run from top to bottom,
// green and alpha from left to right. range: start and length of the rows; rows: centres of the two rows and
// the blend factor between them.
float4 psRemapTable(Spot spot, uniform sampler2D curves : register(s0), uniform float4 range : register(c0),
                    uniform float4 rows : register(c1)) : COLOR
{
    const float2 at = range.x + spot.uv * range.y;
    const float4 across =
        lerp(tex2D(curves, float2(at.x, rows.x)), tex2D(curves, float2(at.x, rows.y)), rows.z);
    const float4 down =
        lerp(tex2D(curves, float2(at.y, rows.x)), tex2D(curves, float2(at.y, rows.y)), rows.z);
    return float4(down.r, across.g, down.b, across.a);
}

float4 psRemap(Spot spot, uniform sampler2D picture : register(s0), uniform sampler2D table : register(s1),
               uniform float4 desaturation : register(c0)) : COLOR
{
    const float4 color = tex2D(picture, spot.uv);
    const float4 first = tex2D(table, color.ar), second = tex2D(table, color.gb);
    const float4 changed = float4(first.r, second.gb, first.a);
    return lerp(changed, dot(changed.rgb, kBrightness).xxxx, desaturation.a);
}

// The table holds a single curve: alpha and green from left to right, red and blue from top to bottom.
float4 psGamma(Spot spot, uniform sampler2D picture : register(s0),
               uniform sampler2D table : register(s1)) : COLOR
{
    const float4 color = tex2D(picture, spot.uv);
    const float4 second = tex2D(table, color.gb);
    return float4(tex2D(table, color.ar).r, second.gb, color.a);
}
