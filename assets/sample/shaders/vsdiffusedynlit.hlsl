// Objects without a texture, lit by the lights of the scene.

#include "lights.hlsl"

struct Corner {
    float4 place : POSITION;
    float3 normal : NORMAL;
    float4 color : COLOR0;
};

struct Seen {
    float4 place : POSITION;
    float4 color : COLOR0;
    float fog : FOG;
};

Seen main(Corner corner)
{
    Seen seen;
    seen.place = mul(corner.place, g_mWVP);
    seen.color = float4(Light(corner.place.xyz, corner.normal), 1) * corner.color;
    seen.fog = Fog(corner.place.xyz);
    return seen;
}
