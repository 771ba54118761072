// Panes and shards of safety glass, lit by the lights of the scene. The cracks have coordinates of their own.

#include "lights.hlsl"

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 color : COLOR0;
    float2 uv0 : TEXCOORD0;
    float2 uv1 : TEXCOORD1;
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
    seen.t1 = float4(corner.uv1, 0, 1);
    seen.fog = Fog(corner.place.xyz);
    return seen;
}
