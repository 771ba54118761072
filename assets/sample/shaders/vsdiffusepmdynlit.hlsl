// Textured objects, lit by the lights of the scene.

#include "lights.hlsl"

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
    float fog : FOG;
};

Seen main(Corner corner)
{
    Seen seen;
    seen.place = mul(corner.place, g_mWVP);
    seen.color = float4(Light(corner.place.xyz, corner.normal), 1) * corner.color;
    seen.t0 = float4(corner.uv0, 0, 1);
    seen.fog = Fog(corner.place.xyz);
    return seen;
}
