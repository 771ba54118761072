// Textured objects that mirror their surroundings, lit by the lights of the scene.

#include "lights.hlsl"

float4x3 g_mTex : register(c0); // to the space of the view

float4 Reflect(float4 place, float3 normal) // where the picture of the surroundings shows it
{
    const float3 mirrored = reflect(normalize(mul(place, g_mTex)), normalize(mul(normal, (float3x3)g_mTex)));
    return float4(mirrored.xy * float2(0.5, -0.5) + 0.5, 0, 1);
}

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 color : COLOR0;
    float2 uv0 : TEXCOORD0;
};

struct Seen {
    float4 place : POSITION;
    float4 color : COLOR0;
    float4 t0 : TEXCOORD0;
    float4 t1 : TEXCOORD1;
    float fog : FOG;
};

Seen main(Corner corner)
{
    Seen seen;
    seen.place = mul(corner.place, g_mWVP);
    seen.color = float4(Light(corner.place.xyz, corner.normal), 1) * corner.color;
    seen.t0 = float4(corner.uv0, 0, 1);
    seen.t1 = Reflect(corner.place, corner.normal);
    seen.fog = Fog(corner.place.xyz);
    return seen;
}
